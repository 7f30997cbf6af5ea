/*
 * Turns games of chance into exchanges with a fixed price and an average prize: a weight divided
 * by the sum of its weights gives the share of each prize that one try is worth. The lambdas
 * capture nothing, as `Exchanges` keeps them as plain function pointers, and they read tables,
 * calendar and rankings only when `list` is called with the vector that they append to. Prayers
 * are tied together by a time good: each takes `PrayerHour`, and one free entry gives the hours of
 * a day. The tavern's entries share `rounds`, which averages the draws of one recruit type.
 */
#include "Exchanges.h"

#include "app/config/city/BuildLT.h"
#include "app/config/hero/ExploreHeroRewardLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/event/EventRules.h"
#include "host/core/Chance.h"
#include "host/event/Calendar.h"
#include "host/event/LuckyDraw.h"
#include "host/rank/Rankings.h"
#include "host/shop/Roulette.h"
#include "host/shop/Wheels.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

using namespace objectCateID;

// Luck counts by its weights.
namespace {

// The odds depend on how many turns came before, so one spin stands for the mean of the first
// hundred. Each turn is brought to a sum of 1 by itself before it counts for a hundredth: a cell
// of weight 5 in a turn whose weights sum to 50 adds 5 / 50 / 100 = 0.001 of its prize.
const Exchanges onRoulette{[](std::vector<Exchange>& all) {
    constexpr int turns = 100;  // enough for all rows of odds
    for (const bool isForGold : {false, true}) {
        Exchange spin{.what = isForGold ? "roulette for gold" : "roulette for coins"};
        spin.takes = isForGold ? Basket{{GOLD, roulette::goldASpin}} : Basket{{CHIP_COIN, roulette::coinsASpin}};
        for (int turn = 0; turn < turns; ++turn) {
            const PairList& odds = roulette::odds(turn, isForGold);
            double sum = 0;
            for (const Pair& cell : odds)
                sum += cell.value;
            for (const Pair& cell : odds)
                add(spin.gives, roulette::prizeOf(cell.key), cell.value / sum / turns);
        }
        all.push_back(std::move(spin));
    }
}};

const Exchanges onWheels{[](std::vector<Exchange>& all) {
    for (const wheels::WheelRow& row : wheels::all().rows()) {
        // Whoever pays `AllCost` gets every prize for certain, so the weights play no part here;
        // `+=` keeps two prizes of the same kind from replacing each other.
        Exchange whole{.what = fmt::format("wheel {}, all ten prizes", row.WheelID), .takes = {{GOLD, wheels::drawCost + row.AllCost}}};
        for (const Result& prize : row.Reward)
            whole.gives[prize.key] += prize.value;
        all.push_back(std::move(whole));
        // A single turn costs `Cost` instead and gives one prize, so here the same rows count by
        // weight.
        Exchange first{.what = fmt::format("wheel {}, turned once", row.WheelID), .takes = {{GOLD, wheels::drawCost + row.Cost}}};
        addOneOf(first.gives, row.Reward);
        all.push_back(std::move(first));
    }
}};

// One wheel of a hundred is good, and whoever waits for it may turn it for eight hours: so each must be sound by itself. In the long
// run the pot pays what the spins have brought in.
const Exchanges onGreatWheel{[](std::vector<Exchange>& all) {
    constexpr int wheels = 100;
    Basket average;
    chance::repeat(1);
    for (int i = 0; i < wheels; ++i) {
        const std::vector<int> wheel = luckyDraw::newWheel();
        // Runs parallel to `wheel`: `odds[place]` is the weight of the prize whose key stands at
        // `wheel[place]`.
        const std::vector<double> odds = luckyDraw::odds(wheel);
        double sum = 0;
        for (const double weight : odds)
            sum += weight;
        // One spin in `doubledSpin` counts twice, which raises pot and prizes alike: with 10 it
        // would be 1 + 1 / 10 = 1.1 times the plain average.
        const double more = 1 + 1.0 / EventRules::doubledSpin;
        Basket prizes{{GOLD, more * luckyDraw::potPerSpin}};
        for (std::size_t place = 0; place < wheel.size(); ++place) {
            const Pair& prize = luckyDraw::prizes().find(wheel[place])->Reward;
            prizes[prize.key] += more * prize.value * odds[place] / sum;
        }
        // Kept beside the single wheels, because the first place below is reached over many spins
        // and not on one chosen wheel.
        for (const auto& [prize, count] : prizes)
            average[prize] += count / wheels;
        all.push_back({.what = fmt::format("great wheel {}", i), .takes = {{GOLD, luckyDraw::spinGold}}, .gives = prizes});
        all.push_back({.what = fmt::format("great wheel {} for a coin", i), .takes = {{HAPPY_COIN, luckyDraw::spinCoins}}, .gives = prizes});
    }
    // Whoever turns it more often than the most eager of the lords is first, once in each season.
    constexpr double mostEager = 2.2;
    const auto lords = std::ranges::find(LordsTakePart::all(), RankingListType::RL_LuckyDraw_Count, [](const auto* each) { return each->kind; });
    // Rounded up to whole spins: a score of 33 asks for 2.2 * 33 = 72.6, so 73. The ranking must
    // have an entry in `LordsTakePart`, as the result of the search is used without a check.
    const double spins = std::ceil(mostEager * (*lords)->score);
    const HostTime season = calendar::next(Season::LuckyDraw, {})->begin;
    // From one begin to the next, so the pause between seasons counts too. Seasons 28 days apart
    // would make `perDay` 1 / 28.
    const std::chrono::duration<double> between = calendar::next(Season::LuckyDraw, season)->begin - season;
    Exchange first{
        .what = "the first place at the great wheel", .takes = {{GOLD, spins * luckyDraw::spinGold}}, .perDay = std::chrono::days{1} / between};
    for (const auto& [prize, count] : average)
        first.gives[prize] += count * spins;
    add(first.gives, rankings::bracketFor(RankingListType::RL_LuckyDraw_Count, 1)->reward);
    all.push_back(std::move(first));
}};

// One's own share of the gift is among the three of the day.
const Exchanges inTemple{[](std::vector<Exchange>& all) {
    constexpr int sharesADay = 3;
    for (const PrayRow& row : prayers().rows()) {
        Exchange prayer{.what = fmt::format("prayer {}", row.ActivityID), .gives = {{HERO_EXP, row.Exp}}, .perDay = sharesADay};
        add(prayer.takes, row.Cond);
        // Counted in fractions of an hour, so that nothing is cut off: 5400 seconds are 1.5 hours.
        prayer.takes[time_goods::PrayerHour] = std::chrono::duration<double, std::ratio<3600>>{row.Time}.count();
        addOneOf(prayer.gives, row.Gift);
        all.push_back(std::move(prayer));
    }
    // Costs nothing and comes once a day, so all prayers together have to share these 24 hours,
    // whatever `perDay` each of them allows.
    all.push_back({.what = "a day in the temple", .gives = {{time_goods::PrayerHour, 24}}, .perDay = 1});
}};

// What `count` draws of one recruit type bring on average. Rows of other types must be left out
// first, because `addOneOf` weighs a prize against the whole list that it gets.
Basket rounds(int type, double count)
{
    ResultList draws;
    for (const HeroTarvenDrawRow& row : HeroLT::TarvenDraws())
        if (row.Type == type)
            draws.push_back({row.Object, static_cast<double>(row.Count), static_cast<double>(row.Weight)});
    Basket found;
    addOneOf(found, draws, count);
    return found;
}

const Exchanges inTavern{[](std::vector<Exchange>& all) {
    const HeroTarvenHeroConfigRow& forGold = HeroLT::TarvenConfig(RecruitType::Recruit_Gold);
    for (const bool isThree : {false, true}) {
        const double count = isThree ? forGold.ContinuousRewardTimes : forGold.OnceRewardTimes;
        Exchange round{.what = isThree ? "three rounds in the tavern for gold" : "a round in the tavern for gold",
                       .gives = rounds(RecruitType::Recruit_Gold, count)};
        addAll(round.takes, isThree ? forGold.ContinuousCond : forGold.OnceCond);
        // The extra reward comes after a number of draws, so a round earns its part of it: 3 draws
        // where 10 are needed add 0.3 of the reward. The number must be set in the table for gold.
        add(round.gives, forGold.ExtraReward, count / forGold.ExtraRewardNeedTimes.value());
        all.push_back(std::move(round));
    }
    const HeroTarvenHeroConfigRow& forGoods = HeroLT::TarvenConfig(RecruitType::Recruit_Resource);
    all.push_back(
        {.what = "a free round in the tavern", .gives = rounds(RecruitType::Recruit_Resource, 1), .perDay = double(forGoods.Free), .usual = 3});
    // Each price becomes an exchange of its own, since one of them is paid and not all. The day's
    // limit is split by the rate of the price: a limit of 10 at a rate of 0.3 leaves 3 a day. A
    // missing limit counts as 0, which is the value of `once`.
    for (const bool isThree : {false, true})
        for (const Result& price : isThree ? forGoods.ContinuousCond : forGoods.OnceCond)
            all.push_back({.what = fmt::format("tavern for {} of {}", price.value, price.key),
                           .takes = {{price.key, price.value}},
                           .gives = rounds(RecruitType::Recruit_Resource, isThree ? 3 : 1),
                           .perDay = double((isThree ? forGoods.continuousLimitNum : forGoods.onceLimitNum).value_or(0)) * price.rate});
    constexpr int level = 20;
    // How often one hero can go out in a day: at 7200 seconds for each adventure it is 12. The
    // number of heroes who may be away at once multiplies it below.
    const double perHero = 86400.0 / BuildLT::GetPubExploreHeroTime(Build_Cate::Build_Pub, level);
    Exchange adventure{.what = "a hero's adventure", .perDay = perHero * BuildLT::GetPubExploreHeroNum(Build_Cate::Build_Pub, level), .usual = 4};
    addOneOf(adventure.gives, ExploreHeroRewardLT::chances());
    all.push_back(std::move(adventure));
}};

}
