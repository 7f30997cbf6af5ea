#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace engine {
class ScrollView;
}

Vec2 chapterPoint(int order);                // of a place on every chapter's map, 1 to 18, from its lower left
std::string_view chapterLand(int mapIndex);  // the picture of a chapter, by the number that TrialsLogic gives it

// A chapter of the trials as a road through a land. Whoever owns it says what stands at which place.
class TrialsChapterSelectLayer final : public Node {
public:
    struct Place {
        int order = 1;  // of the point on the road
        int zone = 0;   // also its name: "zone_340002"
        std::string number{};
        int captain = 0;  // whose head marks it; 0: a plain stone
        enum State { Closed, Next, Won } state = Closed;
        int good = 0;    // the only one that it brings to whoever has won: 0 if there are more
        int stars = -1;  // none are shown below 0
        std::function<void()> tapped{};
    };
    explicit TrialsChapterSelectLayer(int mapIndex);

    void clear();
    void addPlace(const Place& place);
    // The walker on this way. He comes from the place before when he has just won it.
    void addWalker(int hero, int order, bool comesFromBefore, int before);
    void showVictory(int zone);  // its captain has just been beaten
    void markNext(int order);  // a circle and an arrow for whatever stands there; the walker brings them along
    void showPlace(int order, bool isSlow = false);
    // Where the player has come to. Once nothing is left to be won here, he finds the land as he left it.
    void showNext(int order, bool isNews);

    Node& ground() { return *ground_; }

private:
    void onExit() override;

    const int mapIndex_;
    int next_ = 0;
    ScrollView* scroll_;
    Node* ground_;
};
