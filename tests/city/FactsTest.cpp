/*
 * Exercises city rules and building texts through static and free functions, with no screen: each
 * case hands in small made-up values and compares what comes back. Two cases start a TestGame
 * first, and their building ids refer to the city that it sets up. The others run on plain values.
 * Lists of facts are flattened to one string by a helper, so that wording, order and number of
 * lines are checked together.
 */
#include "tests/game/TestGame.h"

#include "app/controllers/city/BuildingChooseRaceView.h"
#include "app/controllers/city/BuildingUpgradeBaseController.h"
#include "app/logic/city/Demolition.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/city/Condition.h"
#include "app/views/city/MoreInfoLogic.h"

#include <doctest/doctest.h>

using namespace Build_Cate;

namespace {

// A line without a next value ends after its current one, so {"Army size", "18,000", ""} gives
// "Army size 18,000"; with a next value " > " and that value follow. "; " goes in front of every
// line but the first, and an empty list gives an empty string.
std::string textOfLines(const std::vector<BuildingFacts::Line>& lines)
{
    std::string text;
    for (const auto& line : lines)
        text += (text.empty() ? "" : "; ") + line.name + " " + line.now + (line.next.empty() ? "" : " > " + line.next);
    return text;
}

}

TEST_CASE("the same facts tell about now, the next level and all levels")
{
    TestGame game;
    CHECK(textOfLines(BuildingFacts::upgradeLines({Build_Barrack, 1})) == "Soldiers at a time 1,400 > 1,700; Defence of the troops 1.6% > 1.8%");
    CHECK(textOfLines(BuildingFacts::detailLines({Build_Castle, 1})) == "Army size 18,000");
    CHECK(textOfLines(BuildingFacts::upgradeLines({Build_Watchtower, 1})).empty());  // its levels are told in words
    CHECK(textOfLines(BuildingFacts::detailLines({Build_Pray, 1})).empty());
    CHECK(BuildingFacts::tableColumns(Build_Storehouse).size() == 4);
    CHECK(BuildingFacts::tableRow(Build_Prison, 11) == std::vector<std::string>{"14 h", "2"});

    // The 1 is the PrivateID, which tells buildings of one kind apart, and not a level. The 9
    // expected below is the level of the castle in the test city.
    const auto tables = MoreInfoLogic::GetMoreInfo({Build_Castle, 1});
    REQUIRE(tables.size() == 2);
    CHECK(tables[0].currLv == 9);
    CHECK(tables[0].tbData.size() == 30);
}

// Both lists mix plain kinds with those of other peoples, since the rule has to give the same
// answer for Build_Castle and Build_Fairy_Castle.
TEST_CASE("what can't be done without never goes, whatever its people call it")
{
    for (const int kind : {Build_Castle, Build_Fairy_Castle, Build_Orca_Institute, Build_Bunker, Build_Pray})
        CHECK_FALSE(BuildingLogic::mayBeDemolished(kind));
    for (const int kind : {Build_Farm, Build_Fairy_Barrack, Build_Smithy, Build_UD_Smithy, Build_Market})
        CHECK(BuildingLogic::mayBeDemolished(kind));
}

TEST_CASE("gold helps against everything but a missing building")
{
    TestGame game;  // its player finishes short jobs for nothing
    struct Case {
        OperateState state;
        std::int64_t seconds;
        bool canWait;
        bool canPayGold;
        ProductionMode mode;
    };
    // The first two rows differ in nothing but the time: 7200 seconds cost gold, 10 seconds turn
    // the mode into PM_FreeInstant. The later rows keep the 10 seconds, which shows that the free
    // mode isn't chosen once something else hinders.
    const Case cases[] = {
        {OperateState::NotCond, 7200, true, true, ProductionMode::PM_Instant},
        {OperateState::NotCond, 10, true, true, ProductionMode::PM_FreeInstant},
        {OperateState::PrepositionLack, 10, false, false, ProductionMode::PM_Instant},
        {OperateState::QueueFull, 10, false, true, ProductionMode::PM_Instant},
        {OperateState::ResourceLack, 10, false, true, ProductionMode::PM_Replace},
    };
    for (const Case& each : cases) {
        CAPTURE(int(each.state));
        const auto ways =
            BuildingUpgradeBaseController::waysOf({.state = each.state, .InstantCraft = 5, .RealTime = std::chrono::seconds{each.seconds}}, true);
        CHECK(ways.canWait == each.canWait);
        CHECK(ways.canPayGold == each.canPayGold);
        CHECK(ways.goldMode == each.mode);
    }
}

TEST_CASE("a busy builder stands first among what hinders, with the offer of a second one")
{
    using Kind = Condition::Kind;
    BuildingLogic::UpgradeCheck check{.ResourceCond = {{357, {1, 5}}}, .Preposition = {{20000, {3, 4}}}, .EndTime = "12:00", .Count = 1};
    // Reads check by reference, so the second call sees the Count that was changed in between.
    const auto kinds = [&] {
        std::vector<Kind> all;
        for (const Condition& condition : conditionsOf(check))
            all.push_back(condition.kind);
        return all;
    };
    CHECK(kinds() == std::vector{Kind::Builder, Kind::QueueFull, Kind::Preposition, Kind::Resource});
    // With Count at 2 and all else as before, the Builder entry alone drops out and the order of
    // the rest stays.
    check.Count = 2;
    CHECK(kinds() == std::vector{Kind::QueueFull, Kind::Preposition, Kind::Resource});
}

TEST_CASE("three turns bring every people's card back, and the player's own is never there")
{
    // Counts through the races as integers, so a race added between Default and UD is covered
    // without a change here.
    for (int race = Race::Default; race <= Race::UD; ++race) {
        const auto first = BuildingChooseRaceView::firstSlots(race);
        CHECK(std::ranges::find(first, race) == first.end());
        auto slots = first;
        for (int turn = 0; turn < 3; ++turn)
            slots = BuildingChooseRaceView::turned(slots, true);
        // Compares the slots in order: after three turns each card must be back in its own slot,
        // not merely somewhere among them.
        CHECK(slots == first);
    }
}
