#include "NewcomerStudy.h"

#include <doctest/doctest.h>

#include <array>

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
        CHECK(chapter.firstWins > 0.95 * newcomers * zones);
        CHECK(chapter.extraFights < 2 * newcomers);
    }
}
