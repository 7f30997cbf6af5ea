#pragma once

#include "engine/using.h"

#include <cstdint>

// The step that opens a kind of troops, or raises it to its next level. It takes marks or banners; a building or a technology
// opens a kind by itself.
struct TroopStep {
    enum class Needs : std::uint8_t { Pieces, Building, Technology };
    Needs needs = Needs::Pieces;
    int object = 0;  // the piece, the building or the technology
    std::int64_t owned = 0;
    std::int64_t needed = 0;
    bool isTop = false;    // there is no next level
    bool isReady = false;  // the player has what it takes, and only has to do it

    static TroopStep of(int troop);  // of the player's own
};

// The pieces for it on a window: "icon_piece" and how many there are of how many, in "loardingBar_piece".
void showPieces(Node& window, const TroopStep& step);
