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
    {1, 2, 3, 4, 5},
    {2, 3, 1, 4, 5},
    {3, 4, 2, 5, 1},
    {4, 5, 3, 2, 1},
    {5, 4, 3, 2, 1},
};

// Highest skill level of monsters and summons by slot.
namespace SkillSlotMaxLv {
inline constexpr int SkillID1 = 100;
inline constexpr int SkillID2 = 100;
inline constexpr int SkillID3 = 80;
inline constexpr int SkillID4 = 60;
}

// Mark of a target in disposableHitVec.
namespace CastHit {
inline constexpr int CastHit_Open = -1;
inline constexpr int CastHit_Missed = 0;
inline constexpr int CastHit_Hit = 1;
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
inline constexpr int RANDOM_FIRST_STATE = 1;
}

// Developer switches of the engine.
namespace BattleSwitches {
inline constexpr bool IS_OUT_ALLACTIONCATE = false;
inline constexpr bool IS_UNLOCK_ALLSKILL = false;
}

// Custom scene cells with a class of their own, by cell id.
namespace scene_skill_cell {
enum SceneSkillCell : int {
    Scene_169000 = 169000,
    Scene_169001 = 169001,
    Scene_169002 = 169002,
    Scene_169003 = 169003,
    Scene_169004 = 169004,
    Scene_169005 = 169005,
    Scene_169007 = 169007,
    Scene_169008 = 169008,
    Scene_169009 = 169009,
    Scene_169010 = 169010,
    Scene_169011 = 169011,
    Scene_169012 = 169012,
    Scene_169013 = 169013,
    Scene_169014 = 169014,
    Scene_169015 = 169015,
    Scene_169016 = 169016,
    Scene_169017 = 169017,
    Scene_169018 = 169018,
    Scene_169019 = 169019,
    Scene_169020 = 169020,
    Scene_169021 = 169021,
    Scene_169022 = 169022,
    Scene_169024 = 169024,
    Scene_169025 = 169025,
    Scene_169029 = 169029,
};
}
using scene_skill_cell::SceneSkillCell;

// Ids of the battle tables.
namespace BattleIDRange {
inline constexpr IdRange HBattle_Skill{150000, 159999};
inline constexpr IdRange HBattle_SkillCell{160000, 168999};
inline constexpr IdRange HBattle_CustomSkillCell{169000, 169999};
inline constexpr IdRange HBattle_Summon{170000, 179999};
inline constexpr IdRange HBattle_Monster{180000, 189999};
}

// Rules versions that the battle service accepts, and the one it starts with.
namespace HBattleServiceSelector {
inline constexpr IdRange BATTLE_VERSIONS{33, 100};
inline constexpr int battleVersion = 100;
}

// Kind code type of InitMember and InitArmy.
namespace member_kind {
enum MemberKind : int {
    MemberKind_Hero = 0,
    MemberKind_Monster = 1,
    MemberKind_Troop = 2,
};
}
using member_kind::MemberKind;

// failureType of a failed check.
namespace check_failure {
enum CheckFailure : int {
    CheckFailure_Details = 0,
    CheckFailure_Outcome = -1,
};
}
using check_failure::CheckFailure;
