/*
 * Tests how a battle record becomes a script of timed actions for the screen. Most cases write a
 * small record by hand with Written, pass it to playByData() and compare the actions of each
 * creature in the round. The last one lets RoundBattle fight a real battle and compares the script
 * with the losses that the fight itself noted.
 */
#include "app/logic/battle/BattleDirector.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineMail.h"
#include "app/logic/battle/RoundBattle.h"

#include <doctest/doctest.h>

#include <map>

using namespace BattleDirector;
using tutorial::BattleRecordActionPB;
using tutorial::BattleRecordPB;

namespace {

constexpr int spearmen = 80000, riders = 80002, archers = 83000;

// A battle that is written down by hand.
struct Written {
    // Builds the two entries that the cases rely on: at index 0 the beginning with the armies, at
    // index 1 a battle entry with one empty round, which act() fills.
    Written(std::initializer_list<std::array<int, 3>> armies)  // kind, side, count
    {
        auto& begin = *record.add_battlerecordlist();
        begin.set_battlecate(Battle_Rule::BattleRule_BattleBegin);
        for (const auto& [troop, camp, count] : armies) {
            auto& army = *begin.add_armydatalist();
            army.set_troopid(troop);
            army.set_trooplv(1);
            army.set_armycate(camp);
            army.set_count(count);
            army.set_line(camp == 0 ? 0 : 200);
        }
        record.add_battlerecordlist()->add_rounddata();
    }
    // Appends to the single round, so the order of calls is the order of events. The entry is
    // returned for fields that just some actions need, such as buffs.
    BattleRecordActionPB& act(int troop, int camp, int action, int line, int value)
    {
        auto& act = *record.mutable_battlerecordlist(1)->mutable_rounddata(0)->add_recordlist();
        act.set_troopid(troop);
        act.set_trooplv(1);
        act.set_armycate(camp);
        act.set_actioncate(action);
        act.set_line(line);
        act.set_value(value);
        return act;
    }
    // The target stands on the line of the blow itself, so attacker and target meet at the same
    // place.
    void strike(int troop, int camp, int line, int target, int value)
    {
        auto& blow = act(troop, camp, ActionCate::A_Atk, line, value);
        blow.set_targetline(line);
        blow.set_targettroopid(target);
    }
    BattleRecordPB record;
};

// The length of a creature's part in the round, in the unit of Action::time.
double total(const Actions& actions)
{
    double sum = 0;
    for (const Action& action : actions)
        sum += action.time;
    return sum;
}

}

TEST_CASE("the larger side shows more figures, but at most twice as many")
{
    const Script script = playByData(Written{{spearmen, 0, 3000}, {riders, 0, 0}, {spearmen, 1, 1000}}.record);
    REQUIRE(script.creatures.size() == 2);  // nobody stands for an army of nobody
    // There are three times as many soldiers but just twice as many figures, 20 against 10.
    CHECK(script.creatures[0].showNum == 20);
    CHECK(script.creatures[1].showNum == 10);
    // The empty army takes no number either, so the enemy follows directly as 2.
    CHECK(script.creatures[1].index == 2);
    CHECK_FALSE(script.winArmy);
}

TEST_CASE("who stands beside fighters strikes as often as they do")
{
    Written battle{{spearmen, 0, 100}, {riders, 0, 100}, {archers, 1, 100}};
    battle.act(spearmen, 0, ActionCate::A_Move, 0, 40);
    battle.strike(spearmen, 0, 40, archers, 5);
    battle.strike(spearmen, 0, 40, archers, 5);
    battle.act(riders, 0, ActionCate::A_Move, 0, 40);
    battle.act(riders, 0, ActionCate::A_Move, 40, 20);
    for (int i = 0; i < 3; ++i)
        battle.strike(archers, 1, 40, spearmen, 5);
    const Round round = playByData(battle.record).rounds.at(0);
    // Writes actions as letters: w for a walk, a for a blow with targets, f for one without, e for
    // the rest, which here is the end.
    const auto types = [](const Actions& actions) {
        std::string all;
        for (const Action& action : actions)
            all += action.type == Action::Walk ? 'w' : action.type == Action::Attack ? (action.targets.empty() ? 'f' : 'a') : 'e';
        return all;
    };
    CHECK(types(round[0]) == "waafe");
    CHECK(types(round[1]) == "wfffwe");
    CHECK(types(round[2]) == "aaae");
}

TEST_CASE("a move of 40 lines takes its part of a round's seven seconds, and a single walk fills the round")
{
    Written battle{{spearmen, 0, 100}, {riders, 0, 100}, {archers, 1, 100}};
    battle.act(riders, 0, ActionCate::A_Move, 0, 10);
    battle.act(spearmen, 0, ActionCate::A_Move, 0, 30);
    battle.strike(spearmen, 0, 30, archers, 5);
    const Round round = playByData(battle.record).rounds.at(0);
    const double speed = *TroopLT::GetBattleSpeed(spearmen, 1);
    // The part of the round is lines divided by speed, taken of seven seconds and cut to
    // hundredths. At a speed of 40, 30 lines would take 0.75 * 700 = 525 hundredths, or 5.25
    // seconds.
    CHECK(round[0][0].time == doctest::Approx(std::floor(30 / speed * 700) / 100));
    // The riders have just a short walk, so it is stretched to the full length of what the
    // spearmen do.
    CHECK(round[1][0].time == doctest::Approx(total(round[0])));
    // Who does nothing has the closing action alone.
    CHECK(round[2].size() == 1);
}

TEST_CASE("an effect is shown on whom it concerns")
{
    Written battle{{spearmen, 0, 100}, {archers, 1, 100}};
    auto& blow = battle.act(spearmen, 0, ActionCate::A_Atk, 100, 7);
    blow.set_targettroopid(archers);
    for (const int buff : {Battle_Buff::P_Critcal, Battle_Buff::P_Block}) {
        // The same effect is entered for both the striker and the struck, to tell on whom each one
        // appears.
        blow.add_buff(buff);
        blow.add_targetbuff(buff);
    }
    battle.act(archers, 1, ActionCate::A_HitBack, 100, 3).add_buff(Battle_Buff::P_Counter);
    battle.act(81003, 1, ActionCate::A_Atk, 100, 3);  // nobody knows them
    const Round round = playByData(battle.record).rounds.at(0);
    const auto& shown = round[0][0].result;
    REQUIRE(shown.size() == 4);
    // Spearmen are 1 and archers 2. A critical blow appears on the opponent of the one who has it,
    // a block on the one who has it himself, which gives 2 and 1 for the spearmen's effects, 1 and
    // 2 for the archers'.
    CHECK(shown[0].target == 2);
    CHECK(shown[1].target == 1);
    CHECK(shown[2].target == 1);
    CHECK(shown[3].target == 2);
    CHECK(round[1][0].targets.empty());
    // A counter appears on the one who strikes back, even though the entry names no target.
    CHECK(round[1][0].result[0].target == 2);
}

TEST_CASE("a whole battle is shown to the last man, and all end each round together")
{
    std::vector<RoundBattle::Troops> own{{80000, 5, 1200}, {80001, 5, 900}, {80002, 5, 700}},
        theirs{{83000, 4, 900}, {83001, 4, 800}, {83002, 4, 600}};
    // The fight also writes the losses into own and theirs, which are compared with the script at
    // the end.
    const Script script = playByData(RoundBattle::fight(own, theirs).record);
    std::map<int, std::int64_t> lost;
    for (const Round& round : script.rounds) {
        double longest = 0;
        for (const Actions& actions : round) {
            REQUIRE(actions.back().type == Action::End);
            longest = std::max(longest, total(actions));
            for (const Action& action : actions)
                for (const auto& [target, loss] : action.targets)
                    lost[target] += loss;
        }
        // Needs a second pass, since the longest part is known only after all creatures have been
        // seen. Those with nothing but the end are left out.
        for (const Actions& actions : round)
            if (actions.size() > 1)
                CHECK(total(actions) == doctest::Approx(longest));
    }
    // Creatures are numbered from 1, first the own armies and then the others, so 1 to 3 are own
    // and 4 to 6 theirs.
    int index = 0;
    for (const auto* const side : {&own, &theirs})
        for (const auto& army : *side)
            CHECK(lost[++index] == army.lost);
    CHECK(script.winArmy);
}
