/*
 * Sends the same short battle through two kinds of creature, an actor with a component for its
 * states and a flat creature. fight() holds the course and all that both must do alike. Each test
 * brings a way to make a player, keeps the records and checks afterwards the hit points, in which
 * the kinds differ.
 */
#include "tests/actors/Scene.h"

#include "app/battleModule/creature/BaseCreature.h"
#include "app/battleModule/creature/BaseCreatureFMSComponent.h"

#include <doctest/doctest.h>

#include <map>

using namespace std::chrono_literals;
using enum CreatureEvent;
using enum CreatureState;

namespace {

std::shared_ptr<CreatureVO> soldier(int camp, int hp)
{
    auto vo = CreatureVO::get("creature");
    vo->camp = camp;
    vo->hp = hp;
    vo->speed = 100;
    return vo;
}

// Player 1 stands alone against 2 with 100 hit points and 3 with 40. The players belong to the
// scene and are gone when this returns, so callers look only at the records.
template <class Make>
void fight(Make make)
{
    const Scene scene;
    std::map<int, CreaturePlayer*> players;
    // Looks into the map when it is asked, so player 1 also finds those who are made after him.
    const auto find = [&](int index) { return players.contains(index) ? players[index] : nullptr; };
    for (int index = 1; index <= 3; ++index)
        players[index] = &make(scene.root(), soldier(index == 1 ? 0 : 1, index == 3 ? 40 : 100), find);
    int ends = 0;
    players[1]->creatureEnd = [&] { ++ends; };
    players[1]->playEvent({{.type = CREATURE_START},
                           {.type = CREATURE_WALK, .pos = {100, 0, 0}},
                           {.type = CREATURE_ATTACK, .index = 1, .targets = {3, 2}, .damage = -40},
                           {.type = CREATURE_END}});
    // The walk begins within playEvent(), before any time has passed.
    CHECK(players[1]->getState() == STATE_WALK);
    for (int i = 0; i < 30; ++i)
        scene.wait(100ms);
    CHECK(ends == 1);
    CHECK(players[1]->getState() == STATE_IDLE);
    CHECK_FALSE(players[3]->isLive());

    // The dead stay down, also at the end of their own list; without an end nobody is told.
    players[3]->creatureEnd = [&] { ++ends; };
    const CreatureState fallen = players[3]->getState();
    players[3]->playEvent({{.type = CREATURE_START}});
    players[3]->playEvent({{.type = CREATURE_END}});
    CHECK(players[3]->getState() == fallen);
    CHECK(ends == 2);
    players[1]->playEvent({{.type = CREATURE_START}});
    CHECK(ends == 2);
}

}

TEST_CASE("an actor plays its events, and each of its targets takes the whole blow")
{
    std::int64_t second = 0;
    std::vector<std::shared_ptr<CreatureVO>> all;
    fight([&](Node& root, std::shared_ptr<CreatureVO> vo, const CreaturePlayer::Finder& find) -> CreaturePlayer& {
        all.push_back(vo);
        auto& actor = root.add<Actor3d>("80000");
        return actor.add<BaseCreatureFMSComponent>(actor, std::move(vo), find);
    });
    // The records lie in the order of making, so all[1] is player 2: 100 - 40 = 60.
    second = all[1]->hp;
    CHECK(second == 60);
    CHECK(all[2]->hp == 0);
}

TEST_CASE("a flat creature plays the same events, and hits one")
{
    std::vector<std::shared_ptr<CreatureVO>> all;
    fight([&](Node& root, std::shared_ptr<CreatureVO> vo, const CreaturePlayer::Finder& find) -> CreaturePlayer& {
        all.push_back(vo);
        return root.add<BaseCreature>(std::move(vo), find);
    });
    // The blow names 3 before 2, and only the first of them takes it.
    CHECK(all[1]->hp == 100);
    CHECK(all[2]->hp == 0);
}
