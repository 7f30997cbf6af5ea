/*
 * Plays a new city through the buttons a player would tap, on the game's own clock. The first case
 * repeats a cycle until the castle has level 4: wait for a builder, ask for the way to a higher
 * castle when the city lies bare, then take one step on whatever is open. The second asks for a
 * building that is still missing and checks where the player is led.
 */
#include "tests/game/TestScreen.h"

#include "app/config/DescriptionLT.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "engine/widget/Button.h"

using namespace std::chrono_literals;

namespace {

bool canTap(TestScreen& game, std::string_view name)
{
    if (!game.shows(name))
        return false;
    // The cast gives null for a node that isn't a Button, so such a node counts as not tappable,
    // just like a disabled button.
    const auto* const button = dynamic_cast<const engine::Button*>(&game.find(name));
    return button && button->isEnabled();
}

bool hasWindow(TestScreen& game)
{
    return game.shows("img_bottom_get") || game.shows("panel_window");
}

// Does what the open screen offers; where something is missing, goes where that can be mended.
void takeTheNextStep(TestScreen& game)
{
    // Comes before the list of buttons, because a free upgrade is done at once, while btn_upgrade
    // further down would occupy the builders.
    if (game.shows("lab_free"))
        return game.tap("btn_upgrade_now");
    while (app::currentScene() != "MainScene" && !game.shows("btn_out"))  // a fight is watched to its end
        game.wait(1s);
    // The order decides, as the first button that can be tapped ends the step: leaving a fight and
    // taking a gift come before building and upgrading.
    for (const char* button : {"btn_out", "img_bottom_get", "battle_prepare_page/btn_march", "btn_attack", "btn_sure", "btn_build", "btn_upgrade"})
        if (canTap(game, button))
            return game.tap(button);
    if (game.shows("panel_window"))
        return game.back();
    // Reached when no button above could be tapped. A missing 20001, for example, is looked for as
    // "row_20001/btn_getresource", and the first row with a live button wins.
    for (const int missing : {31000, 20001, 20002, 20003, 21000, 20009, 20000})
        if (const std::string remedy = "row_" + std::to_string(missing) + "/btn_getresource"; canTap(game, remedy))
            return game.tap(remedy);
    if (game.shows("monster_31000"))
        return game.tap("monster_31000");
    FAIL("nothing to do here:\n", game.tree());
}

}

TEST_CASE("whoever follows the requirements gets a higher castle")
{
    TestScreen game({.city = FirstCity::New});
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    // 200 steps bound the run: if the player gets stuck in a circle, the loop ends and the check
    // of the level fails.
    for (int step = 0; step < 200 && cityMgr.GetBuildCastleLv() < 4; ++step) {
        // Without a free builder no upgrade can start, so time passes in steps of 10 seconds, and
        // a job that has become free is finished at once.
        while (!QueueLogic::CheckQueue(QueueType::BuildingProQue)) {
            if (const Queue job = QueueLogic::GetBuildingTimeQueue().front(); job.isFree)
                cityMgr.SpeedUpUpgradeByVip({job.ObjectID, job.PrivateID});
            game.wait(10s);
        }
        // Asks anew only from the bare city. With a page or window open, the next step has to go
        // on there, or the way to the missing thing would start over each time.
        if (gNavigationController->GetLayerLength() == 0 && !hasWindow(game)) {
            functionCommon::buildBuildingToLevel(Build_Cate::Build_Castle, 30, true);
            game.wait(2s);
        }
        takeTheNextStep(game);
        game.wait(2s);
    }
    CHECK(cityMgr.GetBuildCastleLv() == 4);
}

TEST_CASE("whoever looks for a building that doesn't stand yet is shown its place and the building itself")
{
    TestScreen game({.city = FirstCity::New});
    functionCommon::buildBuildingToLevel(Build_Cate::Build_Hospital, 1);
    game.wait(2s);
    const std::string hospital = std::to_string(Build_Cate::Build_Hospital);
    CHECK(game.shows("new_" + hospital));  // the chosen one
    // A cell can exist outside the visible part of the list, so its middle must lie within the
    // scroll view to prove that the list was moved to it.
    CHECK(game.find("scrollView").worldBox().contains(game.find("cell_" + hospital).worldBox().middle()));
    CHECK(game.text("lab_build_cond").starts_with("Castle level: 1 / "));
}
