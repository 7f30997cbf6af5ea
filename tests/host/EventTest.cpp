/*
 * Plays contests, newcomers' gifts, the wheel, diamonds and digging against a running host, for
 * the greater part with the messages a client sends. Deeds are counted straight on the host
 * instead of being played. A typical test reads what a player owns or scores, acts and reads
 * again, then moves time past the end of the occasion and looks for the reward in the mail table.
 * Lords take part in the rankings too, so some places are checked by bounds and not by a fixed
 * number.
 */
#include "TestCity.h"

#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/core/Chance.h"
#include "host/event/Calendar.h"
#include "host/event/ContestStandings.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "host/vip/Vip.h"
#include "proto/GMNoticePB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/MiracleEventPB.pb.h"
#include "proto/RankingListPB.pb.h"
#include "proto/RoulettePB.pb.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// Letters of a kind that wait for a player.
std::vector<tutorial::Mail> letters(TestCity& city, PlayerId player, int kind)
{
    // Reads the table and not the player's connection, so letters to somebody who is offline are
    // found as well.
    return city.ask(player, [&](Request& request) {
        std::vector<tutorial::Mail> found;
        for (auto row = request.db().query("SELECT letter FROM mail WHERE player = ? AND kind = ?", request.player, kind); row.step();)
            found.emplace_back().ParseFromString(row.get<std::string>(0));
        return found;
    });
}

tutorial::ActivityEventListPB todaysContests(TestPlayer& player)
{
    return player.ask<tutorial::ActivityEventListPB>(CMD_GAME_TASK, CTS_TASK_GET_SOLO_LIST, tutorial::ActivityEventListPB{});
}

tutorial::NewPlayerEventListPB firstDays(TestPlayer& player)
{
    return player.ask<tutorial::NewPlayerEventListPB>(CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA, tutorial::NewPlayerEventListPB{});
}

// The question decides whether the wheel is looked at, turned or asked for its record; all of
// these answer with the same message type.
template <class Wish>
tutorial::LuckyDrawPB draw(TestPlayer& player, int question, const Wish& wish)
{
    return player.ask<tutorial::LuckyDrawPB>(CMD_ROULETTE_MODULE, question, wish);
}

}

TEST_CASE("a contest counts what it asks for and pays everybody at its end, also those who are away")
{
    TestCity city;
    TestPlayer other{city, "bert"};
    REQUIRE(other.login() == 0);
    const auto before = todaysContests(city.player);
    REQUIRE(before.activityeventlist_size() == 1);
    const auto& today = before.activityeventlist(0);
    REQUIRE(today.claimprizegroup_size() == 3);
    CHECK(today.activation() == 0);

    // Whatever today asks for, somebody does a little of it and somebody else a lot.
    const auto toil = [&](PlayerId player, double much) {
        // With much = 1 this counts 1,000 of each resource, 10 soldiers, one hero and 1 gold. With
        // 10,000 it is ten million of each resource, 100,000 soldiers, 10,000 heroes and 10,000
        // gold.
        city.host->perform(player, [&](Request& request) {
            for (const int resource : {341, 357, 358, 359, 360})
                deeds::count(request, TaskClass::PICK_RES, 1000 * much, resource);
            deeds::count(request, TaskClass::PRODUCE_ARMY, 10 * much, 0, 80000);
            deeds::count(request, CountedDeed::heroRecruited, much);
            deeds::count(request, TaskClass::COLLECT_GOOD, much, objectCateID::GOLD);
        });
        city.turn();
    };
    toil(city.player.id, 1);
    toil(other.id, 10'000);
    const auto after = todaysContests(other);
    // The prizeid of the third group is compared with the points here, so whoever has more than
    // that must see the group as claimed.
    CHECK(after.activityeventlist(0).activation() > after.activityeventlist(0).claimprizegroup(2).prizeid());
    CHECK(after.activityeventlist(0).claimprizegroup(2).isclaimed());
    CHECK(todaysContests(city.player).activityeventlist(0).activation() > 0);

    // Closed before the contest ends, so the prizes have to reach a player who is away.
    other.net().close();
    // A day and an hour leads past the end of a daily contest, whatever the hour at the start.
    city.pass(25h);
    CHECK(letters(city, other.id, MessageType::MAIL_SOLO_EVENT_GOAL).size() == 1);
    const auto ranks = letters(city, other.id, MessageType::MAIL_SOLO_EVENT_RANK);
    REQUIRE(ranks.size() == 1);
    CHECK(ranks[0].rankinfo().ranking() == 1);  // before all lords, too
    CHECK(ranks[0].item_size() > 0);
    const auto next = todaysContests(city.player);
    CHECK(next.activityeventlist(0).actid() != today.actid());
    CHECK(next.activityeventlist(0).activation() == 0);
}

TEST_CASE("a few rounds in the tavern don't win the day of recruits")
{
    constexpr int recruits = 16, pointsOfRound = 300;
    TestCity city;
    // Eight days go by first, so that the seven looked back on below lie within the life of this
    // world.
    city.turn(8 * 24h);
    const double best = city.ask([](Request& request) {
        double found = 0;
        // Goes back day by day and takes only contests that have ended. A later match overwrites
        // an earlier one, so what remains is the top score of the oldest day of recruits found.
        // Without such a day it stays 0 and the check below fails.
        for (int days = 1; days <= 7; ++days)
            for (const Occasion& occasion : calendar::open(Season::Contest, request.now - 24h * days))
                if (occasion.content == recruits && occasion.end <= request.now)
                    found = contests::standings(request, occasion).front().score;
        return found;
    });
    // 30 rounds of 300 points are 9,000, and the winner must have more than that.
    CHECK(best > 30 * pointsOfRound);
}

TEST_CASE("who helped in an alliance's contest are all who brought its points, lords among them")
{
    // In an alliance of lords, points come in that the player didn't bring himself.
    constexpr std::int64_t lords = people::playersOfServer + people::firstAlliance + 1;
    TestCity city;
    REQUIRE(city.ask([](Request& request) { return alliances::admit(request, request.player, lords); }) == 0);
    for (int i = 0; i < 8; ++i)
        city.turn(1h);
    REQUIRE(city.player.login() == 0);
    const auto ranking = [&](int kind) {
        tutorial::RankingListPB wish;
        wish.set_rankingtype(kind);
        wish.set_stop(149);
        return city.player.ask<tutorial::RankingListPB>(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, wish).rankinglist();
    };
    double together = 0;
    const auto helpers = ranking(RankingListType::RL_AllianceMemberEvent);
    for (const auto& helper : helpers)
        together += helper.score();
    const auto alliances = ranking(RankingListType::RL_ALLIANCE_EVENT);
    const auto own = std::ranges::find(alliances, lords, &tutorial::RankingDataPB::id);
    REQUIRE(own != alliances.end());
    CHECK(helpers.size() > 1);
    // Leaves one point of difference for each helper, as when every score is rounded by itself:
    // with 20 helpers the sum may be off by 20.
    CHECK(std::abs(own->score() - together) <= helpers.size());
}

TEST_CASE("newcomers of a week are compared by their achievements, also in a world that never kept the sum")
{
    TestHost host;
    TestPlayer anna{host, "anna"}, ben{host, "ben"};
    REQUIRE(anna.login() == 0);
    REQUIRE(ben.login() == 0);
    const auto place = [](TestPlayer& player) {
        const auto list = firstDays(player).eventlist();
        // The place stands in the last entry of the list, which therefore must not be empty.
        return list.rbegin()->value();
    };
    const auto fight = [&](TestPlayer& player, double killed) {
        host.host->perform(player.id, [&](Request& request) { deeds::count(request, TaskClass::KILL_ARMY, killed); });
    };
    fight(ben, 1e9);
    CHECK(place(anna) == 2);
    CHECK(place(ben) == 1);
    // Without a WHERE this hits both players. Their sums are gone, so the same places can only
    // come out if the achievements are looked up again.
    host.host->perform(anna.id, [](Request& request) { request.db().run("UPDATE first_days SET points = -1"); });
    CHECK(place(anna) == 2);
    CHECK(place(ben) == 1);
    // Now both have killed the same number. Only anna's place is checked afterwards, not what
    // becomes of ben's.
    fight(anna, 1e9);
    CHECK(place(anna) == 1);
}

TEST_CASE("gifts of the first days wait until they are fetched, each once")
{
    TestCity city{FirstCity::New};
    const auto fetch = [&](int id) {
        tutorial::NewPlayerEventListPB wish;
        wish.set_id(id);
        return city.player.ask<tutorial::NewPlayerEventListPB>(CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_REWARD, wish).err();
    };
    constexpr int firstDay = 6000, secondDay = 6001, castleFour = 6037;
    // The value of the first entry is the day the newcomer is in: 1 now, and 2 after 25 hours.
    CHECK(firstDays(city.player).eventlist(0).value() == 1);
    // A gift is refused as long as its day hasn't come or its goal isn't reached.
    CHECK(fetch(secondDay) != 0);
    CHECK(fetch(castleFour) != 0);
    city.pass(25h);
    CHECK(firstDays(city.player).eventlist(0).value() == 2);
    // Read after the 25 hours, so that whatever came in meanwhile isn't mixed up with the 500 of
    // the gift.
    const double gold = city.owned(objectCateID::GOLD);
    CHECK(fetch(firstDay) == 0);
    CHECK(city.owned(objectCateID::GOLD) == gold + 500);
    CHECK(fetch(firstDay) != 0);
    CHECK(fetch(secondDay) == 0);

    // The best kind of troops trained so far: a spearman is none yet, nor is what was gathered piece by piece.
    constexpr int gunner = 6050, outrider = 6051, gathered = 80004;
    const auto train = [&](int troop) {
        city.host->perform(city.player.id, [&](Request& request) { deeds::count(request, TaskClass::PRODUCE_ARMY, 1, 0, troop); });
        city.turn();
    };
    train(80000);
    train(gathered);
    // 80004 is a higher number than 80001, yet it must not open the gift that 80001 opens below.
    // Comparing bare troop numbers would get this wrong.
    CHECK(fetch(gunner) != 0);
    train(80001);
    // Each kind of troops opens its own step: 80001 is enough for the gunner's gift and not for
    // the outrider's.
    CHECK(fetch(outrider) != 0);
    CHECK(fetch(gunner) == 0);
    city.turn(30 * 24h);
    // The outrider's gift, for one, was still unfetched. After thirty days there is a single
    // letter of this kind, not one for each day or turn.
    CHECK(letters(city, city.player.id, MessageType::MAIL_NEW_EVENT_REWARD).size() == 1);
}

TEST_CASE("the great wheel takes its price, pays what it says, and rewards who turned it most")
{
    chance::repeat(5);
    // Opened before the city is made, so the player finds the wheel there from the start.
    calendar::openNow(Season::LuckyDraw);
    TestCity city;
    city.give(objectCateID::GOLD, 10'000);
    // An empty wish only looks at the wheel. The answer is kept because its prizes, its price and
    // its total from before the draw are compared with the result below.
    const auto wheel = draw(city.player, CTS_REQUEST_LUCKY_DRAW, tutorial::LuckyDrawPB{});
    REQUIRE(wheel.drawlist_size() == 10);
    tutorial::LuckyDrawPB wish;
    wish.set_drawtype(10);
    // What the player should own in the end, object by object, beginning with what he has now of
    // each prize on the wheel.
    std::map<int, double> owned;
    for (const auto& prize : wheel.drawlist())
        owned[int(prize.key())] = city.owned(int(prize.key()));
    const auto won = draw(city.player, CTS_LUCKY_DRAW, wish);
    REQUIRE(won.prizeresult_size() == 10);
    CHECK(won.count() == 10);
    CHECK(won.totleprize() <= wheel.totleprize() + 80);
    // This counts on gold being one of the wheel's prizes. Otherwise its entry would start at 0
    // instead of the player's real gold, and the comparison below would fail.
    owned[objectCateID::GOLD] -= 10 * wheel.onecostgold();
    // The same object may be won several times in ten turns, so the wins are added up.
    for (const auto& prize : won.prizeresult())
        owned[int(prize.result().key())] += double(prize.result().value());
    for (const auto& [object, count] : owned)
        CHECK(city.owned(object) == count);
    // Seven turns at once can't be had, so the wish is refused.
    wish.set_drawtype(7);
    CHECK(draw(city.player, CTS_LUCKY_DRAW, wish).err() != 0);
    // Ten turns at once make one record, and the refused wish leaves none.
    CHECK(draw(city.player, CTS_GET_LUCKY_DRAW_RECORD, tutorial::LuckyDrawPB{}).record_size() == 1);
    city.turn(4 * 24h);
    const auto prize = letters(city, city.player.id, MessageType::MAIL_LUCKY_DRAW_COUNT_REWARD);
    REQUIRE(prize.size() == 1);
    CHECK(prize[0].rankinfo().ranking() > 3);  // lords turn it, too
}

TEST_CASE("diamonds are given while the event runs, and the giver is ranked")
{
    calendar::openNow(Season::Diamonds);
    TestCity city;
    TestPlayer other{city, "bert"};
    REQUIRE(other.login() == 0);
    city.host->perform(city.player.id,
                       [](Request& request) { request.db().run("UPDATE building SET lv = 12 WHERE player = ? AND lv > 0", request.player); });
    city.turn();
    // Gives back the host's error, which is 0 when the gift went through.
    const auto give = [&](PlayerId to, int item, int count) {
        tutorial::SendDiamond wish;
        wish.set_playerid(to);
        wish.set_itemid(item);
        wish.set_count(count);
        return city.player.ask<tutorial::SendDiamond>(CMD_GAME_TASK, CTS_SEND_DIAMOND, wish).err();
    };
    const double gold = city.owned(objectCateID::GOLD);
    CHECK(give(other.id, 210200, 3) == 0);
    CHECK(city.owned(objectCateID::GOLD) == gold);  // three are free
    // The fourth diamond is the first that costs something: 10 gold.
    CHECK(give(other.id, 210200, 1) == 0);
    CHECK(city.owned(objectCateID::GOLD) == gold - 10);
    // Refused are gifts to oneself, objects that aren't diamonds, and counts below zero, which
    // would turn giving into taking.
    CHECK(give(city.player.id, 210200, 1) != 0);
    CHECK(give(other.id, objectCateID::GOLD, 1) != 0);
    CHECK(give(other.id, 210200, -5) != 0);
    const auto rank = [&] {
        // This form ranks the player of the request; the one used further down takes the id of
        // whoever is to be ranked.
        return city.ask([](Request& request) {
            return rankings::rankOf(request, RankingListType::RL_DiamondRank, calendar::current(Season::Diamonds, request.now)->id);
        });
    };
    CHECK(rank() > 1);  // lords give, too
    // Four gifts of the other kind must lift the giver past every lord.
    for (int i = 0; i < 4; ++i)
        CHECK(give(other.id, 210202, 1) == 0);
    CHECK(rank() == 1);
    CHECK(city.ask([](Request& request) {  // everybody's rank is his place in the list, also among lords who have given as much
        const std::int64_t occasion = calendar::current(Season::Diamonds, request.now)->id;
        const auto list = rankings::kept(request, RankingListType::RL_DiamondRank, occasion);
        int place = 0;
        // The list is walked from its front, so the ranks have to be 1, 2, 3 and so on, with no
        // place shared or left out. The size is asked first because an empty list would pass every
        // comparison.
        return list.size() > 10 && std::ranges::all_of(list, [&](const rankings::Standing& each) {
                   return rankings::rankOf(request, each.who, RankingListType::RL_DiamondRank, occasion) == ++place;
               });
    }));
    city.turn(8 * 24h);
    CHECK(letters(city, city.player.id, MessageType::MAIL_DIAMOND_RANK).size() == 1);
    // He has only received, and receiving brings no place and no letter.
    CHECK(letters(city, other.id, MessageType::MAIL_DIAMOND_RANK).empty());
}

TEST_CASE("in Lantern Days a lord with VIP digs as often as his level lets him")
{
    calendar::openNow(Season::LanternDays);
    TestCity city;
    const auto look = [&] {
        return city.player.ask<tutorial::RamadanEventListPB>(CMD_EVENT_MODULE, CTS_GET_RAMADAN_DATA, tutorial::RamadanEventListPB{});
    };
    // The answer is dropped, so a dig that is refused doesn't end the test.
    const auto dig = [&] { city.player.ask<tutorial::RamadanEventListPB>(CMD_EVENT_MODULE, CTS_GET_RAMADAN_REWARD, tutorial::RamadanEventListPB{}); };
    const auto goods = [&] {
        // A sum over no rows is NULL in SQL, so 0 is used when the player owns none of these
        // objects.
        return city.ask([](Request& request) {
            return request.db()
                .value<std::int64_t>("SELECT sum(count) FROM item WHERE player = ? AND object IN (46400, 97010, 96500, 46401, 98000)", request.player)
                .value_or(0);
        });
    };
    const int digs = look().remainnum();
    CHECK(look().timeinfo().remaining() > 0);
    const std::int64_t before = goods();
    // Tries three digs more than are left. With 5 left, 8 are tried, and the goods must grow by 5
    // to 10, one or two for each dig that counts.
    for (int i = 0; i < digs + 3; ++i)
        dig();
    CHECK(look().remainnum() == 0);
    CHECK(goods() >= before + digs);
    CHECK(goods() <= before + 2 * digs);
}

TEST_CASE("the notice board says what is open")
{
    TestCity city;
    const auto board = city.player.ask<tutorial::GMNoticeDataListPB>(CMD_EVENT_MODULE, CTS_REQUEST_GMNOTICEDATA, tutorial::GMNoticeDataListPB{});
    // Exactly one, so a notice that is listed twice fails like one that is absent.
    CHECK(std::ranges::count(board.gmnoticedata(), std::string{"notice_contest"}, &tutorial::GMNoticeDataPB::title) == 1);
}
