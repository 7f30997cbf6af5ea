/*
 * Lets small armies fight through RoundBattle::fight and checks who wins, who falls and what the
 * record tells. A fight writes its losses into the rows it is given, so a test that reads losses
 * keeps its armies in named vectors, while the others go through wins. The later cases hold the
 * balance of the troop tables: prices, traps and engines. They can fail after a change of numbers
 * even if the code stayed the same.
 */
#include "app/logic/battle/RoundBattle.h"

#include "app/constant/WholeDefineMail.h"

#include <doctest/doctest.h>

#include <algorithm>

using RoundBattle::Troops;

namespace {

constexpr int spearmen = 80000;
constexpr int archers = 80001;
constexpr int riders = 80002;

// Takes both armies by value, because fight writes losses into its arguments and could not do so
// in lists written at the call.
bool wins(std::vector<Troops> attackers, std::vector<Troops> defenders)
{
    return RoundBattle::fight(attackers, defenders).attackersWin;
}

// All ways to spend one price on these kinds, in quarters. The arms of a rank cost the same.
std::vector<std::vector<Troops>> armies(const std::vector<int>& kinds)
{
    constexpr int parts = 4;
    // Four parts of 1500 make 6000 soldiers for each army. Four kinds can share four quarters in
    // 35 ways, five kinds in 70.
    constexpr std::int64_t part = 1500;
    // One empty army to begin with; without it there would be nothing to extend and the result
    // would stay empty.
    std::vector<std::vector<Troops>> all{{}};
    for (const int kind : kinds) {
        std::vector<std::vector<Troops>> longer;
        for (const auto& army : all) {
            std::int64_t left = parts;
            // Counts are multiples of part, so the division gives back exactly the quarters
            // already spent.
            for (const Troops& row : army)
                left -= row.count / part;
            // The last kind starts at what is left and so gets one row with the whole rest. After
            // rows of 1500, 0 and 3000 one quarter remains, and the last row gets 1500. Kinds
            // without soldiers stay in the army with a count of 0.
            for (std::int64_t count = kind == kinds.back() ? left : 0; count <= left; ++count) {
                longer.push_back(army);
                longer.back().push_back({.troop = kind, .lv = 1, .count = count * part});
            }
        }
        all = std::move(longer);
    }
    return all;
}

} // namespace

TEST_CASE("numbers win, and win more cheaply the more they are")
{
    std::vector<Troops> many{{spearmen, 1, 100}};
    std::vector<Troops> more{{spearmen, 1, 400}};
    std::vector<Troops> few{{spearmen, 1, 50}};
    CHECK(RoundBattle::fight(many, few).attackersWin);
    CHECK(RoundBattle::fight(more, few).attackersWin);
    // Few has fought twice and lost all its 50 both times, so lost tells of the latest fight and
    // is no sum.
    CHECK(few[0].lost == 50);
    CHECK(many[0].lost > more[0].lost);
    CHECK(many[0].lost < 30);
    CHECK_FALSE(wins({{spearmen, 1, 50}}, {{spearmen, 1, 100}}));
    CHECK(wins({{spearmen, 5, 60}}, {{spearmen, 1, 60}}));
    // An attacker without troops does not win, even against a single soldier.
    CHECK_FALSE(wins({}, {{spearmen, 1, 1}}));
}

TEST_CASE("it matters who meets whom")
{
    // The three checks close a circle: each of these arms beats one of the others at equal number
    // and level, and is beaten by the third.
    CHECK(wins({{riders, 1, 100}}, {{spearmen, 1, 100}}));
    CHECK(wins({{spearmen, 1, 100}}, {{archers, 1, 100}}));
    CHECK(wins({{archers, 1, 100}}, {{riders, 1, 100}}));
}

TEST_CASE("no army beats all others of its price and rank")
{
    for (const std::vector<int>& kinds :
         {std::vector{80000, 80001, 80002, 80003}, {81000, 81001, 81002, 81003}, {82000, 82001, 82002, 82003}, {83000, 83001, 83002, 83003, 83016}}) {
        const auto all = armies(kinds);
        std::vector<double> won(all.size());
        for (std::size_t one = 0; one < all.size(); ++one)
            for (std::size_t other = 0; other < all.size(); ++other)
                for (const bool behindWall : {false, true})
                    if (one != other) {
                        // Fresh copies for each fight, so that the losses of one do not reach the
                        // next.
                        auto attackers = all[one], defenders = all[other];
                        // A fight that the attackers do not win counts for the defender, a draw
                        // included.
                        ++won[RoundBattle::fight(attackers, defenders, {.behindWall = behindWall, .losesHeart = 0.5}).attackersWin ? one : other];
                    }
        // An army meets each other one four times: as attacker and as defender, with and without a
        // wall. Of 35 armies each has 136 fights, and the best must stay below 102 wins.
        const double fights = 4.0 * double(all.size() - 1);
        const auto best = std::ranges::max_element(won);
        MESSAGE(kinds.front(), ": the best army wins ", *best / fights);
        CHECK(*best / fights < 0.75);
    }
}

TEST_CASE("the record adds up to the losses")
{
    std::vector<Troops> attackers{{spearmen, 1, 300}, {archers, 2, 200}};
    std::vector<Troops> defenders{{spearmen, 3, 150}, {riders, 1, 120}, {86000, 1, 20}};
    const auto outcome = RoundBattle::fight(attackers, defenders);
    const auto& steps = outcome.record.battlerecordlist();
    // More than the begin and the end, so at least one step of fighting lies between them.
    REQUIRE(steps.size() > 2);
    CHECK(steps[0].battlecate() == Battle_Rule::BattleRule_BattleBegin);
    // Two rows of attackers and three of defenders.
    CHECK(steps[0].armydatalist_size() == 5);
    CHECK(steps[steps.size() - 1].battlecate() == Battle_Rule::BattleRule_BattleEnd);
    std::int64_t told = 0;
    for (const auto& step : steps)
        for (const auto& phase : step.rounddata())
            for (const auto& action : phase.recordlist()) {
                CHECK(action.line() >= 0);
                CHECK(action.line() <= 200);
                // The value of a move is no loss and would spoil the sum. What the other actions
                // tell must match the losses of both sides together.
                if (action.actioncate() != ActionCate::A_Move)
                    told += action.value();
            }
    std::int64_t lost = 0;
    for (const auto* army : {&attackers, &defenders})
        for (const Troops& troops : *army)
            lost += troops.lost;
    CHECK(told == lost);
}

TEST_CASE("soldiers of a higher level strike critically more often")
{
    // Attack and life grow alike, so among equals only this makes a difference.
    const auto firstLoss = [](int lv) {
        std::vector<Troops> attackers{{spearmen, lv, 100'000}}, defenders = attackers;
        const auto record = RoundBattle::fight(attackers, defenders).record;
        for (const auto& step : record.battlerecordlist())
            for (const auto& phase : step.rounddata())
                for (const auto& act : phase.recordlist())
                    if (act.actioncate() == ActionCate::A_Atk)
                        return static_cast<double>(act.value());
        return 0.0;
    };
    // A quarter more at level 10 than at level 1, give or take 3 percent: 1000 at level 1 asks for
    // about 1250, within some 38.
    CHECK(firstLoss(10) == doctest::Approx(1.25 * firstLoss(1)).epsilon(0.03));
}

TEST_CASE("armies that are alike fight to a draw, however they stand")
{
    std::vector<Troops> attackers{{riders, 1, 500}, {archers, 1, 500}};
    std::vector<Troops> defenders = attackers;
    // A draw is no victory for the attackers. The equal losses row by row show that striking as
    // attacker brings no advantage.
    CHECK_FALSE(RoundBattle::fight(attackers, defenders).attackersWin);
    for (std::size_t i = 0; i < attackers.size(); ++i)
        CHECK(attackers[i].lost == defenders[i].lost);
}

TEST_CASE("whoever may lose heart gives up with half of his power, everybody else fights to the last man")
{
    std::vector<Troops> attackers{{spearmen, 1, 1000}};
    std::vector<Troops> defenders{{spearmen, 1, 500}};
    CHECK(RoundBattle::fight(attackers, defenders, {.losesHeart = 0.5}).attackersWin);
    // Half of 500 is 250, so the defenders give up somewhere from there on, but before the last
    // man.
    CHECK(defenders[0].lost >= 250);
    CHECK(defenders[0].lost < 500);
    // The same rows fight again without losesHeart, and now all 500 fall.
    CHECK(RoundBattle::fight(attackers, defenders).attackersWin);
    CHECK(defenders[0].lost == 500);
}

TEST_CASE("what research and leaders add decides between equals")
{
    // Equals end in a draw, which wins reports as false, so a victory here comes from the added
    // tenth alone.
    for (const RoundBattle::Strength more : {RoundBattle::Strength{.attack = 0.1}, {.health = 0.1}, {.defence = 0.1}})
        CHECK(wins({{spearmen, 1, 1000, 0, more}}, {{spearmen, 1, 1000}}));
}

TEST_CASE("a city with traps on its wall withstands more")
{
    // A city of castle 10: 8,900 soldiers, and 9,500 places for traps.
    constexpr double defenders = 8900;
    constexpr double places = 9500;
    // Fights one siege and returns A or D for the winner. Both numbers are spread evenly over four
    // kinds and cut to whole ones: 1.3 attackers for each defender make 2892 of a kind, and 0.15
    // of the places make 356 traps of a kind.
    const auto siege = [&](double attackersForEach, double shareOfPlaces) {
        std::vector<Troops> outside;
        std::vector<Troops> inside;
        for (int i = 0; i < 4; ++i) {
            outside.push_back({81000 + i, 1, static_cast<std::int64_t>(defenders * attackersForEach / 4)});
            inside.push_back({81000 + i, 1, static_cast<std::int64_t>(defenders / 4)});
            inside.push_back({86500 + i, 1, static_cast<std::int64_t>(places * shareOfPlaces / 4)});
        }
        const auto outcome = RoundBattle::fight(outside, inside, {.behindWall = true, .losesHeart = 0.5});
        // The first and the last entry of the record are the begin and the end, not rounds.
        const int rounds = outcome.record.battlerecordlist_size() - 2;
        CHECK(rounds >= 2);
        CHECK(rounds <= 6);
        return outcome.attackersWin ? 'A' : 'D';
    };
    struct Row {
        double traps;
        std::string ends;  // for 0.7, 1, 1.3, 1.6 and 2 attackers to each defender
    };
    // Without traps 1.3 attackers to each defender are enough, with 0.15 of the places filled it
    // takes 1.6, with half of them 2. A full wall holds even against 2.
    for (const Row& row : {Row{0, "DDAAA"}, {0.15, "DDDAA"}, {0.5, "DDDDA"}, {1, "DDDDD"}}) {
        std::string ends;
        for (const double attackers : {0.7, 1.0, 1.3, 1.6, 2.0})
            ends += siege(attackers, row.traps);
        CAPTURE(row.traps);
        CHECK(ends == row.ends);
    }
    // Engines are made for it.
    std::vector<Troops> engines{{81000, 1, 1483}, {81001, 1, 1483}, {81002, 1, 1483}, {81003, 1, 13350}};
    std::vector<Troops> city;
    for (int i = 0; i < 4; ++i) {
        city.push_back({81000 + i, 1, 2225});
        city.push_back({86500 + i, 1, 2375});
    }
    // About 17,800 attackers against 8,900 soldiers and 9,500 traps, the same two to one that
    // fails above when the kinds are even. Here three quarters of them are 81003, and they win.
    CHECK(RoundBattle::fight(engines, city, {.behindWall = true, .losesHeart = 0.5}).attackersWin);
}
