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
    const auto record = std::make_shared<tutorial::BattleQueuePB>();
    record->set_cate(cate);
    record->mutable_timeinfo()->set_remaining(remaining);
    return {.timeInfo = {record, record->mutable_timeinfo()}, .march = record};
}

std::vector<QueueJob> marches;  // empty for all other tests
const QueueJobs marchJobs{QueueType::MarchQue, [] { return marches; }};

} // namespace

TEST_CASE("troops that camp in the field are listed like those on their way")
{
    marches = {march(BattleQueue_Cate::BattleQueue_BeStationed, 0), march(BattleQueue_Cate::BattleQueue_Battle, 50),
               march(BattleQueue_Cate::BattleQueue_Err, 50)};
    const auto listed = QueueLogic::GetBattleTimeQueue();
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
    gModuleMgr.sharedMgr<PlayerMgr>().SetPushData(PushType::PushDailyTaskRefresh, false);
    game.advance(std::chrono::seconds{1});
    CHECK_FALSE(news());
}
