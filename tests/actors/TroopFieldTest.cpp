#include "tests/actors/Scene.h"

#include "app/battleModule/troop/BattlePlayer.h"
#include "app/logic/battle/RoundBattle.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <random>

using namespace std::chrono_literals;
using RoundBattle::Troops;

namespace {

std::vector<Troops> drawArmy(std::mt19937& luck, std::vector<int> kinds)
{
    std::ranges::shuffle(kinds, luck);
    kinds.resize(1 + luck() % 5);
    std::vector<Troops> army;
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
        const bool isSiege = battle % 3 == 0;
        std::vector<Troops> own = drawArmy(luck, soldiers);
        std::vector<Troops> theirs = drawArmy(luck, isSiege ? behindWalls : soldiers);
        const RoundBattle::Field land{.behindWall = isSiege, .losesHeart = battle % 2 ? 1 : 0.7};
        const Scene scene;
        auto& field = scene.root().add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs, land).record));
        bool isOver = false;
        field.ended = [&] { isOver = true; };
        field.play();
        for (int second = 0; second < 2000 && !isOver; ++second)
            scene.wait(500ms);
        REQUIRE(isOver);
        for (const int camp : {0, 1})
            for (const BattlePlayer::Fate& fate : field.fates(camp)) {
                const auto& army = camp == 0 ? own : theirs;
                const auto told = std::ranges::find_if(army, [&](const Troops& row) { return row.troop == fate.troop; });
                CAPTURE(battle);
                CHECK(fate.left == told->count - told->lost);
            }
    }
}
