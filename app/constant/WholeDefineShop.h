#pragma once

// Where a gain comes from (sourceType, systemCate); 0 or absent is any other, quiet source.
namespace system_cate {
enum SystemCate : int {
    QuestSys = 1,
    TaskSys = 2,
    ShopSys = 3,
    StoreHouseSys = 4,
    RechargySys = 5,
    ChestSys = 6,
    ExchangeSys = 7,
    MailGetAttachment = 8,
    AllianceGiftSys = 9,
    AllianceWelfareSys = 10,
    NewPlayerSYs = 11,
    BreakSys = 12,
    RecruitSys = 21,
    WheelSys = 22,
    LuckyDrawSys = 23,
    PVEHeroZoneSys = 24,
};
}
using system_cate::SystemCate;

// Tabs of the item shop and groups of the bag (detailTab).
namespace detail_tabs {
enum DetailTabs : int {
    Special_S = 6,
    ResChest_S = 7,
    SpeedUp_S = 8,
    War_S = 9,
    Treasure_S = 10,
};
}
using detail_tabs::DetailTabs;

// Tabs of the alliance shop.
namespace alliance_detail_tabs {
enum AllianceDetailTabs : int {
    Normal_AS = 0,
    Combat_AS = 1,
    Treasures_AS = 2,
    General_AS = 3,
    SpeedUp_AS = 4,
    Resources_AS = 5,
    MedalOfHonor_AS = 11,
};
}
using alliance_detail_tabs::AllianceDetailTabs;

// Chest operations (type).
namespace chests_type {
enum ChestsType : int {
    Free = 1,
    Integral = 2,
    SelsectFree = 3,
    GetDrop = 4,
    ActiveDrop = 5,
    AtOnceOpen = 6,
    AbandomTempChest = 7,
};
}
using chests_type::ChestsType;

// Lock of a chest slot, worked out by the views.
namespace chests_lock_type {
enum ChestsLockType : int {
    LOCK = 0,
    STAGING = 1,
    OPEN = 2,
    TIMEOUT = 3,
};
}
using chests_lock_type::ChestsLockType;

// Chest in a slot, worked out by the views.
namespace dorp_chests_state {
enum DorpChestsState : int {
    empty = 0,
    not_open = 1,
    opening = 2,
    can_open = 3,
};
}
using dorp_chests_state::DorpChestsState;

// Goblin hub rows that are no shops, in one column with object categories.
namespace goblin_ {
enum goblin : int {
    wheel = 1,
    daily = 2,
    bet = 3,
};
}
using goblin_::goblin;

// Growth plan entries (status).
namespace growth_plan {
enum GrowthPlan : int {
    Can_Buy = 1,
    CanNot_Buy = 2,
    Already_Buy = 3,
    NotClaim = 4,
    Claimed = 5,
};
}
using growth_plan::GrowthPlan;

// Kinds of a roulette's spins (rewardType).
namespace spin_kind {
enum SpinKind : int {
    RouletteBase = 0,
    RouletteEx = 1,
    RouletteTen = 2,
};
}
using spin_kind::SpinKind;

// Object id of the single diamond, the cheapest goods of shop 2571.
namespace diamond_type {
enum DiamondType : int {
    One_Diamond = 210200,
};
}
using diamond_type::DiamondType;
