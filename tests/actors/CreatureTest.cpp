/*
 * Tries out how creatures are made, hit and removed. The factory has to number them, a hit must
 * not swallow a shot that has begun, and the stage of a skill has to find its creatures by either
 * number and forget them once they are gone.
 */
#include "tests/actors/Scene.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/hero/HeroFigure.h"
#include "app/battleModule/hero/SkillEmptyLayer.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("the factory makes every kind, counts whom it makes and goes on with his record")
{
    const Scene scene;
    int last = 0;
    for (const std::string_view kind : CreatureFactory::kinds()) {
        const auto vo = CreatureVO::get("creature");
        vo->id = 80000;
        // A kind that is no Creature throws here and fails the test.
        auto& made = dynamic_cast<Creature&>(CreatureFactory::add(scene.root(), kind, vo));
        CHECK(made.getVO() == vo);
        CHECK(made.get_g_index() > last);
        // The number is read from the record handed in, which the creature shares and numbers.
        last = vo->g_index;
    }
    CHECK_THROWS_WITH(CreatureFactory::createCreature("dragon"), "CreatureFactory.createCreature() - Invalid behavior name \"dragon\"");
}

TEST_CASE("whoever is hit while he draws his bow still lets the arrow go")
{
    const Scene scene;
    auto& archer = scene.root().add<HeroFigure>("10000", HeroFigure::Kind::Hero, true);
    bool isReleased = false;
    archer.strike({300, 0}, 1s, HeroFigure::Attack::Shot, [&] { isReleased = true; });
    scene.wait(400ms);
    // The hit comes at 0.4 seconds. The arrow is still held at 0.8 and has left by 1.2.
    archer.flinch(0.2f);
    scene.wait(400ms);
    CHECK_FALSE(isReleased);
    scene.wait(400ms);
    CHECK(isReleased);
}

TEST_CASE("a skill on its own stage tells of its blow and its end, and leaves nothing behind")
{
    const Scene scene;
    auto& stage = scene.root().add<SkillEmptyLayer>();
    const auto vo = CreatureVO::get("hero");
    vo->uid = 7;
    vo->modelID = 10000;
    HeroFigure& hero = stage.addCreatureByVO(vo);
    REQUIRE(stage.getPlayerByIndex(7) == &hero);
    CHECK(stage.getActorByGIndex(vo->g_index) == &hero);

    // The skill hangs one node on its caster, and it must be gone at the end.
    const std::size_t bare = hero.children().size();
    std::string told;
    // One target is the caster himself, the other a number that nobody on this stage has.
    SkillActor& skill = stage.PlaySkillByID(
        stage, {.SkillName = "Storm", .g_index = vo->g_index, .targetVec = {vo->g_index, 999'999}}, [&] { told += "hurt "; }, [&] { told += "end"; });
    CHECK(hero.children().size() == bare + 1);
    const int number = dynamic_cast<Creature&>(skill).get_g_index();
    CHECK(stage.getActorByGIndex(number) == &skill);
    scene.wait(1s);
    CHECK(told == "hurt ");
    scene.wait(1s);
    CHECK(told == "hurt end");
    CHECK(hero.children().size() == bare);
    CHECK(stage.getActorByGIndex(number) == nullptr);
    // The skill's node stays with the stage after its end, though its number no longer leads to
    // it.
    CHECK(skill.parent() == &stage);

    stage.removePlayer(7);
    CHECK(stage.getPlayerByIndex(7) == nullptr);
    CHECK(stage.getActorByGIndex(vo->g_index) == nullptr);
    // Removing somebody who has already gone has to be allowed.
    stage.removePlayer(7);
}
