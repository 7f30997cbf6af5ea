/*
 * Runs many simulated newcomers and judges them together, since a single one may have bad luck.
 * The seeds are the loop's numbers, so a run can be repeated exactly, and a change in heroes,
 * rewards or battle rules shows as a shifted total.
 */
#include "NewcomerStudy.h"

#include <doctest/doctest.h>

#include <array>

TEST_CASE("whoever only does what the lessons say wins the three trials to which they lead")
{
    constexpr int newcomers = 50, first = 340000, zones = 3;
    int won = 0;
    for (unsigned luck = 0; luck < newcomers; ++luck) {
        NewcomerStudy study{luck, NewcomerStudy::Care::OnlyLessons};
        // A lost zone ends the loop, so a newcomer is counted only after winning all three in a
        // row.
        for (int zone = first; zone < first + zones && study.playZone(zone); ++zone)
            won += zone == first + zones - 1;
    }
    // At least 46 of the 50.
    CHECK(won > 0.9 * newcomers);
}

TEST_CASE("a newcomer goes through three chapters without a wall")
{
    constexpr int newcomers = 20, zones = 18;
    std::array<NewcomerStudy::Chapter, 3> all;
    for (unsigned luck = 0; luck < newcomers; ++luck) {
        NewcomerStudy study{luck};
        for (int chapter = 0; chapter < 3; ++chapter) {
            const auto played = study.playChapter(chapter);
            all[std::size_t(chapter)].firstWins += played.firstWins;
            all[std::size_t(chapter)].extraFights += played.extraFights;
            all[std::size_t(chapter)].idleWins += played.idleWins;
            all[std::size_t(chapter)].seconds += played.seconds;
        }
    }
    for (const auto& chapter : all) {
        CAPTURE(chapter.idleWins);
        CAPTURE(chapter.seconds / chapter.firstWins);
        // 20 newcomers with 18 zones each make 360 first visits, of which more than 342 must be
        // won.
        CHECK(chapter.firstWins > 0.95 * newcomers * zones);
        // Fewer than 40 in the whole chapter, which is under two for each newcomer.
        CHECK(chapter.extraFights < 2 * newcomers);
    }
}
