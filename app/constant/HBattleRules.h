#pragma once

#include "app/constant/IdRange.h"

// Value of ResultKey_EffectCond: the battles in which a cell is part of its skill.
namespace effect_cond {
enum EffectCond : int {
    EffectCond_All = 0,
    EffectCond_TroopCityAtk = 1,
    EffectCond_TroopCityDef = 2,
    EffectCond_TroopField = 3,
    EffectCond_TroopCopy = 4,
    EffectCond_HeroCopy = 5,
    EffectCond_HeroArena = 6,
};
}
using effect_cond::EffectCond;

// Value of ResultKey_ShieldEffect.
namespace shield_effect {
enum ShieldEffect : int {
    ShieldEffect_None = 0,
    ShieldEffect_Rebound = 1,
    ShieldEffect_Drain = 2,
};
}
using shield_effect::ShieldEffect;

// Value of ResultKey_SummonPosType: the row where summons stand.
namespace summon_pos_type {
enum SummonPosType : int {
    SPT_FriendFront = 0,
    SPT_FriendMiddle = 1,
    SPT_FriendBack = 2,
    SPT_EnemyFront = 3,
    SPT_EnemyMiddle = 4,
    SPT_EnemyBack = 5,
    SPT_FriendRandom = 6,
    SPT_EnemyRandom = 7,
};
}
using summon_pos_type::SummonPosType;

// Grid positions of each SummonPosType, the same for either side; the two random types have none.
namespace SummonRow {
inline constexpr IdRange SPT_FriendFront{21, 25};
inline constexpr IdRange SPT_FriendMiddle{11, 15};
inline constexpr IdRange SPT_FriendBack{1, 5};
inline constexpr IdRange SPT_EnemyFront{36, 40};
inline constexpr IdRange SPT_EnemyMiddle{46, 50};
inline constexpr IdRange SPT_EnemyBack{56, 60};
}

// Rows of the grid that belong to a side.
namespace GridRows {
inline constexpr IdRange HAtkArmy{1, 6};
inline constexpr IdRange HDefArmy{8, 13};
}

// Grid positions of the attacker's formation, by row and then by rank: the most hated first.
inline constexpr int atkPosMatrix[3][5] = {
    {28, 29, 27, 30, 26},
    {18, 19, 17, 20, 16},
    {8, 9, 7, 10, 6},
};

// The same for the defender.
inline constexpr int defPosMatrix[3][5] = {
    {38, 39, 37, 40, 36},
    {48, 49, 47, 50, 46},
    {58, 59, 57, 60, 56},
};

// For somebody on each of the five lines: the lines in the order in which targets are sought.
inline constexpr int lineMatrix[5][5] = {
    {1, 2, 3, 4, 5}, {2, 3, 1, 4, 5}, {3, 4, 2, 5, 1}, {4, 5, 3, 2, 1}, {5, 4, 3, 2, 1},
};

// Highest skill level of monsters and summons by slot.
namespace SkillSlotMaxLv {
inline constexpr int SkillID1 = 100;
inline constexpr int SkillID2 = 100;
inline constexpr int SkillID3 = 80;
inline constexpr int SkillID4 = 60;
}

namespace RollRules {
inline constexpr IdRange DAMAGE_SPREAD{950, 1050};
inline constexpr int DAMAGE_SPREAD_BASE = 1000;
inline constexpr double LV_HIT_PER_LEVEL = 0.05;
inline constexpr double LV_HIT_MIN = 0.3;
inline constexpr int POISON_MARK_MAX = 5;
inline constexpr double POISON_MARK_SHARE = 0.005;
}

// The seeded generator.
namespace HBattleRandom {
inline constexpr int RANDOM_MULTIPLIER = 214013;
inline constexpr int RANDOM_INCREMENT = 2531011;
inline constexpr int RANDOM_MODULUS = 2147483647;
}

// Rules versions that the battle service accepts, and the one it starts with.
namespace HBattleServiceSelector {
inline constexpr IdRange BATTLE_VERSIONS{33, 100};
inline constexpr int battleVersion = 100;
}

// failureType of a failed check.
namespace check_failure {
enum CheckFailure : int {
    CheckFailure_Details = 0,
    CheckFailure_Outcome = -1,
};
}
using check_failure::CheckFailure;
