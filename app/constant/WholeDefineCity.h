#pragma once

#include <string_view>

#include <array>

// Kinds of time queues (queueCate).
namespace queue_type {
enum QueueType : int {
    NoDefineQue = 0,
    BuildingProQue = 1,
    ArmyProQue = 2,
    TechProQue = 3,
    TrapProQue = 4,
    EquipMergeProQue = 5,
    MarchQue = 6,
    CureProQue = 7,
    OnlineQuestProQue = 8,
    DailyQuestProQue = 9,
    AllianceQuestProQue = 10,
    MoonBayProQue = 11,
    ProtectTroopProQue = 12,
    ParalysisProQue = 13,
    TechSealProQue = 14,
    SlowProQue = 15,
    EquipLvUpgradeProQue = 16,
    EquipLayerUpgradeProQue = 17,
};
}
using queue_type::QueueType;

// How a job is paid (productionMode, researchWay).
namespace production_mode {
enum ProductionMode : int {
    PM_Resources = 0,
    PM_Instant = 1,
    PM_Replace = 2,
    PM_FreeInstant = 3,
};
}
using production_mode::ProductionMode;

// The feature that a job in progress belongs to.
namespace belong_type {
enum BelongType : int {
    BELONG_ProQue = 0,
    BELONG_Construction = 1,
    BELONG_Equip = 2,
    BELONG_CityPostion = 3,
};
}
using belong_type::BelongType;

// Where and how often a building kind stands: column OnlyOne.
namespace only_one {
enum OnlyOne : int {
    InnerCityOne = 0,
    InnerCityMore = 1,
    ExterCityOne = 2,
    ExterCityMore = 3,
};
}
using only_one::OnlyOne;

// City and troop races.
namespace race {
enum Race : int {
    Default = 0,
    Orca = 1,
    Fairy = 2,
    Academy = 3,
    Dwarf = 4,
    UD = 5,
};
}
using race::Race;

// The same races by their picture names.
namespace troop_race_icon {
enum TroopRace_icon : int {
    humen = 0,
    orc = 1,
    elve = 2,
    college = 3,
    dwarve = 4,
    undead = 5,
};
}
using troop_race_icon::TroopRace_icon;

// Text keys of the race names, by race.
inline constexpr std::string_view TroopRace[]{"troop_humen", "troop_orc", "troop_elve", "troop_college", "troop_dwarve", "troop_undead"};

// Look of a city (surFace); above these it is the object id of a look item.
namespace city_modtype {
enum CityModtype : int {
    Face_Default = 0,
    Face_Orca = 1,
    Face_Fairy = 2,
    Face_Academy = 3,
    Face_Dwarf = 4,
    Face_UD = 5,
};
}
using city_modtype::CityModtype;

// Troop kinds, object ids.
namespace troop_type {
enum TroopType : int {
    Infantry = 270,
    Cavalry = 271,
    Ranged = 272,
    Siege = 273,
    Trap = 274,
    Flight = 275,
};
}
using troop_type::TroopType;

// Filter of the barracks list.
namespace select_troop_type {
enum SelectTroopType : int {
    select_all_type = 1,
    selectLockType = 2,
    selectUnlockType = 3,
};
}
using select_troop_type::SelectTroopType;

// Fourth number of a technology result: percentage, range, seconds.
namespace tech_result_kind {
enum TechResultKind : int {
    Result_Percent = 0,
    Result_Range = 1,
    Result_Seconds = 2,
};
}
using tech_result_kind::TechResultKind;

// Items that a building may ask for before it can be raised, as one list.
namespace design_drawing_id {
enum DesignDrawing : int {
    Drawing_Share = 102016,
    Drawing_Temple = 102017,
    Drawing_Prison = 102018,
    Drawing_WarHall = 102019,
    Drawing_Tavern = 102029,
    Drawing_Orca1 = 102030,
    Drawing_Orca2 = 102031,
    Drawing_Orca3 = 102032,
    Drawing_Orca4 = 102033,
    Drawing_Fairy1 = 102034,
    Drawing_Fairy2 = 102035,
    Drawing_Fairy3 = 102036,
    Drawing_Fairy4 = 102037,
    Drawing_Academy1 = 102038,
    Drawing_Academy2 = 102039,
    Drawing_Academy3 = 102040,
    Drawing_Academy4 = 102041,
    Drawing_Default1 = 102043,
    Drawing_Default2 = 102044,
    Drawing_Default3 = 102045,
    Drawing_Default4 = 102046,
};
}
using design_drawing_id::DesignDrawing;

inline constexpr std::array designDrawingID{
    DesignDrawing::Drawing_Share,    DesignDrawing::Drawing_Temple,   DesignDrawing::Drawing_Prison,   DesignDrawing::Drawing_WarHall,
    DesignDrawing::Drawing_Tavern,   DesignDrawing::Drawing_Orca1,    DesignDrawing::Drawing_Orca2,    DesignDrawing::Drawing_Orca3,
    DesignDrawing::Drawing_Orca4,    DesignDrawing::Drawing_Fairy1,   DesignDrawing::Drawing_Fairy2,   DesignDrawing::Drawing_Fairy3,
    DesignDrawing::Drawing_Fairy4,   DesignDrawing::Drawing_Academy1, DesignDrawing::Drawing_Academy2, DesignDrawing::Drawing_Academy3,
    DesignDrawing::Drawing_Academy4, DesignDrawing::Drawing_Default1, DesignDrawing::Drawing_Default2, DesignDrawing::Drawing_Default3,
    DesignDrawing::Drawing_Default4,
};

// Kind of a buff (buffType).
namespace buff_type {
enum buffType : int {
    BT_Personal = 0,
    BT_World = 1,
    BT_City = 2,
    BT_Achievement = 3,
    BT_AllianceTech = 4,
};
}
using buff_type::buffType;

// Addition ids of two buffs with push notices of their own.
namespace all_buff_type {
enum allBuffType : int {
    buff_vip_activation = 450,
    buff_peace_time = 455,
};
}
using all_buff_type::allBuffType;
