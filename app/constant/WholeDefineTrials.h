#pragma once

// Kinds of hero trial zones, column Type.
namespace pvezone_type {
enum PVEZoneType : int {
    PVENormalZone = 1,
    EliteZone = 2,
};
}
using pvezone_type::PVEZoneType;

// Keys of a zone's unlock list.
namespace pvezone_cond {
enum PVEZoneCond : int {
    ZC_level = 0,
    ZC_Zone = 1,
};
}
using pvezone_cond::PVEZoneCond;

// Third number of a zone monster; 0 is an ordinary one.
namespace pverole_type {
enum PVERoleType : int {
    PVEHERO_ZONEBOSS = 1,
};
}
using pverole_type::PVERoleType;

// Goods of the purchase window; 0, troop-trial vitality.
namespace pve_buy_good_type {
enum PveBuyGoodType : int {
    VitalityType = 1,
    ExploreType = 2,
    buyArenaCount = 3,
};
}
using pve_buy_good_type::PveBuyGoodType;

// Hints after a lost hero battle.
namespace fail_desc_type {
enum FailDescType : int {
    SkillUpgrade = 1,
    ArrayAdjust = 7,
    HeroUpgrade = 2,
    HeroLayer = 3,
    HeroStar = 4,
    WearEquip = 5,
    EquipLayer = 6,
};
}
using fail_desc_type::FailDescType;

// Arena formations (index).
namespace arena_troop_type {
enum arenaTroopType : int {
    DefArmy = 1,
    AtkArmy = 2,
};
}
using arena_troop_type::arenaTroopType;

// State of the free meals (state).
namespace reward_state {
enum RewardState : int {
    RewardState_Uncliamed = 1,
    RewardState_UncliamedTime = 2,
    RewardState_Claimed = 3,
    RewardState_Expired = 4,
};
}
using reward_state::RewardState;
