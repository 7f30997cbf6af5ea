#pragma once

// Where each city has the same building from its first day, by the tag of the ground.
namespace CityPlaces {

inline constexpr int castleTag = 1014;
inline constexpr int prayTag = 1024;
inline constexpr int cityWallTag = 1027;
constexpr bool isFixed(int tag)
{
    return tag == castleTag || tag == prayTag || tag == cityWallTag;
}

}
