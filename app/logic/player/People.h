#pragma once

#include <cstdint>

// A lord's number begins with that of his server. Smaller numbers are objects: monsters, guardians, ruins. Larger ones are nobody's.
namespace people {

inline constexpr std::int64_t playersOfServer = 1'000'000;
inline constexpr std::int64_t servers = 1'000'000;

constexpr bool isLord(std::int64_t number)
{
    return number >= playersOfServer && number < servers * playersOfServer;
}

// Lords and fighters whom nobody plays. Within each server their numbers begin where no player's reach.
inline constexpr std::int64_t firstFighter = 900'000;  // of the arena, by rank
inline constexpr std::int64_t firstLord = 910'000;     // by Index of L_People
inline constexpr std::int64_t firstAlliance = 900'000;  // of theirs, by Index of L_PeopleAlliance
inline constexpr int alliances = 8;

constexpr bool isMadeUp(std::int64_t player)
{
    return player % playersOfServer >= firstFighter;
}

}
