/*
 * Drives the main screen through MainGame: its layout in each size and language, opening screens,
 * the start requests, the recommended task and the resource bar. Two empty controllers are listed
 * under the names the buttons ask for, so a test can tell by type which one opened. The start
 * requests write their step into sentSteps, which outlives a single game and is therefore emptied
 * before it is read.
 */
#include "tests/mainscreen/MainGame.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/general/StartRequests.h"
#include "engine/node/Inspect.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

class TasksScreen final : public UIViewController {};
class MailScreen final : public UIViewController {};

const ListedScreens screensOfTest{[](ScreenList& list) {
    list.add<TasksScreen>("TaskNewViewController");
    list.add<MailScreen>("MailNewController");
}};

std::vector<int> sentSteps;
// The step decides when a request is sent. MarchLooks is registered first here and is still
// expected last.
const StartRequest last{StartStep::MarchLooks, [] { sentSteps.push_back(StartStep::MarchLooks); }};
const StartRequest first{StartStep::Shops, [] { sentSteps.push_back(StartStep::Shops); }};
const StartRequest always{StartStep::Always, [] { sentSteps.push_back(StartStep::Always); }};

} // namespace

TEST_CASE("the main screen stands in every size and language, and greets nobody with an error")
{
    for (const std::string_view language : {"en_us", "arab", "zh_cn"}) {
        for (const float height : {960.0f, 1136.0f, 1400.0f}) {
            // A new game for each pair, because language and size are set only while it is built.
            MainGame player{language, Size{640, height}};
            player.wait(5s);
            CAPTURE(language);
            CAPTURE(height);
            CHECK(gViewEvent.hasEventSecondListener() == false);
            for (const std::string& complaint : inspect(screen()))
                CHECK_MESSAGE(false, complaint);
        }
    }
}

TEST_CASE("one screen is open at a time, and what doesn't exist yet says so")
{
    MainGame player;
    player.play.tap("btn_quest");
    CHECK(dynamic_cast<TasksScreen*>(gNavigationController->topViewController()));
    player.main().initNavigationController("MailNewController");
    CHECK(gNavigationController->GetLayerLength() == 1);
    CHECK(dynamic_cast<MailScreen*>(gNavigationController->topViewController()));
    // Kept to compare objects and not just types: a second MailScreen would pass the cast but be
    // another pointer.
    const UIViewController* const open = gNavigationController->topViewController();
    player.main().initNavigationController("MailNewController");
    CHECK(gNavigationController->topViewController() == open);

    functionCommon::popToMain();
    // No screen is listed for this button in the test. The tap must leave the stack empty and show
    // a text instead of failing silently.
    player.play.tap("btn_vip");
    player.wait(100ms);
    CHECK(gNavigationController->GetLayerLength() == 0);
    CHECK(player.play.tree().find(textOf("main_not_built")) != std::string::npos);
}

TEST_CASE("features ask for their first data in order, but not again after a battle")
{
    // Must come before the game is built, since its constructor already enters the main screen and
    // lets a second pass.
    sentSteps.clear();
    MainGame player;
    player.wait(4s);
    CHECK(sentSteps == std::vector<int>{StartStep::Shops, StartStep::Always, StartStep::MarchLooks});

    sentSteps.clear();
    player.play.tap("btn_quest");
    bool isBack = false;
    // then is called during the entry that follows. It refers to the local isBack, so it has to
    // run before this test ends.
    mainNews().battleReturn = BattleReturn{.then = [&] { isBack = true; }};
    player.enter();
    player.wait(4s);
    CHECK(isBack);
    CHECK(dynamic_cast<TasksScreen*>(gNavigationController->topViewController()));
    CHECK(gNavigationController->isAttached());
    CHECK(sentSteps == std::vector<int>{StartStep::Always});

    // This entry is no return from battle, so all three steps are added to the Always that is
    // still in the list: 1 + 3 = 4.
    player.enter();
    player.wait(4s);
    CHECK(sentSteps.size() == 4);
}

TEST_CASE("the next step is named, and leads on when it is done")
{
    MainGame player;
    CHECK(player.play.text("recommended_task/lab_desc") == DescriptionLT::GetDes(60008));
    // The castle's new level finishes the named step. Another text must take its place, and the
    // label must stay visible, so an empty panel doesn't pass.
    player.setCastleLevel(10);
    CHECK(player.play.text("recommended_task/lab_desc") != DescriptionLT::GetDes(60008));
    CHECK(player.play.shows("recommended_task/lab_desc"));
}

TEST_CASE("resources show how much there is, and what is missing in red")
{
    MainGame player;
    const Color usual = player.play.find("lab_wood").kind() == "label" ? player.main().get<Label>("lab_wood").color() : Color{};
    const auto owned = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::WOOD);
    // Takes exactly what is owned, so the text reads 0 and the colour changes. The 1,500,000 given
    // next then start from nothing and read 1.5m in the usual colour.
    player.game.give(objectCateID::WOOD, -static_cast<double>(owned));
    CHECK(player.play.text("lab_wood") == "0");
    CHECK(player.main().get<Label>("lab_wood").color() != usual);
    player.game.give(objectCateID::WOOD, 1'500'000);
    CHECK(player.play.text("lab_wood") == "1.5m");
    CHECK(player.main().get<Label>("lab_wood").color() == usual);
}
