#pragma once

#include "app/constant/IdRange.h"

// Ids outside itemID that share the object texts or name rows of data tables.
namespace ObjectRange {
inline constexpr IdRange CityRaceText{0, 3};
inline constexpr IdRange VipPrivilege{100, 104};
inline constexpr IdRange RechargeOffer{200, 206};
inline constexpr int AllianceActiveness = 373;
inline constexpr IdRange QualityColour{210, 215};
inline constexpr IdRange ArmsType{270, 275};
inline constexpr IdRange ThroneTitle{900, 916};
inline constexpr IdRange AllianceRank{2508, 2512};
inline constexpr IdRange TroopProperty{3001, 3016};
inline constexpr IdRange SoloEventTask{4001, 4099};
inline constexpr IdRange LimitedChallengeTask{4500, 4542};
inline constexpr IdRange NewEventStage{6000, 6999};
inline constexpr IdRange Camp{30100, 30100};
inline constexpr IdRange ThroneSite{30150, 30158};
inline constexpr IdRange AchievementPowerObject{49000, 49013};
inline constexpr IdRange AllianceTechnology{49200, 49224};
inline constexpr IdRange HeroSlotSkill{54000, 54999};
inline constexpr IdRange AllianceActivenessTask{64000, 64017};
inline constexpr IdRange Chest{137011, 137104};
inline constexpr IdRange RechargeProduct{123001, 123999};
inline constexpr IdRange EquipmentSuit{350000, 354999};
inline constexpr int TroopStarPiece = 89000;
}

namespace MapObjectID {
inline constexpr int PlayerCity = 30000;
inline constexpr IdRange SilverField{30300, 30305};
inline constexpr IdRange FoodField{30306, 30311};
inline constexpr IdRange WoodField{30312, 30317};
inline constexpr IdRange StoneField{30318, 30323};
inline constexpr IdRange OreField{30324, 30329};
inline constexpr IdRange GoldField{30331, 30333};
inline constexpr IdRange MapMonster{30500, 30699};
inline constexpr IdRange EventMonsterA{30900, 30902};
inline constexpr int EventMonsterB = 30909;
inline constexpr int GuardianLook = 30912;
inline constexpr int EventMonsterC = 30916;
inline constexpr int CityMonsterI = 31000;
inline constexpr int CityMonsterII = 31001;
inline constexpr int CityMonsterIII = 31002;
inline constexpr int CityMonsterIV = 31003;
inline constexpr int CityMonsterV = 31004;
inline constexpr int CityMonsterVI = 31005;
}

// Chapters and zones of the trials.
namespace TrialID {
inline constexpr IdRange TroopZone{300000, 309999};
inline constexpr IdRange TroopChapter{310000, 310999};
inline constexpr IdRange PveZoneNormal{340000, 344999};
inline constexpr IdRange PveZoneElite{345000, 349999};
inline constexpr IdRange PveChapterNormal{360000, 360012};
inline constexpr IdRange PveChapterElite{365000, 365012};
}

// Task ids that code tests, one by one.
namespace SingleTask {
inline constexpr IdRange SoloTaskMarked{4061, 4064};
inline constexpr int MonthlyVipTask = 4089;
inline constexpr int ReportedTaskA = 60314;
inline constexpr int ReportedTaskB = 60335;
inline constexpr int ReportedTaskC = 60356;
inline constexpr int ReportedTaskD = 60377;
inline constexpr IdRange LargeIconTask{60598, 60605};
inline constexpr int QueueTaskA = 60848;
inline constexpr int QueueTaskB = 60849;
inline constexpr int ReportedTaskE = 61089;
inline constexpr int QueueTaskC = 61091;
inline constexpr int QueueTaskD = 61094;
inline constexpr int QueueTaskE = 61098;
inline constexpr int ReportedTaskF = 61099;
inline constexpr int ReportedTaskG = 61189;
inline constexpr int ReportedTaskH = 61190;
inline constexpr int ReportedTaskI = 61218;
inline constexpr int AutoFightAchievement = 140163;
}

namespace SingleHero {
inline constexpr int SystemHeadIcon = 7030;
inline constexpr int FirstHeroA = 10000;
inline constexpr int FirstHeroB = 10003;
inline constexpr int FirstHeroC = 10004;
inline constexpr int HeroWithoutIcon = 10010;
inline constexpr int TavernExtraReward = 10014;
}

// Technologies that code tests, beside the scouting technology.
namespace SingleTechnology {
inline constexpr int PlainIconTechA = 50001;
inline constexpr int PlainIconTechB = 50014;
inline constexpr int OrcaCountTech = 59011;
inline constexpr int OrcaTimeTech = 59012;
inline constexpr int OrcaMixedTech = 59013;
inline constexpr int FairyMixedTech = 59100;
inline constexpr int AcademyMixedTech = 59200;
}
