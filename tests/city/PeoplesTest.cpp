/*
 * Rebuilds the castle twice, for orcs and then for elves, and after each change rebuilds the
 * barracks, all through the ring menu and the page behind it. The whole is one long case, since
 * each step starts from the city that the one before left. After each rebuild the city's own data
 * is asked which kinds of building now stand.
 */
#include "tests/game/TestScreen.h"

#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/views/city/BuildingFacts.h"

using namespace std::chrono_literals;

TEST_CASE("a castle becomes that of another people and of a third, and its barracks follow")
{
    constexpr int orcCastleCards = 102030;
    constexpr int orcBarracksCards = 102032;
    constexpr int elvenCastleCards = 102034;
    TestScreen game;
    // 20 castle cards are just what the page asks for, shown below as "20 / 20", so nothing has to
    // be bought with gold.
    game.give(orcCastleCards, 20);
    game.give(orcBarracksCards, 10);
    game.give(elvenCastleCards, 20);
    // The reference is kept through all the rebuilding, so each later check reads the present
    // state of the same city.
    const CityItem& city = *cityMgr().GetCurrentCityItem();

    game.tap("btn_ground_31");
    game.wait(1s);
    game.tap("ring/btn_rebuild");
    game.wait(1s);
    CHECK(game.text("build_race_choose/lab_name") == "Orcs");
    CHECK(game.text("lab_owned") == "Orc Castle Card: 20 / 20");
    CHECK(game.text("lab_price") == "200 gold each");
    game.tap("btn_choose");
    game.wait(1s);
    game.tap("btn_build");
    game.wait(1s);
    // This way takes time, hence the wait of 301 seconds. The later rebuilds go through
    // btn_install and are done within a second.
    game.tap("btn_upgrade");
    game.wait(301s);
    CHECK(BuildingLogic::GetRace(city) == Race::Orca);
    CHECK(city.IsBuildingExist(Build_Cate::Build_Castle_Orc));
    // The old kind must be gone, otherwise the city would hold two castles.
    CHECK(city.GetBuildingNum(Build_Cate::Build_Castle) == 0);
    CHECK(BattleLogic::GetCurCityBattlePeopleLimit() > 0);  // they march like others

    game.tap("btn_ground_29");  // no people to choose any more
    game.wait(1s);
    game.tap("ring/btn_rebuild");
    game.wait(1s);
    game.tap("btn_install");
    game.wait(1s);
    CHECK(city.IsBuildingExist(Build_Cate::Build_Orca_Barrack));
    const auto facts = BuildingFacts::detailLines(city.GetBuildingLevel(Build_Cate::Build_Orca_Barrack).id);
    // Searches by name, so the place of the line among the facts doesn't matter; "0%" is ruled out
    // because a line without effect would prove nothing.
    CHECK(std::ranges::any_of(facts, [](const BuildingFacts::Line& line) { return line.name == "Orc defence" && line.now != "0%"; }));

    game.tap("btn_ground_31");  // once more
    game.wait(1s);
    game.tap("ring/btn_rebuild");
    game.wait(1s);
    // The people that owns the castle isn't offered, so once it is orcish another card has to
    // stand in front.
    CHECK(game.text("build_race_choose/lab_name") != "Orcs");
    game.tap("race_card_2");
    game.wait(1s);
    game.tap("btn_choose");
    game.wait(1s);
    game.tap("btn_install");
    game.wait(1s);
    CHECK(BuildingLogic::GetRace(city) == Race::Fairy);

    game.tap("btn_ground_29");  // orcs' barracks among elves: plain ones first, for which he holds the cards since he gave them away
    game.wait(1s);
    game.tap("ring/btn_rebuild");
    game.wait(1s);
    game.tap("btn_install");
    game.wait(1s);
    CHECK(city.IsBuildingExist(Build_Cate::Build_Barrack));
}
