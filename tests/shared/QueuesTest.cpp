/*
 * Checks how the battle list and the schedule of notifications read the jobs in the queues. Two
 * sources in this file hand out copies of vectors, which a test fills before it asks and clears
 * right after. The schedule is asked for its entries directly; nothing is handed to a device.
 */
#include "app/constant/WholeDefineMap.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/push/PushSchedule.h"
#include "app/models/queue/QueueLogic.h"
#include "proto/ArmyPB.pb.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

#include <algorithm>

namespace {

QueueJob march(int cate, std::int64_t remaining)
{
    // The time info points into the record and shares its ownership, so it stays valid as long as
    // the job is kept, even if the other pointer goes.
    const auto record = std::make_shared<tutorial::BattleQueuePB>();
    record->set_cate(cate);
    record->mutable_timeinfo()->set_remaining(remaining);
    return {.timeInfo = {record, record->mutable_timeinfo()}, .march = record};
}

std::vector<QueueJob> marches, crafts;  // empty for all other tests
const QueueJobs marchJobs{QueueType::MarchQue, [] { return marches; }};
const QueueJobs craftJobs{QueueType::EquipMergeProQue, [] { return crafts; }};

} // namespace

TEST_CASE("troops that camp in the field are listed like those on their way")
{
    // Three go in and two come out: the camp counts although nothing remains of its time, and the
    // one of the error kind is left out although it has 50 left.
    marches = {march(BattleQueue_Cate::BattleQueue_BeStationed, 0), march(BattleQueue_Cate::BattleQueue_Battle, 50),
               march(BattleQueue_Cate::BattleQueue_Err, 50)};
    const auto listed = QueueLogic::GetBattleTimeQueue();
    // Cleared before the first REQUIRE, because a failing one leaves the test at once and the jobs
    // would stay for the tests after it.
    marches.clear();
    REQUIRE(listed.size() == 2);
    CHECK(listed[0].cate == BattleQueue_Cate::BattleQueue_BeStationed);
    CHECK(listed[0].timeInfo->queuecate() == QueueType::MarchQue);
}

TEST_CASE("a notification tells of the next day's quests, unless the player has switched it off")
{
    TestGame game;
    const auto news = [] {
        const auto kinds = PushSchedule::getPushListAndName();
        const auto kind = std::ranges::find(kinds, "dailytaskrefresh", &PushSchedule::Kind::name);
        REQUIRE(kind != kinds.end());
        REQUIRE(kind->entries.size() == 1);
        return kind->entries.front().needPush;
    };
    CHECK(news());
    playerMgr().SetPushData(PushType::PushDailyTaskRefresh, false);
    game.advance(std::chrono::seconds{1});
    CHECK_FALSE(news());
}

TEST_CASE("two more reminders are ready for whoever hands them over: a piece from the forge, and ten o'clock")
{
    TestGame game;
    // The helper for marches serves here just to make a job with 50 left; the reel is what makes
    // it a piece from the forge.
    crafts = {march(0, 50)};
    crafts.front().reelID = 102019;
    const auto forge = PushSchedule::getForgePush();
    crafts.clear();
    REQUIRE(forge.entries.size() == 1);
    CHECK(forge.entries.front().remaining == 50);
    CHECK(forge.entries.front().needPush);

    const auto daily = PushSchedule::getDailyPushTime().entries.front();
    // The entry holds a distance, not a time of day. Added to the game's wall clock it gives the
    // moment, which is then read in local time.
    const std::time_t moment = std::chrono::system_clock::to_time_t(engine::scheduler().clock().wall()) + daily.remaining;
    CHECK(std::localtime(&moment)->tm_hour == 10);
    CHECK(std::localtime(&moment)->tm_min == 0);
    // At nine o'clock 3600 would be right. At ten sharp it is 86400 and not 0, since the next ten
    // o'clock is meant.
    CHECK((0 < daily.remaining && daily.remaining <= 86400));
    CHECK(PushSchedule::getDailyPushTime(true).entries.front().remaining == 60);
}
