#pragma once

#include "app/logic/city/FixedPlaces.h"

#include <functional>

// Where in the player's city something can be built. A place is known by its ground block: the tag on the wire, the number in
// the names of the screen (btn_ground_N).
namespace CityPlaces {

constexpr bool isInside(int tag)
{
    return tag < 2000;
}

// The tag of the best place for a new one, if possible none that is worse for another reason; 0 when all are taken, or held
// by monsters.
int free(int kind, const std::function<bool(int tag)>& isWorse = {});
// Where a building of this kind comes to that level: the highest below it, else a free place.
int of(int kind, int level, const std::function<bool(int tag)>& isWorse = {});

}
