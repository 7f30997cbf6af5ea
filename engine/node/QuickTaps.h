#pragma once

#include "engine/base/Clock.h"
#include "engine/node/Node.h"

#include <optional>

namespace engine {

// The second tap of a double tap means what the first one meant. So a touch that begins within 0.4 seconds of the last tap and at
// its place may tap only if the same thing still lies there, and nothing has been paid for the first. Otherwise it may drag.
class QuickTaps {
public:
    // The target of a touch: a node, and what is written on it.
    struct Target {
        explicit Target(Node& node);
        bool isLike(const Target& other) const;

        NodeRef<> node;
        NodeRef<> holder;   // its list, else its parent
        std::string names;  // of the node and those above it, up to the holder
        std::string words;
    };

    bool allows(Vec2 point, const Target& target);  // whoever hammers has to pause before he taps something else
    void tapped(Vec2 point, Target target) { last_ = {std::move(target), point, now(), {}}; }
    void paid();   // nothing at the place of the last tap takes another one for a while
    void renew();  // nobody could tap until now: all times begin anew
    void forget() { last_.reset(); }
    Vec2 place() const { return last_ ? last_->point : Vec2{}; }  // of the last tap, also while it is answered

private:
    struct Tap {
        Target target;
        Vec2 point;
        Duration time{};
        std::optional<Duration> paid;
    };
    static Duration now();

    std::optional<Tap> last_;
};

}  // namespace engine
