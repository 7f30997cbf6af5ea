#include "MonthPlayer.h"

#include <doctest/doctest.h>

#include <cstdio>
#include <string>

// Plays the first thirty days against the tables, as somebody who wants a high castle and knows no tricks. Run it with
// `tables-tests -tc="*thirty days*"` to see the days.

using namespace month;

TEST_CASE("nobody gets stuck in the first thirty days")
{
    std::map<std::string, std::vector<int>> castles;
    for (const Habits& habits : {freePlayer, payingPlayer}) {
        Player player(habits);
        player.play(30, [&](int today, const Player& now) {
            castles[habits.name].push_back(now.castle());
            std::printf("%s day %2d: castle %2d wall %2d barracks %2d farm %2d\n", habits.name, today, now.castle(), now.levels(Build_Wall),
                        now.levels(Build_Barrack), now.levels(Build_Farm));
        });
        std::printf("%s: %d jobs in the first hour, longest wait between two jobs %.1f hours\n", habits.name, player.jobsIn(hour),
                    player.longestWait() / 3600.0);
        CHECK(player.jobsIn(hour) >= 30);
        CHECK(player.longestWait() < 4 * day);
    }
    CHECK(castles["free"][2] >= 10);
    CHECK(castles["free"][0] < 10);
    CHECK(castles["free"][29] > castles["free"][20]);
    CHECK(castles["paying"][29] > castles["free"][29]);
}
