#pragma once

#include "app/constant/IdRange.h"

// Ids outside itemID that share the object texts or name rows of data tables.
namespace ObjectRange {
inline constexpr IdRange ArmsType{270, 275};
inline constexpr IdRange Camp{30100, 30100};
inline constexpr IdRange AchievementPowerObject{49000, 49013};
inline constexpr IdRange AllianceTechnology{49200, 49224};
inline constexpr IdRange Chest{137011, 137104};
inline constexpr IdRange EquipmentSuit{350000, 354999};
}

// Chapters and zones of the trials.
namespace TrialID {
inline constexpr IdRange TroopZone{300000, 309999};
inline constexpr IdRange PveZoneNormal{340000, 344999};
}

// Task ids that code tests, one by one.
namespace SingleTask {
inline constexpr int AutoFightAchievement = 140163;
}

// Technologies that code tests, beside the scouting technology.
namespace SingleTechnology {
inline constexpr int OrcaCountTech = 59011;
inline constexpr int OrcaTimeTech = 59012;
inline constexpr int OrcaMixedTech = 59013;
inline constexpr int FairyMixedTech = 59100;
inline constexpr int AcademyMixedTech = 59200;
}
