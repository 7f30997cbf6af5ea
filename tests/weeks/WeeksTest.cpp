/*
 * Plays forty-two days of one Lord in a TestKingdom and checks by day and by week that goods,
 * soldiers and news keep within bounds. His gains, drills and hours are those of today, so the
 * sums of a week are gathered here after each liveADay(). What he knew, his castle and his defeats
 * are read before the day as well, to see what it changed.
 */
#include "Lord.h"

#include "host/core/Production.h"

#include <algorithm>
#include <cstdio>
#include <utility>

// How the first six weeks go for somebody who gives his own orders. After changing a price or a prize, look at what it prints;
// `REALM_LUCK=2 weeks-tests` lives them with other luck.

TEST_CASE("each of six weeks has a good that one lacks, work for the barracks, fields that count, something new, and enemies whom one survives")
{
    constexpr int weeks = 6;
    constexpr double mostOfAGood = 2'500'000;
    constexpr int longestQuiet = 5;  // days
    TestKingdom kingdom{0};
    if (std::getenv("REALM_LUCK"))
        chance::repeat(std::atoi(std::getenv("REALM_LUCK")));
    Lord lord{kingdom};
    double fields = 0, sweeps = 0;
    int lastNews = 0;
    std::int64_t fit = 0, fitBefore = 0;  // soldiers, yesterday and before the last lost battle
    for (int week = 1; week <= weeks; ++week) {
        CAPTURE(week);
        int shortOn = 0, drills = 0;
        double hours = 0;
        for (int day = 0; day < 7; ++day) {
            const std::size_t known = lord.known.size();
            const int castle = lord.castle();
            const int defeats = lord.defeats();
            lord.liveADay();
            // Today's number goes into fit and yesterday's into before. After a day with a defeat,
            // yesterday's number is what he has to win back; the first day without one compares
            // and clears it. With 1000 fit before the lost battle, more than 850 must be fit on
            // that day.
            const std::int64_t before = std::exchange(fit, lord.soldiers() - lord.wounded());
            if (lord.defeats() > defeats)
                fitBefore = before;
            else if (const auto lost = double(std::exchange(fitBefore, 0)); lost > 0)
                CHECK(double(fit) > 0.85 * lost);
            if (lord.known.size() > known || lord.castle() > castle)
                lastNews = lord.today;
            // A new castle level counts as news too. With the last news on day 3, day 8 still
            // passes and day 9 doesn't.
            CHECK(lord.today - lastNews <= longestQuiet);
            shortOn += lord.isShort;
            hours += lord.hoursOfTraining;
            drills += lord.drills;
            fields += lord.gains["fields"];
            sweeps += lord.gains["sweeps"];
            std::printf("day %2d: castle %2d, %5lld soldiers, %lld wounded, %d of %d attacks lost, %d orders of %.1f hours;", lord.today,
                        lord.castle(), static_cast<long long>(lord.soldiers()), static_cast<long long>(lord.wounded()), lord.defeats(), lord.attacks,
                        lord.drills, lord.drills ? lord.hoursOfTraining / lord.drills : 0);
            for (const auto& [source, goods] : lord.gains)
                std::printf(" %s %.0f,", source.c_str(), goods);
            std::printf(" in store");
            for (const int resource : production::resources()) {
                CHECK(lord.store(resource) < mostOfAGood);
                std::printf(" %.0f", lord.store(resource));
            }
            std::printf("\n");
        }
        std::printf("week %d: last news %d, short on %d days, %.1f hours an order, fields to sweeps %.2f\n", week, lastNews, shortOn, hours / drills,
                    fields / sweeps);
        CHECK(shortOn > 0);
        if (week == 1)
            CHECK(lord.castle() >= 11);
        else
            CHECK(hours > 0.8 * drills);
    }
    CHECK(lord.attacks >= 8);
    // Of 8 attacks he may lose 2, as 3 * 3 is more than 8.
    CHECK(lord.defeats() * 3 <= lord.attacks);
    CHECK(fields > sweeps / 4);
    CHECK(lord.castle() >= 18);
}
