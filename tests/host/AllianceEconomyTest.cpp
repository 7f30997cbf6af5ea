/*
 * Exercises what a host keeps and does for alliances, seen from the players' side. Most tests
 * begin with a Member, a TestCity whose player has joined the big alliance lords; others found an
 * alliance or add further players on the same host. Requests go out as protobuf messages through
 * ask, while code that needs the host's own state runs as a Request through perform or city.ask.
 * Time is moved by pass and turn, and messages sent to other players are picked up by listen.
 * Results are then checked as error codes, goods owned or rows in the database, so a test has to
 * let time move and listen before it looks.
 */
#include "TestCity.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/technology/HostResearch.h"
#include "proto/AllianceHelp.pb.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/AllianceMessageBoardPB.pb.h"
#include "proto/AllianceShopPB.pb.h"
#include "proto/AllianceTechnologyPB.pb.h"
#include "proto/AllianceWelfarePB.pb.h"
#include "proto/QuestPB.pb.h"
#include "tests/game/Nonsense.h"

#include <algorithm>
#include <deque>

using namespace std::chrono_literals;
using namespace tutorial;

namespace {

constexpr int loyalty = objectCateID::LOYAL_POINT, medals = objectCateID::MEDAL_OF_HONOR;
constexpr std::int64_t lords = people::playersOfServer + people::firstAlliance + 1;  // an alliance that takes everybody

// A player among lords whom nobody plays.
struct Member : TestCity {
    // A Member is in lords as soon as it is built; a refusal ends the test there, since nothing
    // after it would mean much.
    Member() { join(); }

    void join() { REQUIRE(enter(lords) == 0); }
    // Calls admit on the host directly and hands back its error code, 0 for success, so that join
    // can insist on it.
    int enter(std::int64_t aid)
    {
        return ask([=](Request& request) { return alliances::admit(request, request.player, aid); });
    }
    // The answer is dropped; the tests see that he has left by what changes afterwards, such as a
    // lost bonus or a refused gift.
    void quit() { player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_QUIT, AllianceBasePB{}); }
    // Writes the post straight into the row, with no vote or order. It changes nothing for a
    // player who is in no alliance, because then there is no row to update.
    void setPost(int post)
    {
        host->perform(player.id,
                      [=](Request& request) { request.db().run("UPDATE alliance_member SET post = ? WHERE player = ?", post, request.player); });
    }

    // Starts a piece of research lasting as long as the caller likes, on the first technology
    // there is. What comes back is the id of the due entry, the same number that a request for
    // help carries as its timeid and that due::find takes.
    std::int64_t study(HostTime length)
    {
        return ask([=](Request& request) {
            technology::open(request);
            const HostResearch research{request};
            return due::begin(request, QueueType::TechProQue, length, research.all().front().id);
        });
    }

    AllianceHelpListPB friends() { return player.ask<AllianceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_HELP_LIST, AllianceHelpListPB{}); }
    // The answer is awaited under the number of the help list, not of the accepting. So the result
    // is the list as it stands after helping, and its size says who is still waiting.
    AllianceHelpListPB help(const AllianceHelpListPB& chosen)
    {
        return player.ask<AllianceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, chosen, answerOf(CTS_GET_ALLIANCE_HELP_LIST));
    }
    AllianceTechnologyClassListPB research()
    {
        return player.ask<AllianceTechnologyClassListPB>(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY, AllianceTechnologyClassListPB{});
    }
    // Returns the error code, 0 if the gift was taken. One call is one gift, so tests that want a
    // level call it in a loop.
    int donate(int technology, int kind = DonateType::Donate_Resource)
    {
        AllianceTechnologyDonatePB wish;
        wish.set_tecid(technology);
        wish.set_donatetype(kind);
        return player.ask<AllianceTechnologyDonatePB>(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, wish).err();
    }
    AllianceGiftListPB gifts() { return player.ask<AllianceGiftListPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA, AllianceGiftListPB{}); }
    int open(const AllianceGiftDataPB& gift)
    {
        AllianceGiftPB wish;
        wish.set_index(gift.index());
        return player.ask<AllianceGiftPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_GET_ALLIANCE_GIFT, wish).err();
    }
    AllianceWelfarePB chests() { return player.ask<AllianceWelfarePB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WELFARE_DATA, AllianceWelfarePB{}); }
    // A chest is asked for with a whole welfare message in which just the index of one reward is
    // filled in. The overload is chosen by the type of the entry: gifts go one way, chests the
    // other.
    int open(const WelfareRewardPB& chest)
    {
        AllianceWelfarePB wish;
        wish.mutable_activenesspb()->add_reward()->set_index(chest.index());
        return player.ask<AllianceWelfarePB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_REQUEST_WRLFARE_REWARD, wish).err();
    }
    // One message serves several questions: the key is the good, the value how many. Looking at
    // the shop needs neither and marking needs no count, hence the zeros.
    AllianceShopPB shop(int question, int good = 0, std::int64_t count = 0)
    {
        AllianceShopPB wish;
        wish.mutable_item()->set_key(good);
        wish.mutable_item()->set_value(count);
        return player.ask<AllianceShopPB>(CMD_ALLIANCE_MODULE, question, wish);
    }
    int trade(int good, std::int64_t count = 1) { return shop(CTS_GET_ALLIANCE_SHOP_ITEM, good, count).err(); }
    // Counts a deed as done without doing it, which feeds the tasks and chests that watch for it.
    // The numbers go to deeds::count in the same order: how much, which goods, which object.
    void act(TaskClass kind, double number = 1, int goods = 0, int object = 0)
    {
        host->perform(player.id, [=](Request& request) { deeds::count(request, kind, number, goods, object); });
    }
};

constexpr int carpenters = 49215;  // construction speed
constexpr int drill = 49202;       // of the second class

}

TEST_CASE("friends lend a hand by themselves, as often as the castle allows")
{
    Member city;
    const std::int64_t work = city.study(10h);
    // What is left is the end of the due entry minus the host's time. It shrinks both when time
    // passes and when a hand moves the end forward, so the bounds below must allow for the time
    // passed.
    const auto left = [&] {
        return city.ask([=](Request& request) {
            return std::chrono::duration_cast<std::chrono::seconds>(due::find(request, work)->end - request.now);
        });
    };
    AllianceRequestHelpPB wish;
    wish.set_timeid(work);
    const auto ask = [&] { return city.player.ask<AllianceRequestHelpPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish).err(); };
    CHECK(ask() == 0);
    CHECK(ask() == ErrDefine::Err_Asked_Already);
    const auto before = left();
    city.pass(9s);
    constexpr auto hand = 6min;  // a hundredth of ten hours
    // Nine seconds pass and one hand of 360 takes the loss to about 369 seconds, between 360 and
    // 380. Two hands would overshoot the upper bound.
    CHECK(before - left() >= hand);
    CHECK(before - left() < hand + 20s);
    city.pass(10min);
    // By now 609 seconds have gone by. With one hand that makes 969, short of the 1080 asked for
    // here, so more hands must have followed the first.
    CHECK(before - left() > 3 * hand);
}

TEST_CASE("members help each other: one asks, the other sees it and lends a hand, and is thanked")
{
    Member city;
    TestPlayer ben{city, "ben"};
    TestPlayer cleo{city, "cleo"};  // has no time
    // Both must be logged in on the same host and in the same alliance as the one who asks, or no
    // list would reach them.
    for (TestPlayer* const other : {&ben, &cleo}) {
        REQUIRE(other->login() == 0);
        REQUIRE(city.ask(other->id, [](Request& request) { return alliances::admit(request, request.player, lords); }) == 0);
    }
    const std::int64_t work = city.study(1h);
    AllianceRequestHelpPB wish;
    wish.set_timeid(work);
    city.player.ask<AllianceRequestHelpPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish);
    city.turn();
    ben.listen();
    const auto told = ben.all<AllianceHelpListPB>(answerOf(CTS_GET_ALLIANCE_HELP_LIST));
    REQUIRE_FALSE(told.empty());
    // The newest list counts, as older ones may lack the request. The reference points into told,
    // which therefore has to outlive it and the iterator below.
    const auto& wishes = told.back().helplist();
    const auto hers = std::ranges::find(wishes, work, &AllianceHelpDataPB::timeid);
    REQUIRE(hers != wishes.end());

    AllianceHelpListPB chosen;
    *chosen.add_helplist() = *hers;
    ben.ask<AllianceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, chosen, answerOf(CTS_GET_ALLIANCE_HELP_LIST));
    // A single hand is worth 10 loyalty to the helper, which is also why five make 50 in a later
    // test.
    CHECK(city.owned(ben.id, loyalty) == 10);
    city.player.heard.clear();
    city.turn();
    city.player.listen();
    // A hundredth of an hour is only 36 seconds, so help and the turns taken since must together
    // have removed more than a minute.
    CHECK(city.ask([=](Request& request) { return due::find(request, work)->end - request.now; }) < 59min);

    // Judges by the last list cleo has heard, and wants the request in it exactly once. After the
    // work is done or its owner gone, an old list would still show it, so the final check also
    // proves that a new list was sent to her.
    const auto isAsked = [&] {
        city.turn();
        cleo.listen();
        return std::ranges::count(cleo.all<AllianceHelpListPB>(answerOf(CTS_GET_ALLIANCE_HELP_LIST)).back().helplist(), work,
                                  &AllianceHelpDataPB::timeid) == 1;
    };
    CHECK(isAsked());
    // Doctest runs the test case from the top for each subcase, so the hour passing and the
    // leaving never happen in the same run.
    SUBCASE("until it is done")
    {
        city.pass(1h);
    }
    SUBCASE("until she leaves")
    {
        city.quit();
    }
    CHECK_FALSE(isAsked());
}

TEST_CASE("who hops through alliances gets no more help than a faithful member")
{
    Member city;
    const std::int64_t work = city.study(12h);
    AllianceRequestHelpPB wish;
    wish.set_timeid(work);
    const auto left = [&] { return city.ask([=](Request& request) { return due::find(request, work)->end - request.now; }); };
    // Asks, lets half an hour pass and returns what was gained beyond it: the loss of remaining
    // time minus the 30 minutes that went by anyway. The asking itself must succeed both times, so
    // the difference between the two results lies in the help and not in a refusal.
    const auto helped = [&] {
        CHECK(city.player.ask<AllianceRequestHelpPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish).err() == 0);
        const auto before = left();
        city.pass(30min);
        return before - left() - 30min;
    };
    // A hundredth of twelve hours is 7 minutes 12 seconds, so one hand is enough to pass this
    // bound.
    CHECK(helped() > 5min);
    city.quit();
    REQUIRE(city.ask([](Request& request) { return alliances::admit(request, request.player, lords); }) == 0);
    // The same work is asked for again after leaving and returning. The request is taken, yet the
    // hands that have already helped must not help anew.
    CHECK(helped() < 1min);
}

TEST_CASE("whoever comes back may ask for help again if somebody is left who hasn't helped")
{
    TestCity kingdom;
    kingdom.give(objectCateID::GOLD, 1000);
    AllianceBasePB founding;
    founding.set_name("Homecoming");
    founding.set_sign("HOM");
    const std::int64_t aid = kingdom.player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, founding).aid();
    const auto enter = [&](TestPlayer& player) {
        REQUIRE(kingdom.ask(player.id, [=](Request& request) { return alliances::admit(request, request.player, aid); }) == 0);
    };
    TestPlayer ben{kingdom, "ben"}, cleo{kingdom, "cleo"};
    REQUIRE(ben.login() == 0);
    REQUIRE(cleo.login() == 0);
    enter(ben);
    AllianceRequestHelpPB wish;
    // The same steps as Member::study, but run as ben, since study works for the city's own
    // player.
    wish.set_timeid(kingdom.ask(ben.id, [](Request& request) {
        technology::open(request);
        const HostResearch research{request};
        return due::begin(request, QueueType::TechProQue, 2h, research.all().front().id);
    }));
    CHECK(ben.ask<AllianceRequestHelpPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish).err() == 0);
    AllianceHelpListPB chosen;
    // The timeid alone names the request, so the founder can help without having fetched the list
    // first.
    chosen.add_helplist()->set_timeid(wish.timeid());
    kingdom.player.ask<AllianceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, chosen, answerOf(CTS_GET_ALLIANCE_HELP_LIST));

    ben.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_QUIT, AllianceBasePB{});
    enter(ben);
    // An empty answer means that nothing stands in the way of asking; a listed entry is work for
    // which he can't ask again.
    const auto mayAsk = [&] {
        return ben.ask<AllianceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_ALLIANCE_REQUEST_HELP_LIST, AllianceHelpListPB{}).helplist().empty();
    };
    // The founder is the only other member and has already helped, so a new request could bring
    // nothing. Once cleo comes in there is somebody left, and the answer turns.
    CHECK_FALSE(mayAsk());
    enter(cleo);
    CHECK(mayAsk());
}

TEST_CASE("whoever looks finds five friends to help, each once")
{
    Member city;
    const auto friends = city.friends();
    CHECK(friends.helplist_size() == 5);
    AllianceHelpListPB one;
    *one.add_helplist() = friends.helplist(0);
    CHECK(city.help(one).helplist_size() == 4);
    // The full list still holds the friend helped a moment ago. Naming him again must neither fail
    // nor pay: 10 for the first and 40 for the other four make 50, and sending the list a third
    // time adds nothing.
    CHECK(city.help(friends).helplist_size() == 0);
    CHECK(city.owned(loyalty) == 50);
    city.help(friends);
    CHECK(city.owned(loyalty) == 50);
    // Helping is a task of the kind that counts deeds, told apart by the goods field. Five of the
    // ten wanted are reached, so the repeated names weren't counted here either.
    const TaskTarget neighbour{
        .targetClass = TaskClass::FINISH_COUNT, .goods = static_cast<int>(CountedDeed::allyHelped), .object = 0, .targetNum = 10};
    CHECK(city.ask([&](Request& request) { return Progress{request}.of(neighbour); }) == 5);
    city.pass(1h);
    CHECK(city.friends().helplist_size() == 5);
}

TEST_CASE("what an alliance has learnt counts for its members, as long as they are in it")
{
    Member city;
    const auto speed = [&] { return city.ask([](Request& request) { return additionPercentage(request, PropertyAdditionID::Construction); }); };
    const double before = speed();
    // Sixteen gifts lift this technology by one level, which is worth one hundredth and leaves a
    // present for the member.
    for (int i = 0; i < 16; ++i)
        REQUIRE(city.donate(carpenters) == 0);
    const double learnt = speed();
    CHECK(learnt == doctest::Approx(before + 0.01));
    CHECK(city.donate(drill) == ErrDefine::Err_Research_Closed);
    CHECK(city.gifts().giftlist_size() == 1);
    // The level belongs to the alliance, the bonus to being in it. Leaving takes the bonus away at
    // once, and coming back restores it without a new gift.
    city.quit();
    CHECK(speed() == doctest::Approx(before));
    city.join();
    CHECK(speed() == doctest::Approx(learnt));
}

TEST_CASE("what is learnt can be woken for a day, once at a time")
{
    Member city;
    // Puts the technology at level 1 by hand, as its class is still closed to gifts. Without this
    // row waking it would be refused, as it is for the carpenters.
    city.host->perform(city.player.id, [](Request& request) {
        request.db().run("INSERT INTO alliance_research (aid, technology, lv, exp) VALUES (?, ?, 1, 0)", lords, drill);
    });
    const auto attack = [&] { return city.ask([](Request& request) { return additionPercentage(request, 402); }); };
    const auto wake = [&](int technology, ActiveBuffType kind) {
        AllianceTechnologyPB wish;
        wish.set_technologyid(technology);
        wish.set_activebufftype(kind);
        return city.player.ask<AllianceTechnologyPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_ACTIVE_ALLIANCE_TECHNOLOGY, wish).err();
    };
    const double before = attack();
    CHECK(wake(carpenters, ActiveBuffType::ActiveBuff_Normal) == ErrDefine::Err_Research_Closed);
    // Gold comes first and isn't enough; after the loyalty is given the same wish succeeds, so it
    // was loyalty that was wanting.
    city.give(objectCateID::GOLD, 500);
    CHECK(wake(drill, ActiveBuffType::ActiveBuff_Super) == ErrDefine::Err_Not_Enough);
    city.give(loyalty, 20'000);
    CHECK(wake(drill, ActiveBuffType::ActiveBuff_Super) == 0);
    // The price is 15,000: of the 20,000 given, 5,000 remain. The refused attempts before must
    // have cost nothing.
    CHECK(city.owned(loyalty) == 5000);
    CHECK(attack() == doctest::Approx(before + 0.1));
    // The weaker kind is refused too while the stronger one runs; a technology has one waking at a
    // time, whatever its kind.
    CHECK(wake(drill, ActiveBuffType::ActiveBuff_Normal) == ErrDefine::Err_Research_Active);
    city.pass(25h);
    CHECK(attack() == doctest::Approx(before));
}

TEST_CASE("nothing is left of an alliance that was dissolved")
{
    TestCity city;
    city.give(objectCateID::GOLD, 1000);
    AllianceBasePB wish;
    wish.set_name("ShortLived");
    wish.set_sign("SHL");
    const std::int64_t aid = city.player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, wish).aid();
    REQUIRE(aid != 0);
    // Asks the schema itself which alliance tables have an aid column, then keeps those with a row
    // for this alliance. A table added later is thus covered without touching the test, provided
    // its name begins with alliance and the column is called aid. Names can't be bound as
    // parameters, so they are put into the text of the query.
    const auto tablesWithIt = [&] {
        return city.ask([=](Request& request) {
            std::vector<std::string> tables, found;
            for (auto row = request.db().query("SELECT name FROM sqlite_master AS it WHERE type = 'table' AND name LIKE 'alliance%' "
                                               "AND EXISTS (SELECT 1 FROM pragma_table_info(it.name) WHERE name = 'aid')");
                 row.step();)
                tables.push_back(row.get<std::string>(0));
            for (const std::string& table : tables)
                if (request.db().query("SELECT 1 FROM " + table + " WHERE aid = ?", aid).step())
                    found.push_back(table);
            return found;
        });
    };
    // Rows that founding alone wouldn't leave are written by hand, one in each of five tables.
    city.host->perform(city.player.id, [=](Request& request) {
        request.db().run("INSERT INTO alliance_research (aid, technology, lv, exp) VALUES (?, ?, 1, 0)", aid, carpenters);
        request.db().run("INSERT INTO alliance_stock (aid, good, count) VALUES (?, 121009, 1)", aid);
        request.db().run("INSERT INTO alliance_post (aid, player, content, time) VALUES (?, ?, 'Hello?', 0)", aid, request.player);
        request.db().run("INSERT INTO alliance_barred (aid, player) VALUES (?, 5)", aid);
        request.db().run("INSERT INTO alliance_call (aid, content, last) VALUES (?, 'Come!', 0)", aid);
    });
    // Guards the last check: the five written here and at least two from the founding must be
    // seen, or an empty result afterwards would prove nothing.
    CHECK(tablesWithIt().size() >= 7);
    city.player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_DISMISS, AllianceBasePB{});
    CHECK(tablesWithIt().empty());
}

TEST_CASE("nothing is had twice by leaving and coming back")
{
    Member city;
    // Twenty gifts can be made without waiting and the next comes too early. Sixteen were enough
    // for a level, so there is one present and not two.
    for (int i = 0; i < 20; ++i)
        REQUIRE(city.donate(carpenters) == 0);
    CHECK(city.donate(carpenters) == ErrDefine::Err_Too_Early);
    city.act(TaskClass::BUILDING_RISEN);
    city.act(TaskClass::TECHNOLOGY_LEARNED);
    const auto chest = city.chests().activenesspb().reward(0);
    CHECK(city.open(chest) == 0);
    CHECK(city.open(chest) == ErrDefine::Err_CanNot_Receive);
    const double points = city.owned(loyalty), earned = city.owned(medals);
    // This is division of whole numbers, so 12 and not 12.5.
    CHECK(earned == 50 / 4);
    REQUIRE(city.gifts().giftlist_size() == 1);
    // Kept from before he leaves, because afterwards the list no longer shows it. The index must
    // be refused although it was good a moment ago.
    const auto gift = city.gifts().giftlist(0);

    city.quit();
    CHECK(city.open(gift) == ErrDefine::Err_CanNot_Receive);
    city.join();
    // Neither more nor less: leaving takes nothing from the purse, and returning pays nothing a
    // second time.
    CHECK(city.owned(loyalty) == points);
    CHECK(city.owned(medals) == earned);
    CHECK(city.donate(carpenters) == ErrDefine::Err_Too_Early);
    CHECK(city.open(chest) == ErrDefine::Err_CanNot_Receive);
    CHECK(city.gifts().giftlist_size() == 0);
    city.act(TaskClass::BUILDING_RISEN);  // counts once a day
    CHECK(city.owned(medals) == earned);
}

TEST_CASE("whatever counts what a player has done outlives his leaving and coming back")
{
    Member city;
    city.give(objectCateID::GOLD, 10'000);
    city.give(loyalty, 100'000);
    const auto beg = [&] {
        ResourceHelpPB wish;
        wish.add_resourceidlist(objectCateID::WOOD);
        return city.player.ask<ResourceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_ADD_RESOURCEHELP, wish).err();
    };
    CHECK(beg() == 0);
    REQUIRE(city.donate(carpenters) == 0);
    REQUIRE(city.trade(121002) == 0);
    for (const TaskClass kind : {TaskClass::BUILDING_RISEN, TaskClass::TECHNOLOGY_LEARNED})
        city.act(kind);
    REQUIRE(city.open(city.chests().activenesspb().reward(0)) == 0);
    city.help(city.friends());
    city.player.ask<QuestCatePB>(CMD_QUEST_MODULE, CTS_REFRESH_ALLIANCE_QUESTLIST, SingleDataPB{});
    // All that the world keeps under his name, but for what is the alliance's own.
    const auto kept = [&] {
        return city.ask([](Request& request) {
            std::map<std::string, int> rows;
            for (auto table = request.db().query("SELECT m.name FROM sqlite_master m JOIN pragma_table_info(m.name) c ON c.name = 'player' "
                                                 "WHERE m.type = 'table'");
                 table.step();) {
                const auto name = table.get<std::string>(0);
                auto row = request.db().query("SELECT count(*) FROM " + name + " WHERE player = ?", request.player);
                if (row.step())
                    rows[name] = row.get<int>(0);
            }
            for (const char* own : {"alliance_gift", "alliance_given", "alliance_mark", "due", "mail"})
                rows.erase(own);
            return rows;
        });
    };
    const auto before = kept();
    // Shows that the query does find the world's tables; with an empty map the loop below would
    // pass without checking anything.
    CHECK(before.size() > 50);
    city.quit();
    city.join();
    // More rows are fine, fewer are not. Tables don't come and go while the test runs, so at finds
    // each name.
    for (const auto& each : kept())
        CHECK_MESSAGE(each.second >= before.at(each.first), "in ", each.first);
    // The wait after begging also survives leaving. One hour later and two more, three in all, it
    // is over.
    CHECK(beg() == ErrDefine::Err_Asked_Already);
    const double wood = city.owned(objectCateID::WOOD);
    city.pass(1h);
    CHECK(city.owned(objectCateID::WOOD) < wood + 10'000);  // nobody brings what was asked of others
    city.pass(2h);
    CHECK(beg() == 0);
}

TEST_CASE("officers stock the shop from the fund, and what stands there sells out")
{
    constexpr int toStock = 124004, stocked = 121009, always = 121000;  // Swift Boots for 5,000
    Member city;
    const auto fund = [&] { return city.ask([](Request& request) { return alliances::treasury(request, lords).fund; }); };
    // Gives the difference between 12,000 and what is there, so the fund holds exactly 12,000
    // whatever it started with.
    city.give(objectCateID::ALLIANCE_FUND, 12'000.0 - static_cast<double>(fund()));
    city.give(loyalty, 100'000);
    // Three different answers for a plain member: stocking isn't his right, the shelf is empty
    // although he has the loyalty, and what is always on sale can be had.
    CHECK(city.trade(toStock) == ErrDefine::Err_Alliance_Right);
    CHECK(city.trade(stocked) == ErrDefine::Err_Not_Enough);
    CHECK(city.trade(always) == 0);
    city.setPost(PositionNum::AORG_APOS_VICEPRESIDENT);
    // Three would cost 15,000 of the fund's 12,000, two cost 10,000. Had the refused order taken
    // anything, the next one would fail.
    CHECK(city.trade(toStock, 3) == ErrDefine::Err_Not_Enough);
    CHECK(city.trade(toStock, 2) == 0);
    CHECK(city.trade(stocked, 2) == 0);
    CHECK(city.trade(stocked) == ErrDefine::Err_Not_Enough);
    // Loyalty pays for the one good at 7,000 and the two from the shelf at 5,000 each, leaving
    // 83,000. Stocking is paid by the fund and doesn't touch his purse.
    CHECK(city.owned(loyalty) == 100'000 - 7000 - 2 * 5000);
    // A negative count must be refused outright, or buying would hand out loyalty.
    CHECK(city.trade(always, -5) == ErrDefine::Err_Shop_Close);
}

TEST_CASE("a leader whom nobody plays buys what members have marked")
{
    constexpr int wish = 124004, stocked = 121009;
    Member city;
    CHECK(city.shop(CTS_MARK_FEAVES_SHOP_ITEM, wish).favesmarklist_size() == 1);
    // Nobody with a post has traded here. The mark alone is enough for the good to stand on the
    // shelf when the shop is next looked at.
    const auto shop = city.shop(CTS_REQUEST_ALLIANCE_SHOP);
    REQUIRE(shop.shopitemlist_size() == 1);
    CHECK(shop.shopitemlist(0).key() == stocked);
}

TEST_CASE("the board takes what can be read, and its author may take it back")
{
    Member city;
    const auto write = [&](const std::string& text) {
        AllianceMessageBoardPB wish;
        wish.set_allianceid(lords);
        wish.set_content(text);
        return city.player.ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, wish).err();
    };
    const auto read = [&] {
        AllianceMessageBoardPB wish;
        wish.set_allianceid(lords);
        wish.set_size(10);
        return city.player.ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LOAD_ALLIANCE_MESSAGE_BOARD, wish);
    };
    CHECK(write("  \n ") == ErrDefine::Err_Text_Length);
    CHECK(write(std::string(601, 'a')) == ErrDefine::Err_Text_Length);
    // In UTF-8 the byte C3 opens a letter of two bytes and a space can't be the second, so the
    // text isn't valid. It gets the same error as a blank or overlong one.
    CHECK(write("\xC3 half a letter") == ErrDefine::Err_Text_Length);
    CHECK(write("Who has seen my axe?") == 0);
    CHECK(write("Found it.") == 0);
    REQUIRE(read().messagelist_size() == 2);
    // The newest message comes first, so the entry taken back below is the second one written.
    CHECK(read().messagelist(0).content() == "Found it.");
    AllianceMessageBoardPB gone;
    gone.add_messagelist()->set_messageid(read().messagelist(0).messageid());
    city.player.ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_DEL_ALLIANCE_MESSAGE, gone);
    CHECK(read().messagelist_size() == 1);
}

TEST_CASE("four weeks of a lonely player bring research, gifts and goods")
{
    Member city;
    int gifts = 0;
    double fromChests = 0;
    constexpr int days = 28, visits = 3;
    // 84 visits, eight hours apart. Each one does the day's deeds, gives to research, then empties
    // chests and presents before time moves on.
    for (int visit = 0; visit < days * visits; ++visit) {
        city.host->perform(city.player.id, [](Request& request) {
            players::entered(request);
            for (const int resource : {341, 357, 358, 359, 360})
                Goods{request}.change(resource, 60'000);
        });
        city.help(city.friends());
        city.act(TaskClass::BUILDING_RISEN);
        city.act(TaskClass::TECHNOLOGY_LEARNED);
        city.act(TaskClass::FINISH_COUNT, 2, 105);
        city.act(TaskClass::PRODUCE_ARMY, 300);
        city.act(TaskClass::PICK_RES, 30'000, 357);
        city.act(TaskClass::PICK_RES, 30'000, 358);
        city.act(TaskClass::ITEM_USED, 2, 1, 2605);
        city.act(TaskClass::CURE_ARMY, 30);
        const auto research = city.research();
        std::vector<AllianceTecPB> open;
        for (const auto& group : research.alliancetecclasslist())
            if (group.status())
                open.insert(open.end(), group.allianceteclist().begin(), group.allianceteclist().end());
        // Drops what has no condition for a further upgrade at its present level, since a gift
        // there would lead nowhere.
        std::erase_if(open, [](const auto& entry) { return !AllianceLT::AllianceTechnology().find(entry.technologyid(), entry.lv())->UpgradeCond; });
        // Picks the lowest level and, among equals, the one nearest to the next, because the
        // experience is negated. Of level 0 with 5, level 0 with 20 and level 1 with 0, the second
        // wins. Something must be left to choose from, as the result is dereferenced at once.
        const auto& next = *std::ranges::min_element(open, {}, [](const auto& entry) { return std::pair{entry.lv(), -entry.curexp()}; });
        for (int i = research.alliancetecplayer().curdonatablenum(); i > 0 && city.donate(next.technologyid()) == 0; --i) {
        }
        // Taken after helping and giving, so that the difference is what the chests paid and
        // nothing else.
        const double before = city.owned(loyalty);
        const auto day = city.chests();
        for (const auto& chest : day.activenesspb().reward())
            if (!chest.isget())
                CHECK(city.open(chest) == 0);
        fromChests += city.owned(loyalty) - before;
        // Presents are fetched after the gifts to research, so a level reached on this visit is
        // counted on it, the last visit included. The final comparison of gifts with levels
        // depends on this order.
        const auto presents = city.gifts();
        for (const auto& gift : presents.giftlist())
            gifts += city.open(gift) == 0;
        city.turn(24h / visits);
    }
    int levels = 0;
    const auto learnt = city.research();
    for (const auto& group : learnt.alliancetecclasslist())
        for (const auto& research : group.allianceteclist())
            levels += research.lv();
    MESSAGE("levels ", levels, ", gifts ", gifts, ", medals a day ", city.owned(medals) / days, ", loyalty a day ", city.owned(loyalty) / days,
            ", of it from chests ", fromChests / days);
    CHECK(levels >= 20);
    CHECK(gifts == levels);
    CHECK(city.owned(medals) / days >= 30);
    CHECK(fromChests / days == doctest::Approx(10'000));
    CHECK(city.owned(loyalty) / days > 11'000);
}

TEST_CASE("whatever friends do, in whatever order, purses and alliances stay whole")
{
    TestHost host;
    // A deque leaves its elements where they are when it grows, so a TestPlayer is never moved.
    std::deque<TestPlayer> players;
    for (const char* const name : {"ada", "ben", "cid"}) {
        players.emplace_back(host, name);
        REQUIRE(players.back().login() == 0);
        host.host->perform(players.back().id, [](Request& request) {
            Goods{request}.change(objectCateID::GOLD, 20'000);
            Goods{request}.change(loyalty, 50'000);
        });
    }
    engine::Database& db = host.host->db();
    Nonsense nonsense;
    const auto below = [&](std::size_t end) { return static_cast<int>(nonsense.below(static_cast<unsigned>(end))); };
    const auto anyOf = [&](const auto& list) { return list[static_cast<std::size_t>(below(std::size(list)))]; };
    int founded = 0;
    for (int step = 0; step < 1500; ++step) {
        TestPlayer& player = players[static_cast<std::size_t>(below(3))];
        const std::int64_t own = alliances::of(db, player.id);
        AllianceBasePB order;
        order.set_pid(players[static_cast<std::size_t>(below(3))].id);
        // Half the time the big alliance, otherwise that of the player picked, which may be his
        // own or 0 for none. Orders that make no sense are wanted here.
        order.set_aid(below(2) ? lords : alliances::of(db, order.pid()));
        const auto give = [&](int action) { player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, action, order, action + 1); };
        // Declared before the switch, since a jump to a later case must not skip over an
        // initialisation.
        AllianceShopPB trade;
        AllianceTechnologyDonatePB gift;
        AllianceMessageBoardPB post;
        AllianceGiftListPB gifts;
        AllianceGiftPB wish;
        // Without an alliance he can only found or apply. With one there are twelve choices, the
        // last of which, the default, lets five minutes pass.
        switch (below(own == 0 ? 2 : 12)) {
        case 0:
            order.set_name("Friends" + std::to_string(founded));
            // Three digits, from 100 to 999 and then round again. The name is set before the
            // counter moves on, so the first pair is Friends0 and 100.
            order.set_sign(std::to_string(100 + founded++ % 900));
            give(CTS_ALLIANCE_CREATE);
            break;
        case 1: give(CTS_ALLIANCE_APPLY); break;
        case 2:
            give(anyOf(
                std::array{CTS_ALLIANCE_QUIT, CTS_ALLIANCE_DISMISS, CTS_ALLIANCE_DEMISE, CTS_ALLIANCE_REMOVE_MEMBER, CTS_ALLIANCE_INVITE_PLAYER}));
            break;
        case 3: give(CTS_ALLIANCE_AGREE_APPLICATION); break;
        case 4:
        case 5:
        case 6:
            gift.set_tecid(anyOf(std::array{49201, 49214, carpenters}));
            gift.set_donatetype(below(2) ? DonateType::Donate_Gold : DonateType::Donate_Resource);
            player.ask<AllianceTechnologyDonatePB>(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, gift);
            break;
        case 7:
        case 8:
            trade.mutable_item()->set_key(anyOf(std::array{121000, 121009, 124004, 124020}));
            trade.mutable_item()->set_value(below(4));
            player.ask<AllianceShopPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SHOP_ITEM, trade);
            break;
        case 9:
            post.set_allianceid(own);
            post.set_content("Hello!");
            player.ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, post);
            break;
        case 10:
            gifts = player.ask<AllianceGiftListPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA, AllianceGiftListPB{});
            for (const auto& found : gifts.giftlist()) {
                wish.set_index(found.index());
                CHECK(player.ask<AllianceGiftPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_GET_ALLIANCE_GIFT, wish).err() == 0);
            }
            break;
        default: host.pass(5min); break;
        }
        // Each query looks for a row that breaks a rule, so finding none is the good result. The
        // step is printed on failure, to show how far the run got.
        const auto none = [&](const char* what) {
            INFO("step ", step, ": ", what);
            CHECK_FALSE(db.query(what).step());
        };
        none("SELECT 1 FROM item WHERE count < 0");
        none("SELECT 1 FROM alliance_treasury WHERE fund < 0");
        // Zero is forbidden as well: goods that are sold out lose their row instead of staying
        // with a count of 0.
        none("SELECT 1 FROM alliance_stock WHERE count <= 0");
        none("SELECT 1 FROM alliance_member WHERE aid NOT IN (SELECT aid FROM alliance)");
        // Together with the next line this says that an alliance has exactly one member with post
        // 2512, through every founding, leaving, handing over and dissolving.
        none("SELECT 1 FROM alliance WHERE aid NOT IN (SELECT aid FROM alliance_member WHERE post = 2512)");
        none("SELECT 1 FROM alliance_member WHERE post = 2512 GROUP BY aid HAVING count(*) > 1");
        none("SELECT 1 FROM alliance_research WHERE aid NOT IN (SELECT aid FROM alliance)");
        none("SELECT 1 FROM alliance_treasury WHERE aid NOT IN (SELECT aid FROM alliance)");
        // Presents go when the player does, so nobody outside an alliance may still hold any.
        none("SELECT 1 FROM alliance_gift WHERE player NOT IN (SELECT player FROM alliance_member)");
    }
    CHECK(founded > 20);
}

TEST_CASE("whoever fills a friend's chest tells him")
{
    TestCity city;
    AllianceBasePB founding;
    founding.set_name("LastLantern");
    founding.set_sign("LUX");
    city.player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, founding);
    std::deque<TestPlayer> friends;
    for (const char* const name : {"ben", "cleo", "dan", "eve"}) {
        REQUIRE(friends.emplace_back(city, name).login() == 0);
        // Copies the founder's aid into a new row, which makes a member without the whole
        // application.
        city.host->db().run("INSERT INTO alliance_member SELECT ?, aid, 2509 FROM alliance_member WHERE player = ?", friends.back().id,
                            city.player.id);
    }
    const PlayerId late = friends.back().id;
    // The record is passed for its type alone. Each call takes what has come since the last one
    // and then forgets it, so a call whose result is ignored clears the way for the next check.
    const auto told = [&](auto record, int action) {
        city.turn();
        city.player.listen();
        const auto all = city.player.all<decltype(record)>(action);
        city.player.heard.clear();
        return all;
    };

    city.host->db().run("UPDATE player SET lastLogin = 0 WHERE id = ?", late);
    city.turn(24h);
    for (const auto& each : friends)
        city.host->perform(each.id, players::beginDay);
    city.host->perform(city.player.id, players::beginDay);
    // Throws away what the morning has brought, so the single message expected below comes from
    // the late friend's beginning of the day.
    told(AllianceWelfarePB{}, STC_UPDATE_WELFARE_DATA);
    city.host->db().run("UPDATE player SET lastLogin = 0 WHERE id = ?", late);
    city.host->perform(late, players::beginDay);
    const auto present = told(AllianceWelfarePB{}, STC_UPDATE_WELFARE_DATA);
    REQUIRE(present.size() == 1);
    CHECK(present[0].loginwelfarepb().reward_size() == 1);  // for five

    // Does tasks in the order of the table as long as their points still fit under the limit,
    // skipping those that don't. With a limit of 49 and points of 20, 20, 10 and 5 it would do the
    // first, second and fourth and reach 45. A deed is counted up to the number its task asks for.
    const auto toil = [&](PlayerId who, int mostPoints) {
        int points = 0;
        for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks())
            if (points + task.points <= mostPoints) {
                points += task.points;
                city.host->perform(who, [&](Request& request) {
                    deeds::count(request, static_cast<TaskClass>(task.ReachedCond.at(0)), task.ReachedCond.at(3), task.ReachedCond.at(1),
                                 task.ReachedCond.at(2));
                });
            }
    };
    // The founder stops short of 50 points and his messages are cleared, so what he hears next was
    // brought about by his friends.
    toil(city.player.id, 49);
    told(AllianceActivenessPB{}, STC_ADD_ALLIANCE_ACTIVENESS_BACK);
    for (const auto& each : friends)
        toil(each.id, 1000);
    const auto busy = told(AllianceActivenessPB{}, STC_ADD_ALLIANCE_ACTIVENESS_BACK);
    REQUIRE(busy.size() == 1);
    CHECK(busy[0].reward_size() == 1);
}

TEST_CASE("friends see what each of them gives to research")
{
    TestCity city;
    AllianceBasePB founding;
    founding.set_name("LastLantern");
    founding.set_sign("LUX");
    city.player.ask<AllianceBasePB>(CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, founding);
    TestPlayer ben{city, "ben"};
    REQUIRE(ben.login() == 0);
    city.host->db().run("INSERT INTO alliance_member SELECT ?, aid, 2509 FROM alliance_member WHERE player = ?", ben.id, city.player.id);
    // Whatever came with the login is forgotten, so that the one list counted below is the one
    // sent because of the gift.
    ben.heard.clear();

    AllianceTechnologyDonatePB gift;
    gift.set_tecid(49201);
    gift.set_donatetype(DonateType::Donate_Resource);
    const auto ask = [&] {
        return city.player.ask<AllianceTechnologyClassListPB>(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY, AllianceTechnologyClassListPB{});
    };
    ask();
    // Read before giving, because it multiplies the experience of the gift that follows: with 2
    // here and 10 in the table, the technology would stand at 20.
    const int counts = ask().alliancetecplayer().giftcounts();  // however often he looks
    REQUIRE(city.player.ask<AllianceTechnologyDonatePB>(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, gift).err() == 0);
    ben.listen();
    const auto told = ben.all<AllianceTechnologyClassListPB>(answerOf(CTS_REQUEST_ALLIANCE_TECHNOLOGY));
    // The two looks before the gift must not have sent ben anything; only the gift does.
    REQUIRE(told.size() == 1);
    CHECK(told[0].alliancetecclasslist(0).allianceteclist(0).curexp() ==
          counts * AllianceLT::AllianceTechnologyDonate().find(49201)->NormalAcquireExp);
    CHECK(told[0].alliancetecplayer().curdonatablenum() == 20);  // his own gifts
}
