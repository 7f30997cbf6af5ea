#pragma once

#include "app/component/Guide.h"
#include "engine/base/Clock.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <optional>

// A sign or a word is named, but its button is what a finger goes for.
Node& buttonOf(Node& sign);

// Follows a way: where the player's finger has to go now. That is the furthest name that it can reach, so it doesn't matter
// how he came there, what is in between, or how long a screen takes to open.
class Lead {
public:
    enum class Kind {
        Hint,    // gives up, and never closes anything
        Task,    // gives up when the player turns back, or when nothing is found for a while
        Lesson,  // clears its way whenever something stands in it
        Battle,  // a lesson's, where nothing can be cleared
    };

    // Nodes of `overlay` cover nothing.
    Lead(Way way, const Node& overlay) : way_(std::move(way)), overlay_(overlay) {}

    static constexpr std::chrono::milliseconds pace{100};
    void look(Kind kind);  // once in that time, while the player can see the screen

    Node* target() const { return target_.get(); }  // nothing while it is being looked for, or still moves
    std::size_t place() const { return place_; }    // in the way
    Duration lostFor() const { return lost_; }
    bool isOver() const { return isOver_; }

    // The player has tapped here, and what it does has begun.
    void tapped(Vec2 point);

private:
    bool find(Kind kind);
    void bringIntoView() const;

    Way way_;
    const Node& overlay_;
    NodeRef<> target_;
    std::size_t place_ = 0;
    std::optional<std::size_t> furthest_;
    Duration back_{};  // since when he has gone back on the way
    Duration inVain_{};  // since he has come further
    Rect box_{};
    Duration lost_{};
    bool looksAround_ = false;  // what he has seen isn't brought back
    bool hasCleared_ = false;
    bool isOver_ = false;
};
