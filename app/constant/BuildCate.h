/*
 * Numbers the kinds of buildings, recognises castles by their number, and names the ranges that
 * tell apart the ids in a list of conditions. The numbers carry meaning: the hundreds give the
 * race and the last two digits the kind, and isCastle depends on that.
 */
#pragma once

#include "app/constant/IdRange.h"

// Building kinds; a race variant is the kind + 100 x race.
namespace Build_Cate {
inline constexpr int Build_Castle = 20000;
inline constexpr int Build_Wall = 20001;
inline constexpr int Build_Barrack = 20002;
inline constexpr int Build_Hospital = 20003;
inline constexpr int Build_Embassy = 20004;
inline constexpr int Build_Prison = 20005;
inline constexpr int Build_Villa = 20006;
inline constexpr int Build_Smithy = 20007;
inline constexpr int Build_Storehouse = 20008;
inline constexpr int Build_Institute = 20009;
inline constexpr int Build_Watchtower = 20010;
inline constexpr int Build_HeroCemetery = 20011;
inline constexpr int Build_HeroExpAltar = 20012;
inline constexpr int Build_Altar = 20013;
inline constexpr int Build_WarHalls = 20014;
inline constexpr int Build_Market = 20015;
inline constexpr int Build_Pub = 20017;
// The variants for races 1 to 5 begin here, four for each: castle, barrack, smithy and institute.
// The barrack of race 1 is 20002 + 100 = 20102.
inline constexpr int Build_Castle_Orc = 20100;
inline constexpr int Build_Orca_Barrack = 20102;
inline constexpr int Build_Orca_Smithy = 20107;
inline constexpr int Build_Orca_Institute = 20109;
inline constexpr int Build_Fairy_Castle = 20200;
inline constexpr int Build_Fairy_Barrack = 20202;
inline constexpr int Build_Fairy_Smithy = 20207;
inline constexpr int Build_Fairy_Institute = 20209;
inline constexpr int Build_Academy_Castle = 20300;
inline constexpr int Build_Academy_Barrack = 20302;
inline constexpr int Build_Academy_Smithy = 20307;
inline constexpr int Build_Academy_Institute = 20309;
inline constexpr int Build_Dwarf_Castle = 20400;
inline constexpr int Build_Dwarf_Barrack = 20402;
inline constexpr int Build_Dwarf_Smithy = 20407;
inline constexpr int Build_Dwarf_Institute = 20409;
inline constexpr int Build_UD_Castle = 20500;
inline constexpr int Build_UD_Barrack = 20502;
inline constexpr int Build_UD_Smithy = 20507;
inline constexpr int Build_UD_Institute = 20509;
// Numbers from 21000 on have no race variants in this list.
inline constexpr int Build_Farm = 21000;
inline constexpr int Build_Loggingfield = 21001;
inline constexpr int Build_Quarry = 21002;
inline constexpr int Build_Ore = 21003;
inline constexpr int Build_Gold = 21004;
inline constexpr int Build_GoblinShop = 21005;
inline constexpr int Build_Pray = 21006;
inline constexpr int Build_Bunker = 21007;

// Both bounds are needed beside the remainder: 20300 is a castle and 20302 is not, but 21000 also
// divides by 100 and is the farm. A race numbered after 20500 needs a higher upper bound.
constexpr bool isCastle(int kind)  // of any people
{
    return kind >= Build_Castle && kind <= Build_UD_Castle && kind % 100 == 0;
}
}

// Ranges of condition ids that are prerequisites, not payments.
namespace specialID {
// Wide enough for every kind above, the highest being 21007.
inline constexpr IdRange BuildingID{20000, 21999};
inline constexpr IdRange MonsterID{31000, 31199};
inline constexpr IdRange TechnologyID{50000, 59999};
inline constexpr IdRange PropsID{100000, 109999};
// Starts at 300000, the same number from which WorldMapLT::GetTrialZone begins to search.
inline constexpr IdRange PVPZoneID{300000, 309999};
inline constexpr IdRange PVEZoneID{340000, 349999};
}
