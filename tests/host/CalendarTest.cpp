/*
 * Walks through a year hour by hour to see that a contest is always on and can be found again by
 * its number, and then checks how the rankings order equal scores.
 */
#include "TestCity.h"

#include "host/event/Calendar.h"
#include "host/rank/Rankings.h"

using namespace std::chrono_literals;

TEST_CASE("something is on at every hour of a year, and each time has a number of its own")
{
    const HostTime from = std::chrono::days{20'000};
    std::set<std::int64_t> seen;
    for (HostTime now = from; now < from + std::chrono::days{365}; now += 1h) {
        const auto contest = calendar::current(Season::Contest, now);
        REQUIRE(contest);
        CHECK(contest->begin <= now);
        CHECK(contest->end > now);
        CHECK(calendar::find(contest->id).end == contest->end);
        seen.insert(contest->id);
    }
    // At least one new number for each day on average; numbers used twice would lower the count.
    CHECK(seen.size() >= 365);
    const auto throne = calendar::next(Season::Throne, from);
    REQUIRE(throne);
    CHECK(calendar::current(Season::Throne, throne->begin)->id == throne->id);
    // The end no longer belongs to the season: at that very moment it's over.
    CHECK_FALSE(calendar::current(Season::Throne, throne->end));
}

TEST_CASE("of equals, who was there first is ahead")
{
    TestCity city;
    TestPlayer other{city, "bert"};
    REQUIRE(other.login() == 0);
    constexpr int kind = 3;
    // The second that passes after each score gives equal scores different times, which decide
    // between them.
    const auto set = [&](PlayerId player, double score) {
        city.host->perform(player, [&](Request& request) { rankings::set(request, kind, score); });
        city.turn(1s);
    };
    const auto rankOf = [&](PlayerId player) { return city.ask(player, [](Request& request) { return rankings::rankOf(request, kind); }); };
    // A rank of 0 stands for a player without a score.
    CHECK(rankOf(other.id) == 0);
    set(other.id, 10);
    set(city.player.id, 10);
    CHECK(rankOf(other.id) == 1);
    CHECK(rankOf(city.player.id) == 2);
    set(city.player.id, 11);
    CHECK(rankOf(city.player.id) == 1);
}
