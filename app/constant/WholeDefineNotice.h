#pragma once

#include <string_view>

// type of the wheel's module events.
namespace wheel_operat_type {
enum wheelOperatType : int {
    resetWheel,
    cleanWheel,
    setRewardback,
};
}
using wheel_operat_type::wheelOperatType;

// type of the module events of the alliance pay manager.
namespace alliance_pay_event {
enum AlliancePayEvent : int {
    Pay_ClaimBack = 100,
    Pay_WelfareData = 200,
    Pay_ActiveGain = 300,
};
}
using alliance_pay_event::AlliancePayEvent;

// Kinds of bottom toasts, BottomPopControl.InfoType.
namespace info_type {
enum InfoType : int {
    EmpireTask = 1,
    DailyTask = 2,
    AllianceTask = 3,
    GetItem = 4,
    UseItem = 5,
    SkillUp = 6,
    ChangeName = 7,
    CityMove = 8,
    AllianceHelp = 9,
    HeroExp = 10,
    AllianceHelpBK = 11,
    VIP_EXP = 12,
    Monster_warning = 13,
    Favorites = 14,
    Goto = 15,
    LimitedChallenge = 16,
    EquipGem = 17,
    DownGem = 18,
    PrayExp = 19,
    HeroRevive = 20,
    SpecialIcon = 21,
    Extortion = 22,
    Achievement = 23,
    HeroFreed = 24,
    News = 25,     // that the desktop would tell of a minimised game
    Alarm = 26,    // somebody attacks
    Absence = 27,  // what has happened meanwhile
};
}
using info_type::InfoType;

// Growth step of the success pop-ups.
namespace upgrade_type {
enum UpgradeType : int {
    Upgraded = 1,
    Evolved = 2,
    Transcended = 3,
};
}
using upgrade_type::UpgradeType;

// Cells of the level-up and unlock pop-ups.
namespace level_up_type {
enum LevelUpType : int {
    HERO_LEVEL_UP = 1,
    MAIN_CITY_LEVEL_UP = 2,
};
}
using level_up_type::LevelUpType;

// Modes of the upgrade screens.
namespace building_upgrade_base_enum {
enum BuildingUpgradeBaseEnum : int {
    Upgrade = 1,
    Building = 2,
    Technology = 3,
    Reconstruction = 4,
};
}
using building_upgrade_base_enum::BuildingUpgradeBaseEnum;

// Tabs of the share screen, FBSharedController.Enum_Tab.
namespace enum_tab {
enum Enum_Tab : int {
    SHARED = 1,
    REWARD = 2,
};
}
using enum_tab::Enum_Tab;

// Names of the texture groups.
namespace TextureGroup {
inline constexpr std::string_view general = "general";
inline constexpr std::string_view login = "login";
inline constexpr std::string_view main = "main";
inline constexpr std::string_view map = "map";
inline constexpr std::string_view language = "language";
inline constexpr std::string_view copymap = "copymap";
inline constexpr std::string_view monster3dRes = "monster3dRes";
inline constexpr std::string_view battleModuleRes = "battleModuleRes";
inline constexpr std::string_view battleModulePveRes = "battleModulePveRes";
inline constexpr std::string_view battlePVESelectRes = "battlePVESelectRes";
}

// States of monster figures in the city and on the map.
namespace world_monster_state_type {
enum WorldMonsterStateType : int {
    idle = 1,
    walk = 2,
    attack = 3,
    death = 4,
};
}
using world_monster_state_type::WorldMonsterStateType;

// States of the eagle.
namespace actor2d_state_type {
enum Actor2dStateType : int {
    default_ = 1,
    detect = 2,
    fly = 3,
};
}
using actor2d_state_type::Actor2dStateType;

// Acceleration mode of the movement component.
namespace accelerate_type {
enum AccelerateType : int {
    default_ = 0,
    accelerate = 1,
    decelerate = 2,
};
}
using accelerate_type::AccelerateType;
