#include "app/logic/battle/RoundBattle.h"

#include "app/constant/WholeDefineMail.h"

#include <doctest/doctest.h>

using RoundBattle::Troops;

namespace {

constexpr int spearmen = 80000;
constexpr int archers = 80001;
constexpr int riders = 80002;

bool wins(std::vector<Troops> attackers, std::vector<Troops> defenders)
{
    return RoundBattle::fight(attackers, defenders).attackersWin;
}

} // namespace

TEST_CASE("numbers win, and win more cheaply the more they are")
{
    std::vector<Troops> many{{spearmen, 1, 100}};
    std::vector<Troops> more{{spearmen, 1, 400}};
    std::vector<Troops> few{{spearmen, 1, 50}};
    CHECK(RoundBattle::fight(many, few).attackersWin);
    CHECK(RoundBattle::fight(more, few).attackersWin);
    CHECK(few[0].lost == 50);
    CHECK(many[0].lost > more[0].lost);
    CHECK(many[0].lost < 30);
    CHECK_FALSE(wins({{spearmen, 1, 50}}, {{spearmen, 1, 100}}));
    CHECK(wins({{spearmen, 5, 60}}, {{spearmen, 1, 60}}));
    CHECK_FALSE(wins({}, {{spearmen, 1, 1}}));
}

TEST_CASE("it matters who meets whom")
{
    CHECK(wins({{riders, 1, 100}}, {{spearmen, 1, 100}}));
    CHECK(wins({{spearmen, 1, 100}}, {{archers, 1, 100}}));
}

TEST_CASE("the record adds up to the losses")
{
    std::vector<Troops> attackers{{spearmen, 1, 300}, {archers, 2, 200}};
    std::vector<Troops> defenders{{spearmen, 3, 150}, {riders, 1, 120}, {86000, 1, 20}};
    const auto outcome = RoundBattle::fight(attackers, defenders);
    const auto& steps = outcome.record.battlerecordlist();
    REQUIRE(steps.size() > 2);
    CHECK(steps[0].battlecate() == Battle_Rule::BattleRule_BattleBegin);
    CHECK(steps[0].armydatalist_size() == 5);
    CHECK(steps[steps.size() - 1].battlecate() == Battle_Rule::BattleRule_BattleEnd);
    std::int64_t told = 0;
    for (const auto& step : steps)
        for (const auto& phase : step.rounddata())
            for (const auto& action : phase.recordlist()) {
                CHECK(action.line() >= 0);
                CHECK(action.line() <= 200);
                if (action.actioncate() != ActionCate::A_Move)
                    told += action.value();
            }
    std::int64_t lost = 0;
    for (const auto* army : {&attackers, &defenders})
        for (const Troops& troops : *army)
            lost += troops.lost;
    CHECK(told == lost);
}
