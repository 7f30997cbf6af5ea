#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>
#include <vector>

// Taps, and what they met where. A price is new to a finger that has met something else at its place before: on this page, or
// to open it, or on the last page of this kind, where it took nothing. How long ago that was doesn't matter.
class TapHistory {
public:
    struct Tap {
        Vec2 place;
        bool isOnPage = false;  // else in the city or on the map
        NodeRef<> page;
        NodeRef<> window;  // or the scene's layer in which the page stands
        std::string stands;  // in what, by kinds and names
        std::string what;    // the button and its words, without numbers
        int good = 0;      // what it took
    };
    static Tap of(Node& widget, Vec2 place, Node* page, int good);

    bool isNew(const Tap& tap) const;
    // Less strict, for what shows beside it what it takes: new only to a finger that has just come from another page or window.
    bool isNewHere(const Tap& tap) const;
    void add(Tap tap);
    std::vector<Vec2> placesInWindows() const;  // that are still open

private:
    std::vector<Tap> taps_;
};
