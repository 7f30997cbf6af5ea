#pragma once

#include "app/constant/IdRange.h"

// Items and item shop goods that code names; SHOP_ entries are goods of L_Shop.
namespace SpecialItem {
inline constexpr int REGRET_PORTIAL = 102000;
inline constexpr int DAILY_PORTIAL = 102001;
inline constexpr int ALLIANCE_PORTIAL = 102002;
inline constexpr int RANDOM_PORTIAL = 102003;
inline constexpr int SENIOR_PORTIAL = 102004;
inline constexpr int TOWN_PORTIAL = 102005;
inline constexpr int TIME_SENIOR_PORTIAL = 102006;
inline constexpr int PLAYER_CHANGE_NAME = 102007;
inline constexpr int CITY_CHANGE_NAME = 102025;
inline constexpr int FIREWORLKS = 100031;
inline constexpr int SHOP_SENIOR_PORTIAL = 120012;
inline constexpr int SHOP_REGRET_PORTIAL = 120013;
}

// Good ids (Index) of the shop tables; names are the tables.
namespace ShopGoods {
inline constexpr IdRange L_Shop{120000, 120999};
inline constexpr IdRange L_AllianceShop{121000, 121999};
inline constexpr IdRange L_BuffObjectShop{122000, 122043};
inline constexpr IdRange L_GetGoldShop{123000, 123007};
inline constexpr IdRange L_AllianceFundShop{124000, 124030};
inline constexpr IdRange L_CityLvShop{125000, 125029};
inline constexpr IdRange L_GoblinShop{126000, 126001};
inline constexpr IdRange L_BuildPrisonShop{126500, 126505};
inline constexpr IdRange L_BuildBattleHallShop{126600, 126605};
inline constexpr IdRange L_BuildTampleShop{126700, 126705};
inline constexpr IdRange L_PVEHeroGetExpShop{126800, 126803};
inline constexpr IdRange L_GemGetMoreShop{126900, 126904};
inline constexpr IdRange L_MaterialGetMoreShop{127000, 127005};
inline constexpr IdRange L_HeroGetExpShop{127100, 127103};
inline constexpr IdRange L_VipGetExpShop{127200, 127202};
inline constexpr IdRange L_VipActivityShop{127250, 127252};
inline constexpr IdRange L_BattleSlotShop{127300, 127306};
inline constexpr IdRange L_HeroExchangeShop{134000, 134999};
inline constexpr IdRange L_OrcaChangeCardShop{135000, 135002};
inline constexpr IdRange L_FairyChangeCardShop{135100, 135102};
inline constexpr IdRange L_AcademyChangeCardShop{135200, 135202};
inline constexpr IdRange L_DeFaultChangeCardShop{135500, 135502};
inline constexpr IdRange L_ArenaShop{135600, 135613};
inline constexpr IdRange L_MarchIconBuffShop{136000, 136036};
inline constexpr IdRange L_DiamondShop{138200, 138202};
}

// Single goods that code names by number.
namespace ShopGood {
inline constexpr int GemDownPrimary = 120024;
inline constexpr int GemDownMiddle = 120025;
inline constexpr int GemDownHigh = 120026;
inline constexpr int DemolishItem = 120033;
inline constexpr IdRange FoodChests{120034, 120038};
inline constexpr IdRange WoodChests{120039, 120043};
inline constexpr IdRange StoneChests{120044, 120048};
inline constexpr IdRange OreChests{120049, 120053};
inline constexpr IdRange SilverChests{120054, 120058};
inline constexpr int TenthOfTab = 120110;
inline constexpr int FirstOfTab = 120111;
inline constexpr IdRange TroopPieces{121036, 121065};
inline constexpr int GatherBuffExchange = 122043;
}

namespace GoodsID {
inline constexpr int RedBagCouponA = 9000;
inline constexpr int RedBagCouponB = 9001;
inline constexpr int RedBagCouponC = 9002;
inline constexpr int RedBagCouponD = 9003;
inline constexpr IdRange AchievementBuff{40000, 40013};
inline constexpr int MarchSize25 = 41000;
inline constexpr int MarchSize50 = 41001;
inline constexpr int ShowMoreTroopItem = 41002;
inline constexpr int UpKeep25 = 41003;
inline constexpr int VipActive1Day = 41004;
inline constexpr int Gather50 = 41007;
inline constexpr int Peace8Hours = 42000;
inline constexpr int Peace1Day = 42001;
inline constexpr int Peace3Days = 42002;
inline constexpr int TroopDefense20 = 42003;
inline constexpr int TroopDefense20Long = 42004;
inline constexpr int UpKeep25Long = 42005;
inline constexpr int UpKeep50 = 42006;
inline constexpr int Food25 = 42007;
inline constexpr int Wood25 = 42008;
inline constexpr int Stone25 = 42009;
inline constexpr int Ore25 = 42010;
inline constexpr int Silver25 = 42011;
inline constexpr int VipActive7Days = 42012;
inline constexpr int SecondBuildQueue = 42013;
inline constexpr int Peace1Hour = 42015;
inline constexpr int ProtectionItem = 42016;
inline constexpr IdRange CityLook{42017, 42026};
inline constexpr IdRange RaceCityLook{42027, 42031};
inline constexpr int ProtectionItemLong = 42044;
inline constexpr IdRange AllianceTechBuff{42060, 42079};
inline constexpr int GatherExchange = 42084;
inline constexpr IdRange CityLookShort{42917, 42926};
inline constexpr int StopInvestigate1Day = 43000;
inline constexpr int StopInvestigate7Days = 43001;
inline constexpr int UpKeep50Long = 43004;
inline constexpr int HeroExp25 = 44000;
inline constexpr int VipActive30Days = 44001;
inline constexpr int TroopAttack20 = 45000;
inline constexpr int TroopAttack20Long = 45001;
inline constexpr int Food25Long = 45002;
inline constexpr int Wood25Long = 45003;
inline constexpr int Stone25Long = 45004;
inline constexpr int Ore25Long = 45005;
inline constexpr int Silver25Long = 45006;
inline constexpr IdRange ThroneBuffItem{45010, 45028};
inline constexpr int SpeedUp1Minute = 46000;
inline constexpr int SpeedUp3Minutes = 46001;
inline constexpr int SpeedUp5Minutes = 46002;
inline constexpr int SpeedUp10Minutes = 46003;
inline constexpr int SpeedUp15Minutes = 46005;
inline constexpr int SpeedUp1Hour = 46200;
inline constexpr int SpeedUp3Hours = 46400;
inline constexpr int SpeedUp8Hours = 46401;
inline constexpr int SpeedUp15Hours = 46402;
inline constexpr int SpeedUp1Day = 46403;
inline constexpr int SpeedUp3Days = 47000;
inline constexpr int SpeedUp7Days = 47001;
inline constexpr int MarchSpeedUp25 = 47400;
inline constexpr int MarchSpeedUp50 = 47600;
inline constexpr int HeroExp50000 = 97008;
inline constexpr int HeroExp200000 = 97009;
inline constexpr int VipExp100 = 97010;
inline constexpr int VipExp300 = 97012;
inline constexpr int VipExp1000 = 98000;
inline constexpr int HeroExp1000000 = 98001;
inline constexpr int HeroExp5000000 = 98002;
inline constexpr int LuckyCoin100 = 99650;
inline constexpr int LuckyCoin300 = 99701;
inline constexpr int LuckyCoin500 = 99750;
inline constexpr int LuckyCoin1000 = 99751;
inline constexpr int MarqueeHorn = 100023;
inline constexpr int RedBagItem = 100024;
inline constexpr IdRange PveHeroExpItem{100025, 100028};
inline constexpr int RamadanReward = 100501;
inline constexpr int OrcaSpecialTroop = 100650;
inline constexpr int AcademySpecialTroop = 100651;
inline constexpr int FairySpecialTroop = 100652;
inline constexpr int AllianceRename = 102010;
inline constexpr int GemRemovalPrimary = 102011;
inline constexpr int GemRemovalMiddle = 102012;
inline constexpr int GemRemovalHigh = 102013;
inline constexpr int ReviveHero = 102015;
inline constexpr int ShareRewardProp = 102016;
inline constexpr int TempleProp = 102017;
inline constexpr int PrisonProp = 102018;
inline constexpr int WarHallsProp = 102019;
inline constexpr int RallySlot = 102020;
inline constexpr int DemolishProp = 102021;
inline constexpr int HeroRenameCard = 102026;
inline constexpr int PrisonerRenameCard = 102027;
inline constexpr int TavernCard = 102029;
inline constexpr IdRange OrcaCard{102030, 102033};
inline constexpr IdRange FairyCard{102034, 102037};
inline constexpr IdRange AcademyCard{102038, 102041};
inline constexpr IdRange DefaultCard{102043, 102046};
inline constexpr int Diamond1 = 210200;
inline constexpr int Diamond10 = 210201;
inline constexpr int Diamond100 = 210202;
inline constexpr int GatherBuffPiece = 210400;
}
