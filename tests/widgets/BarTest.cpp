/*
 * Checks the widgets that show time and numbers running: countdown bars, counting numbers and the
 * rows of running jobs. A bar and whatever changes its job hold the same TimeInfo record, so the
 * tests change the record through a timer or the queue manager and then read the bar. Time passes
 * only when a test advances the scheduler or the game, which makes exact texts possible. Widgets
 * that need a screen hang in the root that Shown provides.
 */
#include "app/models/queue/QueueLogic.h"
#include "tests/game/TestGame.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/time/TimerItem.h"
#include "app/views/LoadingBar/TimeLBMainWidget.h"
#include "app/views/widget/NumJump.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "proto/AllianceBasePB.pb.h"
#include "proto/AllianceHelp.pb.h"

using namespace std::chrono_literals;

namespace {

Node& freshRoot()
{
    useScreen(std::make_unique<Screen>());
    return screen().root();
}

// Puts a new screen in place for one test and takes it away at the end. It is declared after the
// scheduler or the TestGame, so the screen with its widgets goes before the game does.
struct Shown {
    ~Shown() { useScreen(nullptr); }
    Node& root = freshRoot();
};

// The record has the fixed id 7, by which a help list can name the same job.
TimeInfoPtr countdown(std::int64_t remaining, std::int64_t interval, QueueType kind = QueueType::TechProQue)
{
    auto timeInfo = std::make_shared<TimeInfo>();
    timeInfo->set_timeid(7);
    timeInfo->set_queuecate(kind);
    timeInfo->set_remaining(remaining);
    timeInfo->set_interval(interval);
    return timeInfo;
}

} // namespace

TEST_CASE("a countdown bar reads the shared record, and tells its end once")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    const Shown shown;
    // With 3 of 4 seconds left, one quarter is over: 25 percent.
    const TimeInfoPtr timeInfo = countdown(3, 4);
    TimerItem timer;
    timer.start(timeInfo);
    auto& bar = shown.root.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = timeInfo});
    int finished = 0;
    bar.addLBFinishEventListener([&] {
        ++finished;
        // The bar leaves the tree from within its own call, so the code that tells the end has to
        // bear that. From here on the test may not touch bar.
        bar.remove();
    });
    CHECK(bar.lab_countdown->text() == "00:00:03");
    CHECK(bar.progressbar->percent() == 25);
    scheduler().advance(1100ms);
    CHECK(bar.lab_countdown->text() == "00:00:02");
    // Goes well past the end, at 6.1 seconds in all for a job of 3, to show that the end isn't
    // told again.
    scheduler().advance(5s);
    CHECK(finished == 1);
}

TEST_CASE("a bar follows its job through a speed-up to the end")
{
    constexpr int oneHour = 46200;
    TestGame game;
    const Shown shown;
    game.give(oneHour, 100);
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    cityMgr.UpgradeBuilding(game.castle, ProductionMode::PM_Resources);
    game.advance(1s);
    const TimeInfoPtr job = cityMgr.GetCurrentCityItem()->GetBuilding(game.castle)->timeInfo();
    // The job must be running before its time is read, hence the second that passes after the
    // order.
    const std::int64_t before = job->remaining();
    auto& bar = shown.root.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = job});
    int finished = 0;
    bar.addLBFinishEventListener([&] { ++finished; });

    auto& queues = timeQueueMgr();
    queues.SpeedUp(job->timeid(), oneHour, 1);
    game.advance(2s);
    // Two seconds have passed, so a drop of more than 600 can only come from the speed-up.
    CHECK(job->remaining() < before - 600);
    CHECK(bar.lab_countdown->text() == functionCommon::getTimeStringBySeconds(job->remaining()));
    CHECK(finished == 0);

    // These are the other 99 of the 100 given above, far more than one, which left the job
    // unfinished.
    queues.SpeedUp(job->timeid(), oneHour, 99);
    game.advance(2s);
    CHECK(finished == 1);
}

TEST_CASE("what a countdown bar shows")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    struct Case {
        std::int64_t remaining, interval;
        float percent;
        std::string text;
    };
    // With 2 of 3 left a third is over, shown as a whole 33. 90061 seconds are 86400 + 3600 + 60 +
    // 1, one of each unit. The edges follow: more time left than the interval has, an interval of
    // 0, which still counts as full, and a negative rest, which shows no text.
    for (const Case& each : {Case{2, 3, 33, "00:00:02"}, Case{0, 3600, 100, "00:00:00"}, Case{90061, 90061, 0, "1d 01:01:01"},
                             Case{150, 100, 50, "00:02:30"}, Case{0, 0, 100, "00:00:00"}, Case{-1, 10, 0, ""}}) {
        CAPTURE(each.remaining);
        // The bar hangs in no tree and no time passes, so both values have to be right as soon as
        // it is made.
        const TimeLoadingBarBase bar({.timeInfo = countdown(each.remaining, each.interval)});
        CHECK(bar.progressbar->percent() == each.percent);
        CHECK(bar.lab_countdown->text() == each.text);
    }
}

TEST_CASE("a number counts to its target in less than a second, and a newer target wins")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    NumJump number(1000);
    number.refresh(2000);
    // No time has passed yet: refresh() itself makes the first step.
    CHECK(number.text() == "1,061");
    scheduler().advance(690ms);
    CHECK(number.text() == "1,969");
    scheduler().advance(20ms);
    CHECK(number.text() == "2,000");

    // The count to a million is broken off after 200 ms. The new one has its full time from the
    // second refresh, and the last 5 seconds show that the old one doesn't write over it.
    number.refresh(1000000);
    scheduler().advance(200ms);
    number.refresh(500);
    scheduler().advance(700ms);
    CHECK(number.text() == "500");
    scheduler().advance(5s);
    CHECK(number.text() == "500");
}

TEST_CASE("a running job offers what helps most, and calls for new rows when it becomes free")
{
    TestGame game;
    const Shown shown;
    const auto rowFor = [&](Queue queue) -> TimeLBMainWidget& {
        return shown.root.add<TimeLBMainWidget>(std::move(queue), TimeLBMainWidget::SpeedUp{});
    };
    std::int64_t freeTime = 0;
    // Looks for the longest rest that still counts as free, so the test holds whatever that limit
    // is. It needs a limit to exist, or the loop wouldn't end.
    while (QueueLogic::CheckQueueIsFreeByTime(freeTime + 1))
        ++freeTime;
    // Starts 4 seconds above the limit. The two waits below use up 2.1 of them, so the job isn't
    // free yet while the help is tested; the last 3 seconds carry it past the limit.
    const TimeInfoPtr building = countdown(freeTime + 4, 10000, QueueType::BuildingProQue);
    TimerItem timer;
    timer.start(building);
    auto& row = rowFor({.timeInfo = building, .queueType = QueueType::BuildingProQue});
    // Looks the picture up anew at each call, as the row changes it while the job runs.
    const auto sign = [&] { return row.btn_state->get<Image>("img_state").frame()->name; };
    CHECK(sign() == "sign_speed_up");

    tutorial::AllianceBasePB member;
    member.mutable_playerinfo()->set_pid(playerMgr().GetPlayerid());
    member.mutable_playerinfo()->set_aid(1);
    game.server.push(CMD_GAME_ALLIANCE, answerOf(CTS_ALLIANCE_GET_PLAYERINFO), member);
    game.advance(1100ms);
    CHECK(sign() == "sign_account_multiple");
    // Membership of an alliance made asking for help the best offer. Once this job's id is in the
    // list of those asked for, there is nothing more to ask, and the speed-up comes back.
    tutorial::AllianceHelpListPB asked;
    asked.add_helplist()->set_timeid(building->timeid());
    game.server.push(CMD_ALLIANCE_MODULE, answerOf(CTS_ALLIANCE_REQUEST_HELP_LIST), asked);
    game.advance(1s);
    CHECK(sign() == "sign_speed_up");

    int calls = 0;
    const Listener listening = gViewEvent.addEventListener<event_free>([&](const event_free&) { ++calls; });
    game.advance(3s);
    CHECK(calls > 0);
    CHECK(sign() == "sign_speed_up");  // this very row doesn't change any more
    // The same record in a new row gives the free button, so whoever hears event_free has to build
    // its rows again.
    CHECK(rowFor({.timeInfo = building, .queueType = QueueType::BuildingProQue}).btn_state->title() == "Free");
}
