#pragma once

#include "app/constant/BuildCate.h"

// The same building of the first people: all peoples share screens, rules and texts of their buildings.
constexpr int plainKind(int kind)
{
    return kind < Build_Cate::Build_Farm ? Build_Cate::Build_Castle + kind % 100 : kind;
}

// Castle levels that open or end something.
namespace CastleLevel {
inline constexpr int invitesToAlliances = 4;
inline constexpr int withoutFinger = 5;  // from here on the strip waits longer before it points at itself
inline constexpr int opensWorldMap = 5;
inline constexpr int asksForAccount = 5;  // of guests, who could lose what they have built
inline constexpr int opensArena = 6;
inline constexpr int withoutHands = 7;  // nobody is led by the hand any more
inline constexpr int losesHeroes = 7;   // prisoners of war
inline constexpr int givesDiamonds = 10;  // to other lords
inline constexpr int waitsWithoutHelp = 12;  // the strip no longer names what is in the bag against waiting
inline constexpr int executes = 15;
inline constexpr int mayMoveToKingdoms = 20;
}
