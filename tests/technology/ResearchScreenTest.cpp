/*
 * Drives the research screens as a player would, by tapping named buttons and reading labels, with
 * the host answering behind them. A wait follows most taps, since windows open and answers arrive
 * only as the game's time goes on; a lookup made too early would miss its widget. Technology 52000
 * in tree 2608 serves as the example throughout. The last case asks the information tables
 * directly, without opening a screen.
 */
#include "app/models/queue/QueueLogic.h"
#include "tests/game/TestScreen.h"

#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/objectCateID.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/city/MoreInfoTables.h"
#include "engine/widget/Button.h"
#include "host/core/Due.h"
#include "host/technology/HostResearch.h"

using namespace std::chrono_literals;

namespace {

constexpr int cropRotation = 52000;

// Leaves the game in the tree that holds cropRotation; the second of waiting lets that screen
// arrive before its panels are looked up.
void openEconomy(TestScreen& game)
{
    game.open("AcademyViewController");
    game.tap("row_2608/btn_to");
    game.wait(1s);
}

// As an enemy's curse would.
void seal(TestScreen& game, int technology, HostTime length)
{
    game.onHost([&](Request& request) {
        // Only changes a row that already exists. The timer is begun while the values are bound,
        // so its id lands in the same row as the sealed state, and level 1 gives the seal a bonus
        // to suppress.
        request.db().run("UPDATE technology SET lv = 1, state = ?, job = ? WHERE player = ? AND id = ?", int{TechnologyState::Sealed},
                         due::begin(request, QueueType::TechSealProQue, length, technology), request.player, technology);
        const HostResearch research{request};
        // Sent after the update, so that the client hears of the sealed state and not the one
        // before.
        Goods{request}.tellUpdate(research.message(*research.find(technology)));
    });
    game.wait(100ms);
}

} // namespace

TEST_CASE("research is begun in its tree, runs in the institute and ends there")
{
    TestScreen game;
    openEconomy(game);
    CHECK(game.text("panel_tech_1/lab_tech_progress") == "0/10");
    CHECK(game.shows("panel_tech_1/img_light"));
    CHECK_FALSE(game.shows("panel_tech_1/lab_clock"));
    game.tap("panel_tech_1/btn_tech");
    game.wait(500ms);
    // The first level is worth 2%, which the last two cases count on too.
    CHECK(game.text("lab_next_buff").find("2%") != std::string::npos);
    game.tap("btn_study");
    game.wait(500ms);
    game.tap("btn_upgrade");
    game.wait(500ms);
    CHECK(game.shows("panel_tech_1/lab_clock"));

    // Meanwhile its window leads to what speeds it up.
    game.tap("panel_tech_1/btn_tech");
    game.wait(500ms);
    game.tap("btn_study");
    game.wait(500ms);
    CHECK(game.shows("row_46200"));
    // One step back leaves the list of speed-ups, the next the tree, which brings the institute
    // and its running job into view.
    game.back();
    game.back();
    CHECK(game.shows("panel_job/btn_speed_up"));
    game.wait(std::chrono::seconds{QueueLogic::GetTechnologyTimeQueue().at(0).timeInfo->remaining() + 1});
    CHECK_FALSE(game.shows("panel_job"));
    game.tap("row_2608/btn_to");
    game.wait(1s);
    CHECK(game.text("panel_tech_1/lab_tech_progress") == "1/10");
}

TEST_CASE("the window of a technology shows what it has learnt when research ends behind it")
{
    TestScreen game;
    openEconomy(game);
    researchInstituteMgr().ResearchTechnology({cropRotation, 0}, ProductionMode::PM_Resources);
    game.wait(500ms);
    game.tap("panel_tech_1/btn_tech");
    game.wait(500ms);
    // The button offers a speed-up only while research runs; if it didn't here, the change checked
    // at the end would prove nothing.
    REQUIRE(game.text("btn_study") == textOf("items_type_speedup"));
    game.wait(std::chrono::seconds{QueueLogic::GetTechnologyTimeQueue().at(0).timeInfo->remaining() + 1});
    // The path starts at the window, because the tree behind it has labels of its own.
    CHECK(game.text("layer_tech_pop/lab_level") == "1/10");
    CHECK_FALSE(game.shows("layer_tech_pop/img_lock"));
    CHECK(game.text("btn_study") == textOf("tech_study"));
}

TEST_CASE("a sealed technology counts for nothing until its seal is broken, by time or for a price")
{
    TestScreen game;
    const auto& institute = researchInstituteMgr();
    seal(game, cropRotation, 65s);
    CHECK(institute.GetPercentage(PropertyAdditionID::FoodProduction) == 0);
    // A seal runs in a queue of its own kind, TechSealProQue, so it doesn't take the place of a
    // research.
    CHECK(QueueLogic::CheckQueue(QueueType::TechProQue));

    game.open("AcademyViewController");
    CHECK(game.shows("row_2608/Lab_SealReminder"));
    CHECK_FALSE(game.shows("row_2607/Lab_SealReminder"));
    game.tap("row_sealedTech/btn_to");
    game.wait(1s);
    // Of the 65 seconds a little more than one has gone, so the label reads a minute and a few
    // seconds; the last digit is left open.
    CHECK(game.text("row_52000/lab_time").starts_with("00:01:0"));

    // doctest runs the whole case once for each subcase, so both ways start from a fresh seal and
    // end in the same checks below.
    SUBCASE("for a price")
    {
        // Leaves too little silver for the price. The silver given back further down must enable
        // the button while the window stays open, without it being built anew.
        game.give(objectCateID::SILVER, -119000);
        game.tap("row_52000/btn_tech");
        game.wait(500ms);
        const auto& button = dynamic_cast<engine::Button&>(game.find("btn_relieve"));
        CHECK_FALSE(button.isEnabled());
        game.give(objectCateID::SILVER, 1e5);
        CHECK(button.isEnabled());
        game.tap("btn_relieve");
        game.wait(1s);
    }
    SUBCASE("by time")
    {
        game.wait(66s);
    }

    CHECK_FALSE(game.shows("btn_relieve"));
    CHECK_FALSE(game.shows("row_52000"));
    // Level 1 counts again once the seal is gone: one level at 2%.
    CHECK(institute.GetPercentage(PropertyAdditionID::FoodProduction) == doctest::Approx(0.02));
}

TEST_CASE("who has no speed-up left buys and uses it in one step")
{
    TestScreen game;
    researchInstituteMgr().ResearchTechnology({cropRotation, 0});
    // A negative amount takes the items away, so that the row offers to buy.
    game.give(46000, -20);
    game.give(objectCateID::GOLD, 1000);
    game.wait(1s);
    game.open("AcademyViewController");
    const auto before = QueueLogic::GetTechnologyTimeQueue().at(0).timeInfo->remaining();
    game.tap("btn_speed_up");
    game.wait(500ms);
    game.tap("row_46000/btn_buy");
    game.wait(500ms);
    game.tap("btn_up");
    CHECK(game.text("lab_num").starts_with("2/"));
    game.tap("window/resource_use_cell/btn_use");
    game.wait(1s);
    // Two items take off 120 seconds together. The seconds waited in between come off as well,
    // hence at most and not exactly.
    CHECK(QueueLogic::GetTechnologyTimeQueue().at(0).timeInfo->remaining() <= before - 120);
}

TEST_CASE("information windows tell every level and the sum of all bonuses")
{
    TestScreen game;
    const auto technology = MoreInfoLogic::GetTechnologyMoreInfo(cropRotation);
    REQUIRE(technology.size() == 1);
    CHECK(technology[0].tbData.size() == 10);
    // Rows start at level 1, so index 2 is level 3, and 3 times 2% is 6%.
    CHECK(technology[0].tbData[2][1].ends_with("6%"));
    CHECK(technology[0].currLv == 0);

    const auto economy = MoreInfoLogic::GetPlayerEconomyGainInfo();
    CHECK(economy.at(0).tbData.size() == EconomyAdditionID.size());
    CHECK(economy[0].tbData[0][1].ends_with("%"));
    CHECK(MoreInfoLogic::GetPlayerArmyGainInfo({}).empty());
    CHECK(MoreInfoLogic::GetChestsMoreInfo().at(2).tbData.size() == 10);
}
