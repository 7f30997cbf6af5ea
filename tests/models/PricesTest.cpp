/*
 * Checks the sums behind costs: gold for missing goods and for time, the parting of conditions,
 * and times shortened by a bonus. Most cases are tables whose numbers sit on either side of a
 * rounding step.
 */
#include "app/logic/general/Additions.h"
#include "app/logic/general/GeneralLogic.h"

#include <doctest/doctest.h>

namespace {

struct Purse : GoodsView {
    PairList goods;
    explicit Purse(PairList owned) : goods(std::move(owned)) {}
    double ownedCount(ObjectId object) const override { return goods.value(object.ObjectID); }
};

constexpr int food = 357;
constexpr int withoutPrice = 70000;

} // namespace

TEST_CASE("what is missing is priced by begun steps")
{
    struct Case {
        PairList owned;
        PairList cond;
        bool met;
        std::int64_t gold;
    };
    // One missing food costs a whole step of 15, and 15000 missing make two begun steps, 30. Goods
    // without a price leave the condition unmet but add nothing to the gold, though they still get
    // their entry in amounts.
    const Case cases[]{
        {{{food, 10000}}, {{food, 10000}}, true, 0},
        {{{food, 9999.2}}, {{food, 10000}}, true, 0},  // the host keeps fractions, the player sees whole numbers
        {{{food, 10000}}, {{food, 25000}}, false, 30},
        {{}, {{food, 1}}, false, 15},
        {{}, {{food, 1}, {withoutPrice, 3}}, false, 15},
    };
    for (const Case& one : cases) {
        const auto check = GeneralLogic::CheckCond(Purse{one.owned}, one.cond);
        CHECK(check.met == one.met);
        CHECK(check.gold == one.gold);
        CHECK(check.amounts.size() == one.cond.size());
    }
}

TEST_CASE("the price of a time mixes speed-up items")
{
    const GeneralLogic::TimePrices prices{{60, 5}, {3600, 130}};
    // 61 seconds need two small items, 10. For 3599 sixty small ones would cost 300, so one large
    // one at 130 is taken. 7500 is two large and five small, 260 + 25.
    const std::pair<std::int64_t, std::int64_t> cases[]{{-5, 0}, {0, 0}, {1, 5}, {60, 5}, {61, 10}, {300, 25}, {3599, 130}, {3600, 130}, {7500, 285}};
    for (const auto& [seconds, gold] : cases)
        CHECK(GeneralLogic::GetGoldFromTimeInterval(seconds, prices) == gold);

    std::int64_t before = 0;
    for (const std::int64_t seconds : {60, 600, 3600, 36000, 360000}) {
        const auto gold = GeneralLogic::GetMinGlod(seconds);
        REQUIRE(gold);
        CHECK(*gold > before);
        before = *gold;
    }
}

TEST_CASE("conditions part into payments and prerequisites")
{
    const IdRange buildings{20000, 21999};
    // 20005 lies within the buildings and becomes a prerequisite; 22000 is just past the end and
    // is paid like goods.
    const auto parted = GeneralLogic::SeparateCond({{food, 100}, {20005, 3}, {22000, 1}}, {&buildings, 1});
    CHECK(parted.items == PairList{{food, 100}, {22000, 1}});
    CHECK(parted.prerequisites == PairList{{20005, 3}});
}

TEST_CASE("a bonus shortens a time to the next whole second")
{
    CHECK(shortenedTime(100, 0) == 100);
    CHECK(shortenedTime(100, 0.25) == 80);
    // The time is divided by one plus the bonus and rounded up: 100 / 1.3 is 76.9, which gives 77.
    CHECK(shortenedTime(100, 0.3) == 77);
}
