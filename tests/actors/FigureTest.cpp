/*
 * Holds the tables of the game against its art: whatever a table names must have a motion, a
 * picture or an effect. The ids are gathered from the tables themselves, so a new row is tested
 * without a change here. Two of the tests need the packed pictures and return early without them.
 * Only the one about battles sets up a clock and a screen, as it also plays an animation.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/config/battle/PVPLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/core/Actor3d.h"
#include "app/core/Shaders.h"
#include "app/views/march/MarchCompany.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Effect.h"
#include "engine/graphics/Atlas.h"
#include "engine/node/Screen.h"

#include <doctest/doctest.h>

#include <filesystem>
#include <map>
#include <set>

namespace {

// Ids from all the tables are joined first and turned into picture names afterwards. Both are
// sets, so an id in two tables or a picture shared by two ids is tested once.
std::set<std::string> everybody()
{
    std::set<int> ids;
    for (const HBattleHeroRow& hero : HBattleDataLT::shared().heroes())
        ids.insert(hero.HeroID);
    for (const HBattleMonsterRow& monster : HBattleDataLT::shared().monsters())
        ids.insert(monster.MonsterID);
    for (const HBattleSummonRow& summon : HBattleDataLT::shared().summons())
        ids.insert(summon.SummonID);
    for (const auto& [monster, row] : WorldMapLT::Monster())
        ids.insert(monster);
    for (const auto& [monster, row] : BuildLT::GetCityMonsterData())
        ids.insert(monster);
    // Troops are found by trying each number from 80000 to 84999. Type 0 means that there is no
    // such troop.
    for (int troop = 80000; troop < 85000; ++troop)
        if (TroopLT::GetTroopType(troop) != 0)
            ids.insert(troop);
    std::set<std::string> names;
    // The bare name without an ending, since the side and the action are put behind it.
    for (const int id : ids)
        names.insert(DescriptionLT::GetIcon(id, {.exttype = IconExt::noext}));
    return names;
}

}

TEST_CASE("every hero, troop and monster can do everything, on either side")
{
    if (!std::filesystem::exists(projectFile("build/art/index.txt"))) {
        MESSAGE("no packed pictures: run tools/art/pack");
        return;
    }
    const Atlas atlas{projectFile("build/art")};
    const std::set<std::string> names = everybody();
    // With empty tables the loops below would check nothing and pass.
    CHECK(names.size() > 100);
    for (const std::string& name : names)
        for (const char* const side : {"", "_red"})
            for (const char* const action : {"stand", "walk", "attack", "cast", "hit", "die"})
                CHECK_MESSAGE(atlas.motion(name + side, action), name << side << " can't " << action);
}

TEST_CASE("whoever buys other marching colours sees another company walk")
{
    // From the figures of a company, in their order, to the first look that had them.
    std::map<std::vector<std::string>, int> companies;
    for (const PlayerLT::MarchView& look : PlayerLT::getAllMarchViewList()) {
        const MarchCompany company{look.iconID, false, 1};
        std::vector<std::string> five;
        for (const auto& child : company.children())
            if (const auto* const figure = dynamic_cast<const Figure*>(child.get()))
                five.push_back(figure->figure());
        // emplace() leaves an entry that is already there alone and returns it. If two looks have
        // the same five figures, the second finds the first one's iconID here and the check fails.
        const auto known = companies.emplace(five, look.iconID).first;
        CHECK_MESSAGE(known->second == look.iconID, look.iconID << " looks like " << known->second);
    }
    CHECK(companies.size() > 30);
}

TEST_CASE("all that battles name has a picture, and the dead fall once")
{
    if (!std::filesystem::exists(projectFile("build/art/index.txt")))
        return;
    // A virtual clock moves only through advance(), so the ten seconds below take no real time.
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Atlas atlas{projectFile("build/art")};
    for (const char* const name :
         {"SecenBackGround",
          "SecenBackGroundCityWall",
          "SecenDamagedCityWall",
          "Model_Scene",
          "Model_Scene_senlin",
          "Model_Scene_xuedi",
          "Model_Scene_fenmu",
          "Model_box",
          "Model_Shadow",
          "GQ_fazhen_plane",
          "GQ_fanshe_cone",
          "GQ_zhuzi_plane",
          "GQ_jiantou",
          "REWARD_BOX",
          "REWARD_BOX_LIGHT",
          "Ranged_Arrow",
          "Ballista_Arrow",
          "BaseAnimal_Wizard_Ball",
          "BaseAnimal_Siege_Ball",
          "BaseAnimal_Trap",
          "BaseAnimal_Tower"})
        CHECK_MESSAGE(atlas.has(name), name);
    for (const char* const name :
         {"Infantry", "Dwarf_Infantry", "Ranged", "Wizard", "Cavalry", "Orc_Cavalry", "Ballista", "Siege", "Flight", "Orc_Flight"})
        CHECK_MESSAGE(atlas.motion("BaseAnimal_" + std::string{name}, "attack"), name);

    useScreen(std::make_unique<Screen>(Screen::designSize));
    usePictures(&atlas);
    int falls = 0;
    auto& soldier = screen().root().add<Stage>().add<Actor3d>("BaseAnimal_Infantry");
    soldier.playAnimation3D("death", false, [&] { ++falls; });
    scheduler().advance(std::chrono::seconds{5});
    // He is dead already. Asking again must not tell of another fall, however long one waits.
    soldier.playAnimation3D("death", false, [&] { ++falls; });
    scheduler().advance(std::chrono::seconds{5});
    CHECK(falls == 1);
    // The atlas is a local of this test, so the screen and the pointer to it have to go before it
    // does.
    useScreen(nullptr);
    usePictures(nullptr);
}

TEST_CASE("every skill has an effect of its own")
{
    std::set<std::string> effects;
    for (const HBattleSkillRow& skill : HBattleDataLT::shared().skills()) {
        const SkillArtRow* const art = PVPLT::getSkillConfig(skill.SkillID);
        // The row is used in the next line, so a skill without one must end the test here.
        REQUIRE(art);
        effects.insert({art->FirstName, art->BuffName, art->attackEdPu});
    }
    // A skill may leave some of its three names empty, and those ask for no effect.
    effects.erase("");
    const Size plain = Effect("nobody knows this one").size();  // the glow that stands for all that nobody has drawn
    // Size is the only mark of a missing effect, so each one that is drawn must differ in size
    // from the glow.
    for (const std::string& name : effects)
        CHECK_MESSAGE(Effect(name).size() != plain, name);
}
