#include "host/hero/Heroes.h"
#include "tests/game/TestScreen.h"

#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/task/ChallengeMgr.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/Scenes.h"
#include "app/views/task/ToDo.h"
#include "engine/node/Input.h"
#include "proto/QuestPB.pb.h"

#include <algorithm>

using namespace std::chrono_literals;

TEST_CASE("a finished quest's reward can be fetched while the next one runs")
{
    constexpr int finished = 65000, running = 65001;
    TestScreen game;
    game.open("DaliyTaskController");
    tutorial::QuestCatePB quests;
    quests.set_cate(objectCateID::DAILY_TASK);
    // Both quests arrive in one message. The running one gets no row of its own, while the
    // finished one offers its reward on the button.
    for (const auto& [quest, state] : {std::pair{finished, TaskStates::Collect}, std::pair{running, TaskStates::Starting}}) {
        auto& record = *quests.add_questlist();
        setObjectId(record.mutable_questid(), {quest, 1});
        record.set_state(state);
    }
    game.server.push(CMD_QUEST_MODULE, STC_QUEST_FINISH, quests);
    game.wait(1s);
    CHECK_FALSE(game.shows("row_65001"));
    CHECK(game.text("row_65000/btn_begin") == textOf("task_finish"));
}

TEST_CASE("what is still locked doesn't count as ready")
{
    TestScreen game({.city = FirstCity::New});
    for (const int category : {todoCate::tech, todoCate::defence})
        CHECK(std::ranges::find(ToDo::all(), category, &ToDo::category)->look().number == 0);
}

TEST_CASE("the steward names what matters most, and leads there")
{
    TestScreen game;
    game.open("ToDoController");
    REQUIRE(game.text("lab_next") == textOf("todo_build_title"));
    game.tap("btn_next");
    game.wait(2s);
    CHECK(game.shows("guide/hand/ring"));
    // The list has to close, or it would cover the place in the city that the hand points to.
    CHECK_FALSE(game.shows("to_do"));
}

TEST_CASE("while the steward is a prisoner, a knight keeps the list")
{
    TestScreen game;
    game.give(10004, 1);
    game.onHost([](Request& request) {
        for (Hero& hero : heroes::all(request))
            if (hero.id.ObjectID == 10004) {
                hero.base().set_state(HeroState::BeCaptured);
                heroes::update(request, hero);
            }
        // The changed state is sent to the client; the wait after it lets the message arrive.
        request.sendGoods();
    });
    game.wait(1s);
    game.open("ToDoController");
    CHECK(game.text("lab_about") == textOf("to_do_stand_in"));
}

TEST_CASE("idle builders are led to a building that can grow, though no task asks for one")
{
    TestScreen game;
    tutorial::GroupTaskPB done;
    // Copies each main task and marks the copy finished, so that no task is left to name a
    // building and the entry must find one by itself.
    for (const tutorial::TaskPB& task : taskMgr().mainTasks()) {
        *done.add_taskgroup() = task;
        done.mutable_taskgroup()->rbegin()->set_status(EmpireTaskStates::FinishQuest);
    }
    game.server.push(CMD_GAME_TASK, STC_SYN_CLIENT_TASK_PROCESS, done);
    game.wait(1s);
    std::ranges::find(ToDo::all(), todoCate::build, &ToDo::category)->go();
    game.wait(2s);
    engine::input().keyPressed(engine::Key::Return);  // where the hand points
    game.wait(1s);
    CHECK(game.shows("ring/btn_upgrade"));
}

TEST_CASE("signs in the city leave the places for buildings free")
{
    TestScreen game({.city = FirstCity::New});
    // Without a sign in the city the checks below would prove nothing.
    REQUIRE(ToDo::readyCount() > 0);
    for (const int plot : {19, 23, 24, 28, 29, 30, 32, 33, 34, 35, 41, 42}) {
        CAPTURE(plot);
        const std::string name = "btn_ground_" + std::to_string(plot);
        // A plot outside the view can't be reached in any case, so it is moved in first; what
        // still covers it then is a sign or another node.
        game.bringIntoView(name);
        game.wait(1s);
        CHECK(game.reachable(name));
    }
}

TEST_CASE("what is done of a dare is told once, and not after every battle again")
{
    TestScreen game;
    challengeMgr().BeginLimtChallenge();
    game.wait(10s);
    challengeMgr().getLimtChallengeReward();
    game.wait(10s);
    challengeMgr().BeginLimtChallenge();  // of two tasks he has done the first long ago
    game.wait(1s);
    // The dare must still be open with one of its two tasks done, as a finished one would not show
    // what is tested here.
    REQUIRE_FALSE(challengeMgr().getLimtChallengeTable()->isfinish());
    CHECK(game.shows("panel_toast"));
    game.wait(10s);
    REQUIRE_FALSE(game.shows("panel_toast"));
    app::enterScene("MainScene");
    // Looks every half second for five seconds, because a toast that came and went would be missed
    // by one look at the end.
    for (int i = 0; i < 10; ++i) {
        game.wait(500ms);
        CHECK_FALSE(game.shows("panel_toast"));
    }
}
