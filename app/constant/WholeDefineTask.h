#pragma once

// First number of a task target.
namespace task_class {
enum TaskClass : int {
    KILL_MONSTER = 0,
    COLLECT_GOOD = 1,
    FINISH_COUNT = 2,
    EVENT_LEVEL = 3,
    EVENT_UNLOCK = 4,
    PICK_RES = 5,
    GRAB_RES = 6,
    CURE_ARMY = 7,
    PRODUCE_ARMY = 8,
    PRODUCE_TRAP = 9,
    KILL_ARMY = 10,
    BUILDING_COUNT = 11,
    BUILDING_RISEN = 14,
    TECHNOLOGY_LEARNED = 15,
    REINFORCEMENT_ARRIVED = 36,
    CART_ARRIVED = 37,
    HELP_GIVEN = 38,
    ITEM_USED = 39,
    ITEM_BOUGHT = 40,
};
}
using task_class::TaskClass;

// States of daily and alliance quests.
namespace task_states {
enum TaskStates : int {
    Waitting = 0,
    CanStart = 1,
    Starting = 2,
    Collect = 3,
    AutoComplete = 4,
};
}
using task_states::TaskStates;

// States of main tasks and achievements.
namespace empire_task_states {
enum EmpireTaskStates : int {
    PendingQuest = 0,
    FinishQuest = 1,
    ClaimQuest = 2,
    Expired = 3,
    LockQuest = 4,
};
}
using empire_task_states::EmpireTaskStates;

// Kinds of main tasks, column Type.
namespace empire_task_kinds {
enum EmpireTaskKinds : int {
    construction = 0,
    technology = 1,
    battle = 2,
    collection = 3,
    constructionmany = 4,
    copytrain = 5,
};
}
using empire_task_kinds::EmpireTaskKinds;

// Queue that a main task needs, column Cate.
namespace empire_task_type {
enum EmpireTaskType : int {
    BuildTask = 0,
    ProductTroop = 1,
    BattleTrial = 2,
    Technology = 3,
    BattleTrialPVE = 4,
};
}
using empire_task_type::EmpireTaskType;

// Achievement groups (AchieveType).
namespace achievement_type {
enum AchievementType : int {
    General_Achievement = 0,
    Build_Achievement = 1,
    Collect_Achievement = 2,
    Soldier_Achievement = 3,
    Battle_Achievement = 4,
    Equip_Achievement = 5,
    Technology_Achievement = 6,
    Wall_Achievement = 997,
    Show_Achievement = 998,
    NoType_Achievement = 999,
};
}
using achievement_type::AchievementType;

// To-do categories; 10 to 12 are RevengeCate.
namespace todo_cate {
enum todoCate : int {
    buildadditional = 0,
    build = 1,
    defence = 2,
    defense = 2,
    barrack = 3,
    tech = 5,
    hospital = 6,
    activity = 7,
    march = 8,
    pub = 9,
    reward = 14,
    lottery = 15,
    box = 16,
    trials = 17,
    growth = 18,
    alliancepay = 19,
    achieventment = 20,
    challenge = 21,
    quests = 22,
};
}
using todo_cate::todoCate;

// To-do categories of the revenge shops.
namespace revenge_cate {
enum RevengeCate : int {
    pvplost = 10,
    hero_death = 11,
    troop_death = 12,
};
}
using revenge_cate::RevengeCate;

// VIP benefits that are no additions.
namespace vip_cate {
enum Vip_cate : int {
    DailyQuestsCount = 100,
    AllianceQuestCount = 101,
    DailyQuestAutoComplete = 102,
    AllianceQuestAutoComplete = 103,
    BuildingSpeedUp = 104,
};
}
using vip_cate::Vip_cate;

// Login calendars (id).
namespace daily_login_cate {
enum DailyLoginCate : int {
    DailyLogin_VIP = 100,
    DailyLogin_Bonus = 101,
};
}
using daily_login_cate::DailyLoginCate;

// Go-to target "world map" of a limited challenge.
namespace limited_challenge {
enum LimitedChallenge : int {
    goto_world = 13014,
};
}
using limited_challenge::LimitedChallenge;
