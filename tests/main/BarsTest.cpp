/*
 * Checks two parts of the main screen: the bars of running jobs and the effects that celebrate a
 * rise of power. The jobs are made up here: the registered source builds its list from the counter
 * jobs whenever it is asked, and setJobs() changes that counter and then announces it.
 */
#include "tests/main/MainScreen.h"

#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/views/main/PowerChangeParticleNew.h"

using namespace std::chrono_literals;

namespace {

// Shared by the tests of the file, so a test that counts jobs sets it to 0 before its game begins.
int jobs = 0;
const QueueJobs quests(QueueType::DailyQuestProQue, [] {
    std::vector<QueueJob> all;
    for (int i = 0; i < jobs; ++i) {
        auto time = std::make_shared<TimeInfo>();
        time->set_remaining(1000 + i);
        time->set_timeid(i + 1);
        all.push_back({.timeInfo = time});
    }
    return all;
});

void setJobs(TestScreen& game, int count)
{
    // Compares with the old count, so it has to come before the assignment. Going from 5 to 20 is
    // ADD, from 20 to 0 is REMOVE.
    const auto type = count < jobs ? OperateType::REMOVE : OperateType::ADD;
    jobs = count;
    timeQueueMgr().dispatchQueueEvent(type, QueueType::DailyQuestProQue, 1);
    game.wait(200ms);
}

int powerEffects()
{
    int count = 0;
    for (const auto& child : screen().scene()->children())
        count += dynamic_cast<const PowerChangeParticleNew*>(child.get()) != nullptr;
    return count;
}

} // namespace

TEST_CASE("two running jobs are seen, more unfold, and fifteen at most")
{
    jobs = 0;
    TestScreen game;
    CHECK_FALSE(game.shows("btn_hide"));
    setJobs(game, 1);
    CHECK(game.shows("row_1"));
    CHECK_FALSE(game.shows("btn_hide"));
    setJobs(game, 5);
    CHECK_FALSE(game.shows("row_3"));
    // Two of the five are shown while folded, which leaves 3.
    CHECK(game.text("btn_change") == textOf("more", {{"count", 3}}));
    game.tap("btn_change");
    game.wait(200ms);
    CHECK(game.shows("row_5"));
    CHECK(game.text("btn_change") == textOf("close"));
    game.tap("btn_change");
    CHECK_FALSE(game.shows("row_3"));
    setJobs(game, 20);
    // Of 20 jobs 15 count, and two of these are shown already: 15 - 2 = 13.
    CHECK(game.text("btn_change") == textOf("more", {{"count", 13}}));

    // On this lower screen the unfolded rows don't all fit, so the last one has to be dragged into
    // view.
    screen().resize({640, 960});
    game.tap("btn_change");
    game.wait(200ms);
    CHECK_FALSE(game.shows("row_15"));
    game.drag("row_5", {0, -300});
    game.wait(1s);
    CHECK(game.shows("row_15"));
    game.tap("btn_change");

    game.tap("btn_hide");
    game.wait(600ms);
    CHECK_FALSE(game.shows("row_1"));
    CHECK(game.shows("btn_hide"));
    setJobs(game, 0);
    CHECK_FALSE(game.shows("btn_hide"));
}

TEST_CASE("each rise of power is celebrated in its turn, a loss isn't")
{
    TestScreen game;
    game.give(objectCateID::POWER, 1000);
    game.give(objectCateID::POWER, 500);
    CHECK(powerEffects() == 1);
    // The first effect is gone after 2.9s and the second is there at 3.1s, so they don't overlap.
    game.wait(2900ms);
    CHECK(powerEffects() == 0);
    game.wait(200ms);
    CHECK(powerEffects() == 1);
    CHECK(game.text("lab_gain") == "500");
    // Lets the second effect end, so that the 0 below speaks of the loss alone.
    game.wait(4s);
    game.give(objectCateID::POWER, -500);
    CHECK(powerEffects() == 0);
}
