/*
 * Checks shops, chests, global settings and red packets against values that the tables are
 * expected to hold, so a change of those rows needs a change here. Known ids are asked for next to
 * ones that have no entry. The answer for an absent entry differs by method: null, an empty list,
 * an empty optional or a plain 0. Two loops go further and walk whole shops, to find empty ones
 * and goods sold twice.
 */
#include <doctest/doctest.h>

#include "app/config/GlobalLT.h"
#include "app/config/chest/ChestsLT.h"
#include "app/config/shop/GoblinTables.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"

#include <array>
#include <set>

namespace {

// Turns the ids into plain ints in the same order, so that a whole shop can be compared with a
// list of numbers.
std::vector<int> numbers(const std::vector<GoodID>& goods)
{
    std::vector<int> ids;
    for (const GoodID good : goods)
        ids.push_back(static_cast<int>(good));
    return ids;
}

} // namespace

TEST_CASE("a good has its price, contents and limit in its own shop only")
{
    constexpr ShopID items{2500}, levelGifts{2504}, heroExp{2521};
    CHECK(*ShopLT::GetCond(items, GoodID{120000}) == PairList{{342, 250}});
    CHECK(*ShopLT::GetResult(items, GoodID{120000}) == ResultList{{41004, 1, 1}});
    CHECK(*ShopLT::GetCond(levelGifts, GoodID{125009}) == PairList{{20000, 10}});
    CHECK(ShopLT::GetLimitCount(levelGifts, GoodID{125009}) == std::pair{0, 1});
    // A good is looked up under its shop, so asking in a shop that does not sell it gives null.
    CHECK(ShopLT::GetCond(heroExp, GoodID{120006}) == nullptr);
    // The order counts too: 127005 stands before 127004, so the list is not sorted by id.
    CHECK(numbers(ShopLT::GetShopIDList(ShopID{2520})) == std::vector{127000, 127001, 127002, 127003, 127005, 127004});
    CHECK(ShopLT::GetShopIDList(ShopID{1}).empty());
    CHECK(ShopLT::GetDetailTab(ShopID{2567}, GoodID{136000}) == 1);
    CHECK(ShopLT::GetBuffID(ShopID{2550}) == 18);
    for (const ShopID shop : ShopLT::ShopManager())
        CHECK_FALSE(ShopLT::ShopList(shop).empty());
}

TEST_CASE("the item shop sells nothing twice")
{
    constexpr ShopID items{2500};
    // Contents already seen, by key and amount. The rate is left out, so two goods that differ in
    // nothing but the rate count as the same.
    std::set<std::vector<std::pair<int, double>>> sold;
    for (const GoodID good : ShopLT::GetShopIDList(items)) {
        std::vector<std::pair<int, double>> contents;
        for (const Result& one : *ShopLT::GetResult(items, good))
            contents.emplace_back(one.key, one.value);
        CAPTURE(static_cast<int>(good));
        CHECK(sold.insert(contents).second);
    }
}

TEST_CASE("the buff shop sorts its goods under the addition they give")
{
    // Stops the case on null, before the next line dereferences the result.
    REQUIRE(ShopLT::GetBuffShopItemList(471));
    const auto& tab = *ShopLT::GetBuffShopItemList(471);
    REQUIRE(tab.size() == 18);
    // Here too the order is not that of the ids: 122034 comes between 122020 and 122021.
    CHECK(tab[0]->Index == 122020);
    CHECK(tab[1]->Index == 122034);
    CHECK(tab[2]->Index == 122021);
    CHECK(ShopLT::GetBuffShopItemList(417) == nullptr);
    CHECK(ShopLT::GetBuffShopList().size() == 41);
}

TEST_CASE("gold stands in for whole lots only")
{
    // 10000 of 357 cost 15 gold, while 5000 give an empty result and not half the price.
    CHECK(ShopLT::GetGoldCount(357, 10000) == 15);
    CHECK_FALSE(ShopLT::GetGoldCount(357, 5000));
    CHECK_FALSE(ShopLT::GetGoldCount(90000, 1));
    CHECK(ShopLT::GetEXP(1) == 30);
    CHECK(ShopLT::GetEXP(32) == 1'000'000'000);
    CHECK(ShopLT::GetEXP(33) == 0);
    CHECK(ShopLT::GetGoldReward(13)->size() == 5);
    CHECK(ShopLT::GetGoldReward(0) == nullptr);
    CHECK(ShopLT::GetGoeGoldMaxLv() == 33);
}

TEST_CASE("a chest lists each reward once, gold last")
{
    const auto rewards = ChestsLT::GetBoxRewardList(137011);
    REQUIRE(rewards.size() == 18);
    CHECK(rewards[0].key == 55000);
    CHECK(rewards.back().value == "1-150");
    CHECK(ChestsLT::GetBoxRewardList(137012).size() > 1);

    struct Case {
        int castle;
        int points;
    };
    // Castles 4 and 5 lie on the two sides of a step, from 10 points to 12. 0 and 31 are one below
    // and one above the cases 1 and 30, and both give 50.
    for (const Case& one : {Case{0, 50}, {1, 10}, {4, 10}, {5, 12}, {29, 30}, {30, 30}, {31, 50}}) {
        CAPTURE(one.castle);
        CHECK(ChestsLT::GetIntegral(one.castle) == one.points);
    }
    CHECK(ChestsLT::GetChestsAllRankLen() == 10);
    CHECK_FALSE(ChestsLT::GetPVPLV(11));
    CHECK(GlobalLT::GetGrade(6) == 2);
    CHECK(GlobalLT::GetGrade(10) == 8);
    CHECK(GlobalLT::GetGrade(13) == 0);
    CHECK(GlobalLT::GetWaitConsumeGold(4) == 0.55);
    CHECK(GlobalLT::GetChestsWaitTime(4).count() == 43200);
    CHECK(GlobalLT::GetChestOpenGold(6) == 12);
    CHECK_FALSE(GlobalLT::GetChestOpenGold(4));
    CHECK(GlobalLT::GetChestLifeAndReduce().live == std::chrono::hours{168});
}

TEST_CASE("prices and growth follow their rows")
{
    // One check as data; what is printed on failure, since all of them share a single CHECK and
    // its line would not tell them apart.
    struct Case {
        const char* what;
        double is, expected;
    };
    const std::array debris{GlobalLT::Debris{1, 2}, GlobalLT::Debris{3, 1}};
    const std::array ranks{GlobalLT::Rank{2, 1}};
    // Resuming at 0.25 must cost 150, as much as at 0.3, so a step that is begun is paid in full.
    // value_or() gives an absent price as 0, which lets it stand in the list as a number. Approx
    // allows for rounding in the computed values.
    for (const Case& one :
         {Case{"a small loss", GlobalLT::GetOutputPunish(0.95, 100), 100},
          {"a great one", GlobalLT::GetOutputPunish(0.1, 100), 50},
          {"a step begun", double(GlobalLT::GetResumeNeedGold(0.25)), 150},
          {"whole steps", double(GlobalLT::GetResumeNeedGold(0.3)), 150},
          {"growth", GlobalLT::GetHeroGrow(1), 1.1},
          {"the other growth", GlobalLT::GetHeroGrowWithData5(5), 1.45},
          {"pieces", double(GlobalLT::GetNeedChip(1)), 20},
          {"coins for pieces", GlobalLT::GetDebrisToCoin(debris), 60},
          {"experience for pieces", GlobalLT::GetDebrisToExp(debris), 240},
          {"coins for a hero", GlobalLT::GetHeroToCoin(ranks), 6},
          {"experience for a hero", GlobalLT::GetHeroToExp(ranks), 24},
          {"one hero", double(GlobalLT::GetBuyheroOnceGold(1).value_or(0)), 800},
          {"for VIP", double(GlobalLT::GetBuyheroTensGold(2).value_or(0)), 0},
          {"to resume", double(GlobalLT::GetResumeTimeAndNum().number), 1},
          {"the altar", GlobalLT::GetBuildUnlockCond(Build_Cate::Build_Altar).value_or(Pair{}).value, 15}})
        CHECK_MESSAGE(one.is == doctest::Approx(one.expected), one.what);
    CHECK_FALSE(GlobalLT::GetBuildUnlockCond(Build_Cate::Build_Castle));
}

TEST_CASE("red packets are limited")
{
    CHECK(RedBagLT::getRedPacklimit().Limit == 5000);
    CHECK(RedBagLT::getRedPacklimit().VipLimit == 5);
    CHECK(luckyCoins().size() == 4);
}
