#pragma once

#include "app/logic/world/Tile.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

// Marches as client and host reckon them.
namespace MarchLogic {

inline constexpr int mostArmies = 3;  // of one player outside of the city at a time
inline constexpr int mostKinds = 6;   // of soldiers in one army
inline constexpr std::size_t mostWishes = 2;  // kinds of goods that one asks friends for
inline constexpr int plainLook = 8000;  // of marches, which everybody has

// Seconds, at least 1. `speed` is the addition of the fastest leader.
double GetMoveTime(int distance, double speed);
bool CheckMoveTime(int distance, double speed);  // false when it is too far

// Castle's march size, with the addition of the best leader. Soldiers are counted by their population.
double GetPeopleLimit(int marchSize, double marchAmountAdd);

// Where all places of a rally or a garrison are taken, the smallest army makes room for a larger one: its index.
std::optional<std::size_t> whoMakesRoom(std::span<const std::int64_t> armies, std::int64_t people);

// The load that an army carries away from a field that holds `left`, and how fast it gathers.
std::int64_t GetMaxGather(int resource, double load, double left);
double GetGatherSpeed(int field, double addition);  // an hour
int weightOf(int resource);                         // gold is heavy

// Whether a lord should beat another with what he has at home, as far as castles tell.
constexpr bool isPrey(int castle, int own)
{
    return castle + 2 <= own;
}

// The map's four rings: 1 lies along its edge, 4 around the throne.
int ringOf(const Tile& tile);

}
