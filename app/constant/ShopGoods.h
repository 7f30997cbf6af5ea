/*
 * Compile-time ids that let code name single items and shop goods, and tell which shop table a
 * good id falls in. Single ids are plain int, while each table is an IdRange built from two
 * bounds. The two meet in the SHOP_ goods: 120012 lies between 120000 and 120999, the bounds of
 * L_Shop. Inline constexpr lets many source files include these values without duplicate
 * definitions.
 */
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
// A good id, not an item id: SENIOR_PORTIAL is 102004 while this is 120012, so the two cannot
// stand in for each other.
inline constexpr int SHOP_SENIOR_PORTIAL = 120012;
inline constexpr int SHOP_REGRET_PORTIAL = 120013;
}

// Good ids (Index) of the shop tables; names are the tables.
namespace ShopGoods {
// The ranges ascend and do not overlap, so a good id matches at most one table and the order of
// tests does not matter. Keep it so when a table grows.
inline constexpr IdRange L_Shop{120000, 120999};
inline constexpr IdRange L_AllianceShop{121000, 121999};
// The upper bound is close here, unlike the full thousand of L_Shop: a good numbered 122044 lies
// outside until the bound is raised.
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

namespace GoodsID {
inline constexpr int RedBagCouponA = 9000;
inline constexpr int RedBagCouponB = 9001;
inline constexpr int RedBagCouponC = 9002;
inline constexpr int RedBagCouponD = 9003;
inline constexpr int VipActive1Day = 41004;
inline constexpr int VipActive7Days = 42012;
inline constexpr int SecondBuildQueue = 42013;
inline constexpr int VipActive30Days = 44001;
inline constexpr int SpeedUp1Hour = 46200;
inline constexpr int MarqueeHorn = 100023;
inline constexpr int RedBagItem = 100024;
inline constexpr int AllianceRename = 102010;
inline constexpr int ReviveHero = 102015;
inline constexpr int DemolishProp = 102021;
inline constexpr int RenameHero = 102026;
inline constexpr int RenamePrisoner = 102027;
// The ids are consecutive and do not encode the amount in the name: Diamond100 is 210202, so an
// amount has to be mapped to its id.
inline constexpr int Diamond1 = 210200;
inline constexpr int Diamond10 = 210201;
inline constexpr int Diamond100 = 210202;
}
