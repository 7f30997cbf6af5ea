/*
 * Names the ids under which additions are summed and arranges them into lists for the hero screens
 * and the gains windows. An id works as a plain int key, and the same numbers stand in the data of
 * buffs, gems, equipment, buildings and technologies, so it can't be renumbered here alone. The
 * order in a list is the order of rows, independent of the numbers. The economy list is the
 * aediles list plus two ids, and the army list is the commander list without the three trap and
 * fortification ids, so a new addition often belongs in more than one list.
 */
#pragma once

#include <array>

// Addition ids that BuffMgr sums; buff kinds and the additions of gems, equipment, buildings and technologies are the same numbers.
namespace PropertyAdditionID {
// The common ids run from 401 to 491 with gaps, and a second block starts at 54104. Looping over a
// number range would meet ids without a name, so go through the lists below instead.
inline constexpr int TrainSpeed = 401;
// Attack and defense keep the same order of infantry, cavalry, ranged and siege, 4 apart: 402
// becomes 406 and 405 becomes 409. Health follows in that order too, but 41 above attack, at 443
// to 446.
inline constexpr int InfantryAttack = 402;
inline constexpr int CavalryAttack = 403;
inline constexpr int RangedAttack = 404;
inline constexpr int SiegeAttack = 405;
inline constexpr int InfantryDefense = 406;
inline constexpr int CavalryDefense = 407;
inline constexpr int RangedDefense = 408;
inline constexpr int SiegeDefense = 409;
// Covers troops and traps together, which is why it and TroopAndTrapDefense stand in the trap list
// as well as in the list of each kind of troops.
inline constexpr int TroopAndTrapHealth = 410;
inline constexpr int TroopAndTrapDefense = 411;
// Takes the place of a health row in TrapAdditionID, as there is no separate id for the health of
// traps. ArmyAdditionID leaves it out along with TrapAttack and TrapDefense.
inline constexpr int FortificationsHealth = 412;
// Defense comes before attack here, the reverse of the flying troops at 447 and 448, so attack and
// defense can't be told apart by which number is lower.
inline constexpr int TrapDefense = 413;
inline constexpr int TrapAttack = 414;
inline constexpr int Construction = 415;
// The numbers go wood, food, ore, stone, but the lists show food, wood, stone, ore. Sorting a list
// by id would change the rows on the screen.
inline constexpr int WoodProduction = 416;
inline constexpr int FoodProduction = 417;
inline constexpr int OreProduction = 418;
inline constexpr int StoneProduction = 419;
inline constexpr int TroopLoad = 420;
// Stands in the commander and army lists, while TradeMarchSpeed and GatherSpeed stand in no list
// here, so those two give no row in the windows built from them.
inline constexpr int MarchSpeed = 421;
inline constexpr int GatherSpeed = 422;
inline constexpr int TradeMarchSpeed = 423;
inline constexpr int ResearchSpeed = 424;
inline constexpr int SliverProduction = 425;
inline constexpr int MarchAmountAdd = 426;
// A row of the economy window only. It isn't in AedilesAdditionID, so the hero screens don't list
// it for an aediles hero.
inline constexpr int HeroExpAdd = 427;
inline constexpr int InvestigateFree = 428;
inline constexpr int ReduceUpKeep = 431;
// Unlike TroopAttackBuff, this one also stands in TrapAdditionID. It has a separate id from the
// four attacks by kind, so a total for infantry has to take in 402 as well as this.
inline constexpr int TroopAttack = 432;
inline constexpr int TherapeutiCaddition = 433;
inline constexpr int TrapBuildSpeed = 436;
inline constexpr int RobProtection = 439;
inline constexpr int EmbassyDefense = 440;
inline constexpr int DefendArmsBuff = 441;
inline constexpr int DefendTroopsBuff = 442;
// The health ids came into a block of their own, apart from attack and defense at 402 to 409, so
// health has to be looked up by name or with the distance of 41.
inline constexpr int InfantryHealth = 443;
inline constexpr int CavalryHealth = 444;
inline constexpr int RangedHealth = 445;
inline constexpr int SiegeEngineHealth = 446;
// Flying troops have attack, defense and health side by side, 447 to 449, and don't fit the
// distances of the other four kinds: 447 + 4 is TroopAttackBuff, not a defense.
inline constexpr int FlyingTroopAttack = 447;
inline constexpr int FlyingTroopDefense = 448;
inline constexpr int FlyingTroopHealth = 449;
inline constexpr int VipActiveBuff = 450;
// Kept apart from TroopAttack, so the windows show two rows for the two sources. The pair 451 and
// 452 is in the list of each kind of troops but not in the one for traps.
inline constexpr int TroopAttackBuff = 451;
inline constexpr int TroopDefenseBuff = 452;
inline constexpr int WarFreeBuff = 455;
inline constexpr int StopInvestigateBuff = 456;
inline constexpr int ShowMoreTroop = 457;
inline constexpr int MergeEquipSpeed = 462;
// The last row of the economy window and, with HeroExpAdd, one of the two that AedilesAdditionID
// lacks.
inline constexpr int ExConstructQue = 466;
inline constexpr int PVPLostShopBuff = 467;
inline constexpr int GoldGathering = 468;
inline constexpr int HeroDeathShopBuff = 469;
inline constexpr int TroopDeathShopBuff = 470;
inline constexpr int CityAppearance = 471;
inline constexpr int Protection = 480;
inline constexpr int ThroneWarTitleBuff = 490;
inline constexpr int AchievementPower = 491;
// Each people has defense, attack and health in this order, 4 ids apart: human 54104, orc 54108,
// fairy 54112, academy 54116. The fourth number of each group, such as 54107, has no name here.
// None of these ids stands in a list below.
inline constexpr int HumanTroopDefense = 54104;
inline constexpr int HumanTroopAttack = 54105;
inline constexpr int HumanTroopHealth = 54106;
inline constexpr int OrcTroopDefense = 54108;
inline constexpr int OrcTroopAttack = 54109;
inline constexpr int OrcTroopHealth = 54110;
inline constexpr int FairyTroopDefense = 54112;
inline constexpr int FairyTroopAttack = 54113;
inline constexpr int FairyTroopHealth = 54114;
inline constexpr int AcademyTroopDefense = 54116;
inline constexpr int AcademyTroopAttack = 54117;
inline constexpr int AcademyTroopHealth = 54118;
// Pairs of attack and defense begin here, the reverse of the order in the groups by people above:
// infantry 54120 and 54121, cavalry 54122 and 54123.
inline constexpr int InfantryHeroSkillAttack = 54120;
inline constexpr int InfantryHeroSkillDefense = 54121;
inline constexpr int CavalryHeroSkillAttack = 54122;
inline constexpr int CavalryHeroSkillDefense = 54123;
inline constexpr int RangedHeroSkillAttack = 54124;
// This id and the next push the ranged defense to 54127, so "attack + 1 is defense" holds for
// infantry, cavalry, siege and traps but not for ranged.
inline constexpr int RangedHeroSkillAttackAdd = 54125;
inline constexpr int RangedHeroSkillAttackAddEx = 54126;
inline constexpr int RangedHeroSkillDefense = 54127;
inline constexpr int SiegeHeroSkillAttack = 54128;
inline constexpr int SiegeHeroSkillDefense = 54129;
inline constexpr int TrapHeroSkillAttack = 54130;
inline constexpr int TrapHeroSkillDefense = 54131;
inline constexpr int OrcTroopHeroSkillAttack = 54132;
// Health, not defense, follows the attack in this last pair, so the orc pair can't be handled like
// the pairs before it.
inline constexpr int OrcTroopHeroSkillHealth = 54133;
}

// Additions of a commander, listed on hero screens and summed for marches and the wall.
inline constexpr std::array CommanderAdditionID{
    PropertyAdditionID::TroopAttack,          PropertyAdditionID::TroopAttackBuff,
    PropertyAdditionID::TroopAndTrapDefense,  PropertyAdditionID::TroopDefenseBuff,
    PropertyAdditionID::TroopAndTrapHealth,   PropertyAdditionID::InfantryAttack,
    PropertyAdditionID::CavalryAttack,        PropertyAdditionID::RangedAttack,
    PropertyAdditionID::SiegeAttack,          PropertyAdditionID::FlyingTroopAttack,
    PropertyAdditionID::InfantryDefense,      PropertyAdditionID::CavalryDefense,
    PropertyAdditionID::RangedDefense,        PropertyAdditionID::SiegeDefense,
    PropertyAdditionID::FlyingTroopDefense,   PropertyAdditionID::InfantryHealth,
    PropertyAdditionID::CavalryHealth,        PropertyAdditionID::RangedHealth,
    PropertyAdditionID::SiegeEngineHealth,    PropertyAdditionID::FlyingTroopHealth,
    PropertyAdditionID::TrapAttack,           PropertyAdditionID::TrapDefense,
    PropertyAdditionID::FortificationsHealth, PropertyAdditionID::MarchSpeed,
    PropertyAdditionID::MarchAmountAdd,       PropertyAdditionID::TroopLoad,
};

// Additions of an aediles hero, listed on hero screens.
inline constexpr std::array AedilesAdditionID{
    PropertyAdditionID::Construction,    PropertyAdditionID::ResearchSpeed,       PropertyAdditionID::TrainSpeed,
    PropertyAdditionID::TrapBuildSpeed,  PropertyAdditionID::FoodProduction,      PropertyAdditionID::WoodProduction,
    PropertyAdditionID::StoneProduction, PropertyAdditionID::OreProduction,       PropertyAdditionID::SliverProduction,
    PropertyAdditionID::ReduceUpKeep,    PropertyAdditionID::TherapeutiCaddition, PropertyAdditionID::MergeEquipSpeed,
    PropertyAdditionID::RobProtection,   PropertyAdditionID::InvestigateFree,
};

// Rows of the economy gains window, in order.
inline constexpr std::array EconomyAdditionID{
    PropertyAdditionID::Construction,    PropertyAdditionID::ResearchSpeed,       PropertyAdditionID::TrainSpeed,
    PropertyAdditionID::TrapBuildSpeed,  PropertyAdditionID::FoodProduction,      PropertyAdditionID::WoodProduction,
    PropertyAdditionID::StoneProduction, PropertyAdditionID::OreProduction,       PropertyAdditionID::SliverProduction,
    PropertyAdditionID::ReduceUpKeep,    PropertyAdditionID::TherapeutiCaddition, PropertyAdditionID::MergeEquipSpeed,
    PropertyAdditionID::RobProtection,   PropertyAdditionID::InvestigateFree,     PropertyAdditionID::HeroExpAdd,
    PropertyAdditionID::ExConstructQue,
};

// Rows of the army gains window, in order.
inline constexpr std::array ArmyAdditionID{
    PropertyAdditionID::TroopAttack,       PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff,  PropertyAdditionID::TroopAndTrapHealth, PropertyAdditionID::InfantryAttack,
    PropertyAdditionID::CavalryAttack,     PropertyAdditionID::RangedAttack,       PropertyAdditionID::SiegeAttack,
    PropertyAdditionID::FlyingTroopAttack, PropertyAdditionID::InfantryDefense,    PropertyAdditionID::CavalryDefense,
    PropertyAdditionID::RangedDefense,     PropertyAdditionID::SiegeDefense,       PropertyAdditionID::FlyingTroopDefense,
    PropertyAdditionID::InfantryHealth,    PropertyAdditionID::CavalryHealth,      PropertyAdditionID::RangedHealth,
    PropertyAdditionID::SiegeEngineHealth, PropertyAdditionID::FlyingTroopHealth,  PropertyAdditionID::MarchSpeed,
    PropertyAdditionID::MarchAmountAdd,    PropertyAdditionID::TroopLoad,
};

// Rows of the troop gains window for infantry.
inline constexpr std::array InfantryAdditionID{
    PropertyAdditionID::InfantryAttack,   PropertyAdditionID::InfantryDefense,    PropertyAdditionID::InfantryHealth,
    PropertyAdditionID::TroopAttack,      PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff, PropertyAdditionID::TroopAndTrapHealth,
};

// Rows of the troop gains window for cavalry.
inline constexpr std::array CavalryAdditionID{
    PropertyAdditionID::CavalryAttack,    PropertyAdditionID::CavalryDefense,     PropertyAdditionID::CavalryHealth,
    PropertyAdditionID::TroopAttack,      PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff, PropertyAdditionID::TroopAndTrapHealth,
};

// Rows of the troop gains window for ranged.
inline constexpr std::array RangedAdditionID{
    PropertyAdditionID::RangedAttack,     PropertyAdditionID::RangedDefense,      PropertyAdditionID::RangedHealth,
    PropertyAdditionID::TroopAttack,      PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff, PropertyAdditionID::TroopAndTrapHealth,
};

// Rows of the troop gains window for siege.
inline constexpr std::array SiegeAdditionID{
    PropertyAdditionID::SiegeAttack,      PropertyAdditionID::SiegeDefense,       PropertyAdditionID::SiegeEngineHealth,
    PropertyAdditionID::TroopAttack,      PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff, PropertyAdditionID::TroopAndTrapHealth,
};

// Rows of the troop gains window for traps.
inline constexpr std::array TrapAdditionID{
    PropertyAdditionID::TrapAttack,  PropertyAdditionID::TrapDefense,         PropertyAdditionID::FortificationsHealth,
    PropertyAdditionID::TroopAttack, PropertyAdditionID::TroopAndTrapDefense, PropertyAdditionID::TroopAndTrapHealth,
};

// Rows of the troop gains window for flying troops.
inline constexpr std::array FlightAdditionID{
    PropertyAdditionID::FlyingTroopAttack, PropertyAdditionID::FlyingTroopDefense, PropertyAdditionID::FlyingTroopHealth,
    PropertyAdditionID::TroopAttack,       PropertyAdditionID::TroopAttackBuff,    PropertyAdditionID::TroopAndTrapDefense,
    PropertyAdditionID::TroopDefenseBuff,  PropertyAdditionID::TroopAndTrapHealth,
};
