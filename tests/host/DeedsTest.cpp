/*
 * Checks how progress towards a task's target is found. Some targets read counters that
 * deeds::count has raised, others look at the present state of the world, and spent gold is booked
 * when goods change. The cases cause something, then compare what Progress answers for a target.
 */
#include "TestCity.h"

#include "app/constant/BuildCate.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "host/event/Calendar.h"
#include "host/task/Deeds.h"
#include "proto/GrowPlanPB.pb.h"

namespace {

// A new Progress is made for each question, so what an earlier one may have read can't hide a
// change.
std::int64_t progress(TestCity& city, TaskTarget target)
{
    return city.ask([&](Request& request) { return Progress{request}.of(target); });
}

} // namespace

TEST_CASE("deeds are counted by what was done to whom, and targets may ask for one, a colour, an arms type or any")
{
    constexpr int spearmen = 80000, archers = 80001, elites = 81000, white = 210;
    TestCity city;
    city.host->perform(city.player.id, [&](Request& request) {
        deeds::count(request, TaskClass::PRODUCE_ARMY, 10, 0, spearmen);
        deeds::count(request, TaskClass::PRODUCE_ARMY, 5, 0, spearmen);
        deeds::count(request, TaskClass::PRODUCE_ARMY, 7, 0, archers);
        deeds::count(request, TaskClass::PRODUCE_ARMY, 3, 0, elites);
        deeds::count(request, CountedDeed::chestOpened);
    });
    // The spearmen's two entries add up, 10 + 5 = 15. The colour adds the 7 archers for 22, the
    // arms type adds the 3 elites instead for 18, and 0 takes all 25.
    CHECK(progress(city, {TaskClass::PRODUCE_ARMY, 0, spearmen, 1}) == 15);
    CHECK(progress(city, {TaskClass::PRODUCE_ARMY, 0, white, 1}) == 22);
    CHECK(progress(city, {TaskClass::PRODUCE_ARMY, 0, TroopLT::GetTroopType(spearmen), 1}) == 18);
    CHECK(progress(city, {TaskClass::PRODUCE_ARMY, 0, 0, 1}) == 25);
    CHECK(progress(city, {TaskClass::FINISH_COUNT, static_cast<int>(CountedDeed::chestOpened), 0, 1}) == 1);
    CHECK(progress(city, {TaskClass::FINISH_COUNT, static_cast<int>(CountedDeed::allyHelped), 0, 1}) == 0);
}

TEST_CASE("what stands in the world is looked up, so nothing has to be counted for it")
{
    TestCity city;
    CHECK(progress(city, {TaskClass::EVENT_LEVEL, 0, Build_Cate::Build_Castle, 1}) > 1);
    // Already 1 in a new city, although no deed was counted here.
    CHECK(progress(city, {TaskClass::KILL_MONSTER, 0, 31000, 1}) == 1);
    CHECK(progress(city, {TaskClass::BUILDING_COUNT, 0, Build_Cate::Build_Farm, 1}) > 0);
}

TEST_CASE("gold counts when it is spent, not when it is gained")
{
    TestCity city;
    const TaskTarget spent{TaskClass::COLLECT_GOOD, objectCateID::GOLD, 0, 1};
    const auto before = progress(city, spent);
    city.give(objectCateID::GOLD, 100);
    city.give(objectCateID::GOLD, -30);
    // Of +100 and -30 only the loss counts, and it counts as 30 spent.
    CHECK(progress(city, spent) == before + 30);

    // What comes home with interest was never spent.
    calendar::openNow(Season::GrowthPlan);
    city.give(objectCateID::GOLD, 300);
    tutorial::GrowPlanData week;
    week.set_shopid(255402);
    const double gold = city.owned(objectCateID::GOLD);
    REQUIRE(city.player.ask<tutorial::GrowPlanListPB>(CMD_SHOP_MODULE, CTS_REQUEST_ADD_PLAN, week, CTS_REQUEST_ADD_PLAN + 1).err() == 0);
    // The plan takes 300 gold out of the purse, yet the amount spent stays at 30 above the start.
    CHECK(city.owned(objectCateID::GOLD) == gold - 300);
    CHECK(progress(city, spent) == before + 30);
}
