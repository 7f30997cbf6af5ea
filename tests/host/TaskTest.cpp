/*
 * Plays through main tasks, quests, the gift for time online and timed challenges, mostly by the
 * messages that a player sends. The helpers that ask return the host's answer, whose error field
 * is 0 when it agreed. Where playing would take too long, a test changes the host's state directly
 * through perform, and long waits are virtual time that goes by in pass. The steps of a test can't
 * be reordered, since a claim or refusal builds on the state that earlier ones left.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "host/buff/Buffs.h"
#include "host/task/Deeds.h"
#include "proto/GameTask.pb.h"
#include "proto/QuestPB.pb.h"
#include "proto/SingleDataPB.pb.h"

using namespace std::chrono_literals;

namespace {

constexpr int firstTask = 60000, secondTask = 60001;  // the castle's levels 2 and 3

// Writes the level straight into the building's row, so nothing is built, paid or waited for.
void raiseCastle(TestCity& city, int lv)
{
    city.host->perform(city.player.id, [lv](Request& request) {
        request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind = 20000", lv, request.player);
    });
}

tutorial::GroupTaskPB claim(TestCity& city, int task)
{
    tutorial::TaskPB wish;
    wish.set_taskid(task);
    return city.player.ask<tutorial::GroupTaskPB>(CMD_GAME_TASK, CTS_TASK_CLAIM_PRIZE, wish);
}

tutorial::QuestCatePB quests(TestCity& city, int cate)
{
    tutorial::QuestCatePB wish;
    wish.set_cate(cate);
    return city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_GET_QUESTLIST, wish);
}

tutorial::LimitChallengePB challenge(TestCity& city, int question)
{
    return city.player.ask<tutorial::LimitChallengePB>(CMD_GAME_TASK, question, tutorial::LimitChallengePB{});
}

} // namespace

TEST_CASE("a main task is claimed once, and the next one opens with what is reached already")
{
    TestCity city{FirstCity::New};
    city.player.ask<tutorial::GroupTaskPB>(CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, tutorial::GroupTaskPB{});
    CHECK(claim(city, firstTask).error() == ErrDefine::Task_Status_Error);
    // Level 3 meets both tasks at once: the first asks for 2 and the second for 3. That is why the
    // second must come back as finished already in the answer to the first claim.
    raiseCastle(city, 3);
    const double gold = city.owned(objectCateID::GOLD);
    const auto next = claim(city, firstTask);
    CHECK(next.error() == 0);
    CHECK(city.owned(objectCateID::GOLD) > gold);
    REQUIRE(next.taskgroup_size() > 0);
    CHECK(next.taskgroup(0).taskid() == secondTask);
    CHECK(next.taskgroup(0).status() == EmpireTaskStates::FinishQuest);
    // The castle is still above level 2, so the refusal must come from the claim made before; it
    // keeps the prize from being paid twice.
    CHECK(claim(city, firstTask).error() == ErrDefine::Task_Status_Error);
}

TEST_CASE("a grown city doesn't begin with a hundred claims")
{
    TestCity city;
    const auto tasks = city.player.ask<tutorial::GroupTaskPB>(CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, tutorial::GroupTaskPB{});
    CHECK(tasks.taskgroup_size() > 5);
    for (const auto& task : tasks.taskgroup())
        CHECK(task.status() == EmpireTaskStates::PendingQuest);
}

TEST_CASE("whoever finishes quests at once gets one new list of a kind a day, and a refusal costs nothing")
{
    TestCity city;
    // The buff lasts 48 hours so that it still holds after the 24 hours that pass at the end.
    city.host->perform(city.player.id, [](Request& request) {
        Goods{request}.change(objectCateID::VIP_EXP, 40'000);
        buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::VipActiveBuff, 1}}, 48h);
    });
    city.give(objectCateID::GOLD, 10'000);
    struct Case {
        int cate, change;
    };
    for (const Case& one :
         {Case{objectCateID::DAILY_TASK, CTS_REFRESH_DAILY_QUESTLIST}, {objectCateID::ALLIANCE_TASK, CTS_REFRESH_ALLIANCE_QUESTLIST}}) {
        CAPTURE(one.cate);
        tutorial::SingleDataPB forGold;
        forGold.set_value(1);
        const auto changed = [&] { return city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, one.change, forGold); };
        const auto finishAll = [&] {
            return city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_AUTO_COMPLETE_QUESTLIST, quests(city, one.cate)).err();
        };
        CHECK(finishAll() == 0);
        CHECK(changed().questlist_size() > 5);
        CHECK(finishAll() == 0);
        // The gold is read after the granted change, which may have cost some, and just before the
        // one to be refused.
        const double gold = city.owned(objectCateID::GOLD);
        const auto refused = changed();
        CHECK(refused.err() == ErrDefine::Err_No_Tries);
        CHECK(refused.questlist().empty());
        CHECK(city.owned(objectCateID::GOLD) == gold);
    }
    // pass goes in steps of 3 seconds, so a day takes 28,800 turns; the player listens after each,
    // and the line stays alive.
    city.pass(24h);
    CHECK(city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_REFRESH_DAILY_QUESTLIST, tutorial::SingleDataPB{}).err() !=
          ErrDefine::Err_No_Tries);
}

TEST_CASE("one daily quest runs at a time, and pays when it has ended")
{
    TestCity city;
    const auto list = quests(city, objectCateID::DAILY_TASK);
    REQUIRE(list.questlist_size() > 1);
    const auto start = [&](int place) {
        return city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_START_DAILY_QUEST, list.questlist(place));
    };
    const auto collect = [&] { return city.player.ask<tutorial::QuestCatePB>(CMD_QUEST_MODULE, CTS_GET_DAILY_REWARD, list.questlist(0)); };
    CHECK(start(0).questlist(0).state() == TaskStates::Starting);
    CHECK(start(1).err() == ErrDefine::Err_Quest);
    CHECK(collect().err() == ErrDefine::Err_Quest);
    // The second quest is refused again here, but the refusal still carries the time left for the
    // one that runs. One second more puts the clock past its end.
    city.pass(std::chrono::seconds{start(1).timeinfo().interval()} + 1s);
    const auto paid = collect();
    CHECK(paid.err() == 0);
    CHECK(paid.rewardquestid() == list.questlist(0).questid().objectid());
    CHECK(paid.questlist_size() == list.questlist_size() - 1);
}

TEST_CASE("the gift for who stays waits while the player is away")
{
    TestCity city;
    const auto left = [&] { return quests(city, objectCateID::ONLINE_TASK).timeinfo().interval(); };
    const auto before = left();
    REQUIRE(before > 0);
    city.player.net().close();
    // The time away is longer than the whole wait: with 300 seconds left, 360 pass. If they
    // counted, the gift would be ready after the next login.
    city.pass(std::chrono::seconds{before + 60});
    REQUIRE(city.player.login() == 0);
    CHECK(quests(city, objectCateID::ONLINE_TASK).questlist(0).state() == TaskStates::Starting);
    city.pass(std::chrono::seconds{before + 5});
    CHECK(quests(city, objectCateID::ONLINE_TASK).questlist(0).state() == TaskStates::Collect);
}

TEST_CASE("a wait for yesterday's gift brings none today")
{
    TestCity city;
    const auto wait = std::chrono::seconds{quests(city, objectCateID::ONLINE_TASK).timeinfo().interval()};
    city.player.net().close();
    const HostTime now = city.ask([](Request& request) { return request.now; });
    // Brings the clock to about 10 seconds before the host's day ends: with 7200 seconds left of
    // it, 7190 pass. The wait then begins today and ends tomorrow, provided it is longer than what
    // is left of the day.
    city.pass(std::chrono::duration_cast<std::chrono::seconds>(std::chrono::ceil<std::chrono::days>(now) - now) - 10s);
    REQUIRE(city.player.login() == 0);
    CHECK(quests(city, objectCateID::ONLINE_TASK).questlist(0).state() == TaskStates::Starting);
    city.pass(wait + 1s);
    CHECK(quests(city, objectCateID::ONLINE_TASK).questlist(0).state() == TaskStates::Starting);
}

TEST_CASE("a challenge that is won in time pays, and the next one follows")
{
    TestCity city{FirstCity::New};
    const auto first = challenge(city, CTS_REQUEST_LIMIT_CHALLENGE);
    CHECK(challenge(city, CTS_GET_CHALLENGE_REWARD).err() == ErrDefine::Task_Status_Error);
    CHECK(challenge(city, CTS_BEGIN_LIMIT_CHALLENGE).err() == 0);
    city.host->perform(city.player.id, [](Request& request) {
        // The row is put in directly and not by a player's order, so a deed is counted after it to
        // make the host look at the challenge again.
        request.db().run("INSERT INTO building (player, kind, private, lv, tag) VALUES (?, 21000, 1, 1, 2003)", request.player);
        deeds::count(request, CountedDeed::chestOpened);  // somebody looks
    });
    city.turn();
    CHECK(challenge(city, CTS_REQUEST_LIMIT_CHALLENGE).isfinish());
    const auto next = challenge(city, CTS_GET_CHALLENGE_REWARD);
    CHECK(next.err() == 0);
    CHECK(next.id() == first.id() + 1);
}
