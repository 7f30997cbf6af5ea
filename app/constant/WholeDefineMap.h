#pragma once

// Kinds of map tiles (cate, blockCate).
namespace map_block_cate {
enum MapBlockCate : int {
    Block_err = 0,
    InnerCityBlock = 1,
    SuburbsBlock = 2,
    Block_Ldle = 100,
    Block_Resources = 101,
    Block_Monster = 102,
    Block_City = 103,
    Block_NPCCity = 104,
    Block_BeStationed = 105,
    Block_ProtectBlock = 106,
    Block_Throne = 107,
    Block_ThroneBarracks = 108,
    Block_Throne_NPC = 110,
};
}
using map_block_cate::MapBlockCate;

// Kinds of marches (cate).
namespace battle_queue_cate {
enum BattleQueue_Cate : int {
    BattleQueue_Err = 0,
    BattleQueue_Battle = 1,
    BattleQueue_Help = 2,
    BattleQueue_BackCity = 3,
    BattleQueue_AllianceBattle = 4,
    BattleQueue_AllianceHelp = 5,
    BattleQueue_GatherResource = 6,
    BattleQueue_BeStationed = 7,
    BattleQueue_Business = 8,
    BattleQueue_Protect = 9,
    BattleQueue_PVE = 10,
    BattleQueue_CityMonster = 11,
    BattleQueue_HelpBack = 13,
    BattleQueue_HelpDefense = 14,
};
}
using battle_queue_cate::BattleQueue_Cate;

// Sites of the throne war (throneID, side ids of reports), object ids.
namespace thorne {
enum Thorne : int {
    Throne = 30150,
    SouthBarrack = 30151,
    NorthBarrack = 30152,
    EastBarrack = 30153,
    WestBarrack = 30154,
    SouthGuardian = 30155,
    NorthGuardian = 30156,
    EastGuardian = 30157,
    WestGuardian = 30158,
};
}
using thorne::Thorne;

// status of the throne and its barracks, then of a guardian.
namespace throne_state {
enum ThroneState : int {
    ThroneState_ActivityNotStart = 0,
    ThroneState_ActivityStart = 1,
    AtkWait = 0,
    RefreshWait = 1,
};
}
using throne_state::ThroneState;

// The king's title, first of the title ids 900 to 916.
namespace throne_buff {
enum ThroneBuff : int {
    Kingdom = 900,
};
}
using throne_buff::ThroneBuff;

// State of a march appearance.
namespace marchviewtype_ {
enum MARCHVIEWTYPE : int {
    noHasType = 0,
    usedType = 1,
    hasLockType = 2,
};
}
using marchviewtype_::MARCHVIEWTYPE;
