#pragma once

#include "app/constant/IdRange.h"

#include <string_view>

// Categories of heroes, by what they are best at.
namespace hero_cate {
enum Hero_Cate : int {
    Attack_Cate = 0,
    Production_Cate = 1,
    Defense_Cate = 2,
};
}
using hero_cate::Hero_Cate;

// Posts of heroes.
namespace city_position {
enum City_Position : int {
    Civilian = 0,
    Commander = 1,
    Aediles = 2,
    Vindicator = 3,
};
}
using city_position::City_Position;

// Text keys of the posts.
inline constexpr std::string_view City_Position_Name[]{"position_civilian", "position_commander", "position_aediles", "position_vindicator"};

// Pictures of the posts, with ".pvr.ccz".
inline constexpr std::string_view City_Position_Icon[]{"icon_civilian", "icon_commander", "icon_aediles", "icon_vindicator"};

// Filter by post.
namespace select_position {
enum SelectPosition : int {
    selectPositionCivilian = 0,
    selectPositionCommander = 1,
    selectPositionAediles = 2,
    selectPositionVindicator = 3,
};
}
using select_position::SelectPosition;

// Text keys of the hero states.
inline constexpr std::string_view HeroStateName[]{
    "hero_state_idle", "hero_state_inmarch", "hero_state_becaptured", "hero_state_dead", "pray_hero_state", "pub_adventure"};

// A property of a hero or of whoever fights: texts, records, ExtraProperty, extra of cell targets, CellResult. As a share of itself it is
// the same + 1000.
namespace hero_property {
enum HeroProperty : int {
    P_None = 0,
    P_Armor = 10000,
    P_Fire = 10001,
    P_Tech = 10002,
    P_MaxHP = 10010,
    P_PhyAtk = 10011,
    P_EnergyAtk = 10012,
    P_PhyDef = 10013,
    P_EnergyDef = 10014,
    P_PhyCrit = 10015,
    P_EnergyCrit = 10016,
    P_Ductile = 10017,
    P_PhyHit = 10018,
    P_EnergyHit = 10019,
    P_PhyMiss = 10020,
    P_EnergyMiss = 10021,
    P_Parry = 10022,
    P_DeParry = 10023,
    P_Back = 10024,
    P_DeBack = 10025,
    P_MustKill = 10026,
    P_DeMustKill = 10027,
    P_Morale = 10028,
    P_MoraleRestore = 10029,
    P_HPRestore = 10030,
    P_Blood = 10031,
    P_AttackSpeed = 10032,
    P_PhyPenetration = 10033,
    P_EnergyPenetration = 10034,
    P_MoveSpeed = 10035,
    P_Range = 10036,
    P_Armor_Per = 11000,
    P_Fire_Per = 11001,
    P_Tech_Per = 11002,
    P_MaxHP_Per = 11010,
    P_PhyAtk_Per = 11011,
    P_EnergyAtk_Per = 11012,
    P_PhyDef_Per = 11013,
    P_EnergyDef_Per = 11014,
    P_PhyCrit_Per = 11015,
    P_EnergyCrit_Per = 11016,
    P_Ductile_Per = 11017,
    P_PhyHit_Per = 11018,
    P_EnergyHit_Per = 11019,
    P_PhyMiss_Per = 11020,
    P_EnergyMiss_Per = 11021,
    P_Parry_Per = 11022,
    P_DeParry_Per = 11023,
    P_Back_Per = 11024,
    P_DeBack_Per = 11025,
    P_MustKill_Per = 11026,
    P_DeMustKill_Per = 11027,
    P_Morale_Per = 11028,
    P_MoraleRestore_Per = 11029,
    P_HPRestore_Per = 11030,
    P_Blood_Per = 11031,
    P_AttackSpeed_Per = 11032,
    P_PhyPenetration_Per = 11033,
    P_EnergyPenetration_Per = 11034,
    P_MoveSpeed_Per = 11035,
    P_Range_Per = 11036,
    P_CurHP = 12000,
    P_CurHPPer = 12001,
    P_CurMorale = 12002,
    P_CurMorale2 = 12003,
};
}
using hero_property::HeroProperty;

// Type filter, column PropType.
namespace hero_property_type {
enum HeroPropertyType : int {
    T_armor = 0,
    T_fire = 1,
    T_tech = 2,
    T_all = 3,
};
}
using hero_property_type::HeroPropertyType;

// Battle row filter, column PosType.
namespace pos_type {
enum PosType : int {
    PosType_Front = 0,
    PosType_Middle = 1,
    PosType_Back = 2,
    PosType_All = 3,
};
}
using pos_type::PosType;

// Sides of a battle (armyCate, winCate, resultCate).
namespace harmy_cate {
enum HArmyCate : int {
    HAtkArmy = 0,
    HDefArmy = 1,
    HUnknownArmy = 2,
};
}
using harmy_cate::HArmyCate;

// Colour layers of PVE heroes and equipment.
namespace object_new_color {
enum ObjectNewColor : int {
    NEW_WHITE = 310,
    NEW_GREEN = 311,
    NEW_GREEN_I = 312,
    NEW_GREEN_II = 313,
    NEW_BLUE = 314,
    NEW_BLUE_I = 315,
    NEW_BLUE_II = 316,
    NEW_BLUE_III = 317,
    NEW_PURPLE = 318,
    NEW_PURPLE_I = 319,
    NEW_PURPLE_II = 320,
    NEW_PURPLE_III = 321,
    NEW_PURPLE_IV = 322,
};
}
using object_new_color::ObjectNewColor;

// Stars of PVE heroes.
namespace object_hero_star {
enum ObjectHeroStar : int {
    NEW_STAR_D = 1,
    NEW_STAR_C = 2,
    NEW_STAR_B = 3,
    NEW_STAR_A = 4,
    NEW_STAR_S = 5,
};
}
using object_hero_star::ObjectHeroStar;

// Potential grades, column Potential of the hero star table.
namespace potential {
enum Potential : int {
    S = 0,
    A = 1,
    B = 2,
    C = 3,
    D = 4,
};
}
using potential::Potential;

// Quality colours.
namespace colors {
enum Colors : int {
    WHITE = 210,
    GREEN = 211,
    BLUE = 212,
    PURPLE = 213,
    ORANGE = 214,
    RED = 215,
};
}
using colors::Colors;

// Equipment kinds, object ids.
namespace equip_cate {
enum EquipCate : int {
    Weapon = 10011,
    Helmet = 10012,
    Armor = 10013,
    FootArmor = 10014,
    Accessory = 10015,
    DragonEquip = 10016,
};
}
using equip_cate::EquipCate;

// Object ids of the equipment of each kind.
namespace EquipmentType {
inline constexpr IdRange Weapon{1000000, 1060000};
inline constexpr IdRange Helmet{1100000, 1160000};
inline constexpr IdRange Armor{1200000, 1260000};
inline constexpr IdRange FootArmor{1300000, 1360000};
inline constexpr IdRange Accessory{1400000, 1460000};
inline constexpr IdRange DragonEquip{1000000, 1060000};
}

// Slot number of each kind, column Type.
namespace equipment_type_ex {
enum EquipmentTypeEx : int {
    Weapon = 0,
    Helmet = 1,
    Armor = 2,
    FootArmor = 3,
    Accessory = 4,
    DragonEquip = 5,
};
}
using equipment_type_ex::EquipmentTypeEx;

// Kinds of gem removal (gemDownType).
namespace gem_down_cate {
enum GemDown_Cate : int {
    DownCate_Err = 0,
    Down_Normal = 1,
    Down_Primary = 2,
    Down_Middle = 3,
    Down_High = 4,
};
}
using gem_down_cate::GemDown_Cate;

// Kinds of the craft screen.
namespace craft {
enum Craft : int {
    Ordinary = 1,
    Suit = 2,
};
}
using craft::Craft;

// Filter by craftable.
namespace select_forge_type {
enum SelectForgeType : int {
    selectForgeType = 2,
    selectUnForgeType = 3,
    select_all_type = 10001,
};
}
using select_forge_type::SelectForgeType;

// Filter by equipment level.
namespace select_lvtype {
enum SelectLVType : int {
    selectLV10down = 1,
    selectLV10_19 = 2,
    selectLV20_29 = 3,
    selectLV30_39 = 4,
    selectLV40_49 = 5,
    selectLV50_59 = 6,
    selectLV60_69 = 7,
    selectLV79up = 8,
};
}
using select_lvtype::SelectLVType;

// Effect keys of PVE skill cells.
namespace pve_skill_type {
enum pveSkillType : int {
    Physical_Damage = 20000,
    Magic_Damage = 20001,
    Initial_Value = 20100,
    Growth_Value = 20101,
    Number_Growth_Value = 10100,
    Growth_Percenge_Value = 11100,
};
}
using pve_skill_type::pveSkillType;

// Price kinds of the tavern constants.
namespace buy_hero_type {
enum BuyHeroType : int {
    goldType = 1,
    vipType = 2,
};
}
using buy_hero_type::BuyHeroType;

// type of a recruit request.
namespace recruit_type {
enum RecruitType : int {
    Recruit_Gold = 0,
    Recruit_Resource = 1,
};
}
using recruit_type::RecruitType;
