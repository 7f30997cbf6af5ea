/*
 * Plays the main screen as a player meets it: each case starts a TestScreen, taps, waits in game
 * time and then reads texts, colours or the node tree. The objects at the top register a stub mail
 * screen, an empty scene, an asker of first data, three start requests and an unread count with
 * the game before the tests run. What they record or report lies in firstDataAsked, sentSteps and
 * letters, which the cases share, so a case that uses one has to reset it.
 */
#include "tests/main/MainScreen.h"

#include "app/component/events/ChatEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/task/TaskNewViewController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/rank/RankingMgr.h"
#include "app/views/widget/BadgeLayer.h"

using namespace std::chrono_literals;

namespace {

class MailScreen final : public UIViewController {};

const ListedScreens screensOfTest{[](ScreenList& list) { list.add<MailScreen>("MailNewController"); }};

const app::SceneKind emptyScene{"EmptyScene", [] { return std::make_unique<Node>(); }};

int firstDataAsked = 0;
// Stands for a feature with data of its own. ask counts the call and at once reports
// event_initnotice under the name it is registered with, so the answer needs no host.
struct Curious {
    void Refresh() {}
    void ask()
    {
        ++firstDataAsked;
        gViewEvent.dispatchEvent(event_initnotice{"Curious"});
    }
};
const DataLoadMgr::FirstData<Curious> curious{"Curious", &Curious::ask};

std::vector<int> sentSteps;
// These stand in another order than the one they are expected to run in, which is Shops, Always,
// MarchLooks. So the order has to come from the step and not from the place of registration.
const StartRequest last{StartStep::MarchLooks, [] { sentSteps.push_back(StartStep::MarchLooks); }};
const StartRequest first{StartStep::Shops, [] { sentSteps.push_back(StartStep::Shops); }};
const StartRequest always{StartStep::Always, [] { sentSteps.push_back(StartStep::Always); }};

int letters = 0;
const MainNews::Count unread{MainPart::Mail, [] { return letters; }};

} // namespace

TEST_CASE("the main screen stands in every size and language, and greets nobody with an error")
{
    for (const LanguageType language : {LanguageType::ENGLISH, LanguageType::ARABIC, LanguageType::CHINESE}) {
        for (const float height : {960.0f, 1136.0f, 1400.0f}) {
            // Three languages times three heights make nine games, each torn down before the next
            // begins.
            TestScreen game{{.size = Size{640, height}, .language = language}};
            game.wait(5s);
            CAPTURE(locale());
            CAPTURE(height);
            CHECK(gViewEvent.hasEventSecondListener() == false);
            // An empty list passes. Each complaint fails on its own and prints its text, so one
            // run shows them all.
            for (const std::string& complaint : inspect(screen()))
                CHECK_MESSAGE(false, complaint);
        }
    }
}

TEST_CASE("one screen is open at a time")
{
    TestScreen game;
    game.tap("btn_quest");
    CHECK(dynamic_cast<TaskNewViewController*>(gNavigationController->topViewController()));
    // The mail takes the place of the tasks instead of lying on them, hence the length of 1.
    // Asking again for the open screen must keep the same object, which the pointers prove.
    gMainLayer->initNavigationController("MailNewController");
    CHECK(gNavigationController->GetLayerLength() == 1);
    CHECK(dynamic_cast<MailScreen*>(gNavigationController->topViewController()));
    const UIViewController* const open = gNavigationController->topViewController();
    gMainLayer->initNavigationController("MailNewController");
    CHECK(gNavigationController->topViewController() == open);
}

TEST_CASE("the running news covers nothing: it stands on the main screen alone")
{
    TestScreen game;
    gViewEvent.dispatchEvent(event_marquee{.text = "The gate is painted", .count = 9});
    const auto runs = [&] { return game.tree().find("node marquee") != std::string::npos; };
    game.wait(4s);
    CHECK(runs());
    for (const std::string& complaint : inspect(screen()))
        CHECK_MESSAGE(false, complaint);
    game.tap("btn_quest");
    CHECK_FALSE(runs());
    // Twenty seconds behind another screen must not use the news up: it still has to run after the
    // return.
    game.wait(20s);
    game.back();
    game.wait(2s);
    CHECK(runs());
}

TEST_CASE("a number on a button is news until the player has looked behind it, and again when it grows")
{
    TestScreen game;
    const auto come = [&](int count) {
        letters = count;
        mainNews().refresh(MainPart::Mail);
    };
    // The label lies two levels below its BadgeLayer. The cast is to a reference, so a changed
    // layout throws std::bad_cast instead of passing quietly.
    const auto isNews = [&] { return !dynamic_cast<BadgeLayer&>(*game.find("btn_mail/lab_count").parent()->parent()).isQuiet(); };
    game.wait(4s);
    come(3);
    CHECK(isNews());
    game.tap("btn_mail");
    game.wait(1s);
    come(4);  // he sees it there
    game.back();
    game.wait(1s);
    CHECK_FALSE(isNews());
    game.comeAnew();
    game.wait(4s);
    CHECK_FALSE(isNews());
    // The number seen falls with the count: 4 was seen, then 2 comes and is quiet, and so 3 is
    // news again though it is less than 4.
    come(2);
    CHECK_FALSE(isNews());
    come(3);
    CHECK(isNews());
    // The count outlives this case, and the next game would otherwise start with letters waiting.
    letters = 0;
}

TEST_CASE("features ask for their first data in order, but again after a battle only on a new day")
{
    // Emptied before the game is built, because building it may already send steps.
    sentSteps.clear();
    TestScreen game;
    game.wait(4s);
    CHECK(sentSteps == std::vector<int>{StartStep::Shops, StartStep::Always, StartStep::MarchLooks});
    for (const int kind : {RankingListType::RL_SOLO_EVENT, RankingListType::RL_AchievementPoint})
        CHECK(rankingMgr().GetRankList(kind));

    sentSteps.clear();
    game.tap("btn_quest");
    // Marks the coming entry as a return from battle, and holds for that entry only. This one adds
    // just Always; the next, without the mark, adds all three, which makes 1 + 3 = 4.
    mainNews().battleReturn.emplace();
    enterMainScene(game);
    game.wait(4s);
    CHECK(dynamic_cast<TaskNewViewController*>(gNavigationController->topViewController()));
    CHECK(gNavigationController->isAttached());
    CHECK(sentSteps == std::vector<int>{StartStep::Always});

    enterMainScene(game);
    game.wait(4s);
    CHECK(sentSteps.size() == 4);

    sentSteps.clear();
    mainNews().battleReturn.emplace();
    // The new day reaches the client before the return, so MarchLooks, which a battle alone would
    // skip, is due once more.
    game.server.push(CMD_GAME_INIT, STC_LOGIN_DAYS, tutorial::SingleDataPB{});
    game.wait(100ms);
    enterMainScene(game);
    game.wait(4s);
    CHECK(std::ranges::count(sentSteps, int{StartStep::MarchLooks}) == 1);
}

TEST_CASE("a day that begins before the main screen stands is asked for as well")
{
    firstDataAsked = 0;
    TestScreen game;
    game.wait(4s);
    app::enterScene("EmptyScene");  // as long as the game loads
    game.wait(1s);
    game.server.push(CMD_GAME_INIT, STC_LOGIN_DAYS, tutorial::SingleDataPB{});
    game.wait(1s);
    // Still 1 after the push, from the first start: while no main screen stands, nothing is asked.
    // The exchange sets the counter back to 0, so the 1 at the end belongs to the new entry alone.
    const int before = std::exchange(firstDataAsked, 0);
    REQUIRE(before == 1);
    enterMainScene(game);
    game.wait(6s);
    CHECK(firstDataAsked == 1);
}

TEST_CASE("the next step is named, and its prize can be fetched when it is done")
{
    TestScreen game({.city = FirstCity::New});
    CHECK(game.text("recommended_task/lab_desc") == DescriptionLT::GetDes(61217));
    CHECK(!game.shows("recommended_task/lab_get"));
    // Writes the level straight into the host's database instead of building. The wait gives the
    // client time to learn of it.
    game.onHost([](Request& request) { request.db().run("UPDATE building SET lv = 2 WHERE player = ? AND kind = 20000", request.player); });
    game.wait(3s);
    CHECK(game.shows("recommended_task/lab_get"));
    const auto gold = playerMgr().GetGoodsCount(objectCateID::GOLD);
    game.tap("recommended_task/img_box");
    game.wait(1s);
    CHECK(playerMgr().GetGoodsCount(objectCateID::GOLD) > gold);
}

TEST_CASE("resources show how much there is, what is missing in red, and a full store in a colour of its own")
{
    TestScreen game;
    const Color usual = game.find("lab_wood").kind() == "label" ? gMainLayer->get<Label>("lab_wood").color() : Color{};
    const auto owned = playerMgr().GetGoodsCount(objectCateID::WOOD);
    // A negative gift takes away. The whole stock goes, which leaves 0 in the colour for missing,
    // and then comes back, which must restore the usual colour.
    game.give(objectCateID::WOOD, -static_cast<double>(owned));
    CHECK(game.text("lab_wood") == "0");
    const Color missing = gMainLayer->get<Label>("lab_wood").color();
    CHECK(missing != usual);
    game.give(objectCateID::WOOD, static_cast<double>(owned));
    CHECK(gMainLayer->get<Label>("lab_wood").color() == usual);
    game.give(objectCateID::WOOD, 1'500'000);
    // With 1,500,000 added the text reads 1.7m, so some 200,000 were there before.
    CHECK(game.text("lab_wood") == "1.7m");
    const Color full = gMainLayer->get<Label>("lab_wood").color();
    // The inner brackets are needed, as doctest can't take an expression with && apart.
    CHECK((full != usual && full != missing));
}

TEST_CASE("the back key closes what lies on top, and asks each time before it leads out")
{
    TestScreen game;
    // Searches the printed node tree, so a short word such as ring is given spaces on both sides,
    // or it would match inside longer ones.
    const auto shows = [&](std::string_view what) { return game.tree().find(what) != std::string::npos; };
    game.tap("btn_ground_31");
    game.wait(1s);
    ErrHandle::PopupTip({.content = "The gate is painted"});
    game.wait(1s);
    game.back();
    game.wait(1s);
    CHECK_FALSE(shows("The gate is painted"));
    CHECK(shows(" ring "));
    game.back();
    game.wait(1s);
    CHECK_FALSE(shows(" ring "));
    // Back opens the question and back closes it. The second round proves that it is asked anew,
    // not only the first time.
    for (int time = 0; time < 2; ++time) {
        game.back();
        game.wait(1s);
        CHECK(shows(textOf("isExit")));
        game.back();
        game.wait(1s);
        CHECK_FALSE(shows(textOf("isExit")));
    }
}
