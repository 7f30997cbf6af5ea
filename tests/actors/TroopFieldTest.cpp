/*
 * Calculates random battles, plays their records on a BattlePlayer in virtual time, and checks the
 * display against the calculated losses, the borders of the view and the pace of events.
 * RoundBattle::fight yields the record, BattleDirector::playByData turns it into what the player
 * plays, and the ended callback stops the waiting. The callbacks are set before play is called.
 * Each case has its own generator with a fixed seed, so a battle number captured with a failure
 * leads to the same fight again.
 */
#include "tests/actors/Scene.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/battleModule/troop/BattlePlayer.h"
#include "app/logic/battle/RoundBattle.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <random>

using namespace std::chrono_literals;
using RoundBattle::Troops;

namespace {

// Shuffles before it cuts, so an army has one to five different kinds. The list must hold at least
// five, or resize would fill it up with kind 0. The generator comes by reference, since a copy
// would draw the same army twice.
std::vector<Troops> drawArmy(std::mt19937& luck, std::vector<int> kinds)
{
    std::ranges::shuffle(kinds, luck);
    kinds.resize(1 + luck() % 5);
    std::vector<Troops> army;
    // Braced fields are evaluated in their order, so the level takes its draw before the count:
    // levels run from 1 to 5, counts from 50 to 5049.
    for (const int kind : kinds)
        army.push_back({.troop = kind, .lv = 1 + int(luck() % 5), .count = 50 + std::int64_t(luck() % 5000)});
    return army;
}

}

TEST_CASE("a watched battle ends as its report tells")
{
    constexpr int battles = 60;
    const std::vector<int> soldiers{80000, 80001, 80002, 80004, 81000, 81002, 82000, 83000, 83001, 83002, 83004};
    std::vector<int> behindWalls = soldiers;
    behindWalls.insert(behindWalls.end(), {86001, 86002, 87002});
    std::mt19937 luck{5};
    for (int battle = 0; battle < battles; ++battle) {
        // Sieges come every third battle and the lower losesHeart every second, so six battles in
        // a row cover the four combinations.
        const bool isSiege = battle % 3 == 0;
        std::vector<Troops> own = drawArmy(luck, soldiers);
        std::vector<Troops> theirs = drawArmy(luck, isSiege ? behindWalls : soldiers);
        const RoundBattle::Field land{.behindWall = isSiege, .losesHeart = battle % 2 ? 1 : 0.7};
        const Scene scene;
        auto& field = scene.root().add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs, land).record));
        bool isOver = false;
        field.ended = [&] { isOver = true; };
        field.play();
        // A round is half a second, so a battle gets at most 1000 seconds before the check below
        // gives it up.
        for (int second = 0; second < 2000 && !isOver; ++second)
            scene.wait(500ms);
        REQUIRE(isOver);
        for (const int camp : {0, 1})
            for (const BattlePlayer::Fate& fate : field.fates(camp)) {
                const auto& army = camp == 0 ? own : theirs;
                // Looking up by kind is enough because drawArmy never puts a kind into one army
                // twice. The losses compared here are those noted in the rows that were handed to
                // fight.
                const auto told = std::ranges::find_if(army, [&](const Troops& row) { return row.troop == fate.troop; });
                CAPTURE(battle);
                CHECK(fate.left == told->count - told->lost);
            }
    }
}

// From the hindmost rank to the front, and from the feet to the plate, whatever becomes of the display meanwhile.
TEST_CASE("every army that fights is in view")
{
    constexpr int battles = 24;
    constexpr float bar = 112, lowest = 960, highest = 1400;
    const std::vector<int> soldiers{80000, 80001, 80002, 80003, 80004, 81000, 81002, 82000, 83000, 83001, 83002, 83004};
    std::vector<Troops> crowd;  // of a city: more kinds than lanes
    for (const int kind : {80000, 80001, 80002, 80003, 81008, 81009, 81010, 81011, 81012, 81013, 84000, 84001, 84003, 84004, 86000, 86001, 86002})
        crowd.push_back({.troop = kind, .lv = 1, .count = 700});
    std::mt19937 luck{9};
    for (int battle = 0; battle < battles; ++battle) {
        // Battles 5, 11, 17 and 23 send the crowd, with its 17 kinds, against an army of at most
        // five.
        std::vector<Troops> own = drawArmy(luck, soldiers), theirs = battle % 6 == 5 ? crowd : drawArmy(luck, soldiers);
        const Scene scene;
        auto& field = scene.root().add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs).record));
        bool isOver = false;
        field.ended = [&] { isOver = true; };
        field.play();
        for (int look = 0; look < 400 && !isOver; ++look) {
            // At looks 10, 30, 50 and so on the display changes its height, and the armies have
            // the 300ms of the next wait to find their new places.
            if (look % 20 == 10)
                engine::screen().resize({engine::Screen::designSize.width, luck() % 2 ? lowest : highest});
            scene.wait(300ms);
            // Once a side has nobody left the fight is decided, and where the rest go is no longer
            // checked.
            if (field.troopsLeft(0) == 0 || field.troopsLeft(1) == 0)
                break;
            const float width = field.width(), height = field.height();
            // The armies are numbered from 1, own ones first: with two of his and three of theirs,
            // "army_3" is the first of theirs.
            for (std::size_t i = 1; i <= own.size() + theirs.size(); ++i) {
                const auto& army = field.get<BaseLegion>("army_" + std::to_string(i));
                if (army.count() == 0)
                    continue;
                // The ranks stretch away from the enemy, to the left for own armies and to the
                // right for theirs, so front and rear together span the width that must be in
                // view.
                const float back = i <= own.size() ? -army.depth() : army.depth();
                const Vec2 front = army.parent()->convertToWorld(army.position()),
                           rear = army.parent()->convertToWorld(army.position() + Vec2{back, 0});
                CAPTURE(battle);
                CAPTURE(look);
                CAPTURE(i);
                CHECK(std::min(front.x, rear.x) >= 0);
                CHECK(std::max(front.x, rear.x) <= width);
                CHECK(front.y >= 0);
                CHECK(front.y <= height - bar);
            }
        }
    }
}

TEST_CASE("nobody waits long for the next blow, nor for the end")
{
    constexpr int battles = 24;
    constexpr std::chrono::milliseconds step{100}, longest{5000}, cheering{3000};
    const std::vector<int> soldiers{80000, 80001, 80002, 80003, 80004, 81000, 82000, 82003, 83001, 83002};
    std::mt19937 luck{3};
    for (int battle = 0; battle < battles; ++battle) {
        std::vector<Troops> own = drawArmy(luck, soldiers), theirs = drawArmy(luck, soldiers);
        const Scene scene;
        auto& field =
            scene.root().add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs, {.behindWall = battle % 2 == 0}).record));
        bool isOver = false;
        auto quiet = 0ms;
        // Quiet is the time since the last change. The loop adds a step after each wait, so a
        // change within a wait leaves 100ms, not 0.
        field.changed = [&] { quiet = 0ms; };
        field.ended = [&] { isOver = true; };
        field.play();
        auto most = 0ms;
        for (; !isOver && quiet < 60s; quiet += step) {
            // Noted before the wait, so the step in which the battle ends isn't counted here; the
            // pause between the last change and the end is left in quiet and has its own limit. A
            // battle that falls silent without ending leaves the loop at 60s and fails that check.
            most = std::max(most, quiet);
            scene.wait(step);
        }
        CAPTURE(battle);
        CHECK(most <= longest);
        CHECK(quiet <= cheering);
    }
}
