/*
 * Asks a host for its rankings as a client does and checks the order, the size, the reader's own
 * place and who leads. Each test first gives players or lords something to be ranked by, through
 * requests on the host, and then reads the lists over the connection. Positions in a request count
 * from 0 and include both ends, while places in the answer count from 1. Lords whom nobody plays
 * fill the lists too, so the checks can't assume that players stand alone in them.
 */
#include "TestCity.h"

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/player/People.h"
#include "host/rank/Rankings.h"
#include "host/task/Deeds.h"
#include "proto/RankingListPB.pb.h"

#include <algorithm>
#include <set>

using namespace std::chrono_literals;

namespace {

// Both ends are included, so the defaults ask for 150 rows, the most that an answer holds.
tutorial::RankingListPB ask(TestPlayer& player, int kind, int start = 0, int stop = 149)
{
    tutorial::RankingListPB wish;
    wish.set_rankingtype(kind);
    wish.set_start(start);
    wish.set_stop(stop);
    return player.ask<tutorial::RankingListPB>(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, wish);
}

}

TEST_CASE("every ranking has its rows in order, and one's own place among them")
{
    TestCity city;
    // Gives the player kills, fights and a crafted piece, so that rankings of such deeds have him
    // in them.
    city.host->perform(city.player.id, [](Request& request) {
        deeds::count(request, TaskClass::KILL_ARMY, 50);
        for (const CountedDeed deed : {CountedDeed::attackWon, CountedDeed::attackLost, CountedDeed::cityTaken, CountedDeed::equipmentCrafted})
            deeds::count(request, deed);
    });
    city.turn();
    // Counts the occupied ground before and after, since reading a ranking mentions many lords and
    // might found their cities.
    const auto taken = [&] {
        auto row = city.host->db().query("SELECT count(*) FROM ground");
        row.step();
        return row.get<int>(0);
    };
    const int before = taken();
    // Walks through the numbers between the two kinds, so each of them has to be a ranking that
    // the host answers.
    for (int kind = RankingListType::RL_PowerRank; kind <= RankingListType::RL_DiamondRank; ++kind) {
        CAPTURE(kind);
        const auto list = ask(city.player, kind);
        CHECK(list.rankingtype() == kind);
        CHECK(list.rankinglist_size() == std::min<std::int64_t>(list.count(), 150));
        for (int i = 0; i < list.rankinglist_size(); ++i) {
            CHECK(list.rankinglist(i).ranking() == i + 1);
            // The second pair of brackets is needed, since doctest can't take apart an expression
            // with ||.
            CHECK((i == 0 || list.rankinglist(i - 1).score() >= list.rankinglist(i).score()));
            if (list.rankinglist(i).id() == city.player.id)
                CHECK(list.myranking() == i + 1);
        }
    }
    CHECK(taken() == before);  // who only looks founds no cities
    // With the lords whom nobody plays, each in his own way.
    for (const int kind : {RankingListType::RL_PowerRank_PID, RankingListType::RL_AchievementPoint}) {
        const auto list = ask(city.player, kind);
        std::set<double> scores;  // of those whom everybody sees first
        for (int i = 0; i < 10; ++i)
            scores.insert(list.rankinglist(i).score());
        // More than 60 entries and at least 7 different scores among the first ten: lords with
        // equal scores would make a dull list.
        CHECK(list.count() > 60);
        CHECK(scores.size() >= 7);
    }
    // Of the attacks counted above one was won and one lost, and 1 of 2 is 0.5.
    CHECK(ask(city.player, RankingListType::RL_RatioRank_PID).rankinglist(0).score() == 0.5);
    CHECK(ask(city.player, RankingListType::RL_KillsRank_PID).myranking() == 1);
    CHECK(ask(city.player, RankingListType::RL_Equipment_PID).myranking() == 1);
    CHECK(ask(city.player, RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross).rankinglist(0).pveherodata_size() > 0);
    CHECK(ask(city.player, RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross).rankinglist(0).pveherodata_size() > 0);
    // The remainder drops the kingdom, so this covers the same hundred numbers in each of them.
    CHECK_FALSE(
        city.host->db().query("SELECT 1 FROM ground WHERE player % 1000000 BETWEEN 900001 AND 900100").step());  // who only fights has no city
}

TEST_CASE("a part of a ranking has both its ends")
{
    TestCity city;
    // From 10 to 19 are ten rows, and since places begin with 1 they are 11 to 20.
    const auto part = ask(city.player, RankingListType::RL_PowerRank_PID, 10, 19);
    REQUIRE(part.rankinglist_size() == 10);
    CHECK(part.rankinglist(0).ranking() == 11);
    CHECK(part.rankinglist(9).ranking() == 20);
    // The reader learns his place even when his row isn't in the part that he asked for.
    CHECK(part.myranking() > 0);
    // A start below 0 and an end far too high are cut to what an answer may hold, and a start
    // behind the last row gives an empty list.
    CHECK(ask(city.player, RankingListType::RL_PowerRank_PID, -5, 1'000'000).rankinglist_size() <= 150);
    CHECK(ask(city.player, RankingListType::RL_PowerRank_PID, 5000, 5010).rankinglist().empty());
}

TEST_CASE("two kingdoms of one host read who is the best of all")
{
    TestCity city;
    TestPlayer ben{city, "ben", 2};
    REQUIRE(ben.login() == 0);
    const int all = int(TaskLT::Achievement().size());
    // Ben gets one achievement more, and with it 1000000 more power and a higher equipment score,
    // so he has to lead wherever both kingdoms are compared.
    for (const auto& [player, done] : {std::pair{city.player.id, all - 1}, {ben.id, all}})
        city.host->perform(player, [count = done](Request& request) {
            // The copy named count is captured because a lambda can't capture a structured binding
            // in C++17.
            Goods{request}.change(objectCateID::POWER, count * 1e6);
            // An achievement that he already has is left alone instead of making the insert fail.
            for (int i = 0; i < count; ++i)
                request.db().run("INSERT OR IGNORE INTO achievement (player, achievement, at, paid) VALUES (?, ?, 0, 0)", request.player,
                                 TaskLT::Achievement()[std::size_t(i)].achievementID);
            rankings::set(request, RankingListType::RL_EquipmentPower_PID, count);
        });
    for (const int kind : {RankingListType::RL_PowerRank_PID, RankingListType::RL_EquipmentPower_Cross, RankingListType::RL_AchievementPoint_Cross}) {
        CAPTURE(kind);
        // Both ask, so that the answer is shown not to depend on the reader's kingdom.
        for (TestPlayer* const reader : {&city.player, &ben}) {
            const auto list = ask(*reader, kind);
            REQUIRE(list.rankinglist_size() > 1);
            CHECK(list.rankinglist(0).id() == ben.id);
            CHECK(list.rankinglist(0).kingdom() == 2);
        }
    }
    // These kinds stay within the reader's kingdom, so the player who is behind Ben elsewhere
    // comes first here.
    for (const int kind : {RankingListType::RL_PowerRank_PID_Current, RankingListType::RL_EquipmentPower_PID, RankingListType::RL_AchievementPoint})
        CHECK(ask(city.player, kind).rankinglist(0).id() == city.player.id);
}

TEST_CASE("the best rivals gain a part of what the best player gains, and weak neighbours stay as they are")
{
    TestCity city{FirstCity::New};
    constexpr double gained = 600'000;
    constexpr PlayerId rival = 1'910'040, neighbour = 1'910'003;
    const auto power = [&](PlayerId lord) {
        // Meeting the lord comes first, so that his power is up to date when it is read.
        city.host->perform(city.player.id, [&](Request& request) { people::meet(request, lord); });
        return city.owned(lord, objectCateID::POWER);
    };
    // Read before the player gains anything; the later values are compared with these.
    const double before = power(rival), small = power(neighbour);
    city.give(objectCateID::POWER, gained);
    city.turn(24h);
    const double dayLater = power(rival);
    city.turn(7 * 24h);
    const double weekLater = power(rival);
    CHECK(dayLater > before);
    CHECK(weekLater > dayLater);
    // The rival follows by a part: he grows on the first day and further in the week after, but by
    // less than the player's 600000.
    CHECK(weekLater - before < gained);
    CHECK(power(neighbour) == small);
}

TEST_CASE("a contest's ranking asked for by the number of anything else is today's")
{
    TestCity city;
    for (const int kind : {RankingListType::RL_SOLO_EVENT, RankingListType::RL_ALLIANCE_EVENT, RankingListType::RL_AllianceMemberEvent})
        for (std::int64_t season = 0; season < 100; ++season) {
            tutorial::RankingListPB wish;
            wish.set_rankingtype(kind);
            // Runs from 1461 to 9901461 in steps of 100000. Whatever the number, the answer has to
            // carry the kind that was asked for.
            wish.set_extraid(season * 100'000 + 1461);
            CHECK(city.player.ask<tutorial::RankingListPB>(CMD_RANK_MODULE, CTS_REQUEST_RANKING_LIST, wish).rankingtype() == kind);
        }
}
