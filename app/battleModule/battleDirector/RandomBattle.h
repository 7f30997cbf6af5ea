#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "app/battleModule/battleDirector/HBaseBattle.h"

// Battles that nobody thought of, for tests and measurements. The same number always makes the same battle.
struct RandomBattle {
    HBattleWholeDefine::BattleType type = HBattleWholeDefine::BattleType_HeroArena;
    std::int64_t seed = 0;
    std::vector<FightMemberRow> members;
    std::vector<CheckRecord> casts;  // none: everybody casts as soon as he can

    // Any kind of battle, sides of one to five, several waves, odd levels and properties.
    static RandomBattle any(const HBattleTables& tables, std::uint64_t number);
    // Five heroes against five, all of one strength.
    static RandomBattle fiveHeroes(const HBattleTables& tables, std::uint64_t number);

    // A battle made of these bytes, whatever they say: real ids beside others, and every number that a stranger might send.
    static RandomBattle fromBytes(const HBattleTables& tables, std::span<const std::uint8_t> bytes);

    const HRecordList& run(HBaseBattle& battle);
};
