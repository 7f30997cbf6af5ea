/*
 * Checks tasks, contests, achievements and alliances against the values expected in their tables.
 * Single lookups compare known ids with their rows and also ask past the last level or for ids
 * without an entry. Two cases go further: one walks the contest table and follows its daily rows
 * to their notices and texts, the other adds up the achievement points.
 */
#include <doctest/doctest.h>

#include "app/config/Table.h"
#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/objectCateID.h"

using namespace std::chrono_literals;

TEST_CASE("tasks tell what they ask and what they give")
{
    CHECK(*TaskLT::GetTaskReward(60000) == PairList{{90001, 1}, {92000, 1}, {91000, 1}, {93000, 1}, {342, 10}});
    const TaskTarget& castle = TaskLT::GetTaskByTaskID(60000)->Target.front();
    CHECK(castle.targetClass == 3);
    CHECK(castle.object == 20000);
    CHECK(castle.targetNum == 2);
    CHECK(TaskLT::GetQuestNeedTime(69000) == 300s);
    CHECK(TaskLT::GetQuestNeedTime(69075) == 2550s);
    // Task 60000 exists but has no time, which is an empty result and not 0s.
    CHECK_FALSE(TaskLT::GetQuestNeedTime(60000));
    CHECK(*TaskLT::GetQuestReward(69005) == PairList{{46000, 3}});
    CHECK(*TaskLT::GetRefreshCond(objectCateID::DAILY_TASK) == PairList{{102001, 1}});
    CHECK(TaskLT::GetSoloEventReward(4003) == 300);
}

TEST_CASE("each day's contest says what it asks for, and the notice board leads there")
{
    int days = 0;
    readTable("L_Contest", [&days](const TableRow& row) {
        const int tag = row.integer("Tag");
        // Returning leaves only the current row; the rows after it are still read.
        if (tag == 0)
            return;  // those of alliances ask for the same
        ++days;
        CAPTURE(row.integer("ID"));
        CHECK(TaskLT::GetNoticeIndexByTaskID(tag));
        // Asks hasText(), because textOf() answers a missing text with its own key and would hide
        // the gap.
        for (const auto* const text : {"contest_", "notice_contest_"})
            CHECK(hasText(text + std::to_string(row.integer("ID"))));
    });
    // Also guards against a table whose rows were all skipped, in which case the checks above
    // would never run.
    CHECK(days == 7);
}

TEST_CASE("achievements sum up by kind")
{
    CHECK(TaskLT::GetAchievementPoints(140003) == 50);
    CHECK(TaskLT::GetAchievementPoints(1) == 0);
    int sum = 0;
    // Types without achievements must add 0, and a type of 1000 or more would be missing from the
    // sum.
    for (int type = 0; type < 1000; ++type)
        sum += TaskLT::GetAchievementTypePoints(type);
    CHECK(sum == TaskLT::GetAchievementTotalPoints());
    CHECK(TaskLT::GetAchievementPriceByID(140000) == std::vector<Pair>{{342, 100}, {49000, 1}});
    CHECK(TaskLT::GetAchievementTargetID(140004) == std::vector{21000, 21001, 21002, 21003});
    CHECK(TaskLT::GetAchievementTarget(140004)->at(3).targetNum == 5);
    CHECK(TaskLT::GetAchievementSpecialBuffid(49013) == 40013);
    CHECK(TaskLT::GetLimitedChallengeIndexByTaskID(4507)->Index == 8);
    CHECK(TaskLT::GetNoticeIndexByTaskID(26) == nullptr);
}

TEST_CASE("alliances: shops, gifts and welfare")
{
    CHECK(*AllianceLT::GetShopCond(121000) == PairList{{362, 7000}});
    CHECK(*AllianceLT::GetShopResult(124000) == ResultList{{121005, 1, 1}});
    CHECK(AllianceLT::GetShopCond(999) == nullptr);
    CHECK(AllianceLT::GetGiftCount(9) == 10);
    // Level 9 is the last gift level, so 10 gives a count of 0 and no experience value at all.
    CHECK(AllianceLT::GetGiftCount(10) == 0);
    CHECK_FALSE(AllianceLT::GetEXP(10));
    CHECK(AllianceLT::GetMaxGiftLevel() == 9);
    CHECK(AllianceLT::HeadCount(10) == 70);
    CHECK(AllianceLT::AllianceFundShopIDList(2) == std::vector{124006, 124007});
    CHECK(AllianceLT::GetActiveReward().first.front().Point == 50);
    CHECK(AllianceLT::GetActiveReward().second == 300);
    CHECK(AllianceLT::GetLoginReward().second == 40);
    const AllianceActiveScore helped = AllianceLT::GetActiveScore(64014, 3);
    CHECK(helped.MaxCount == 20);
    CHECK(helped.points == 3);
    CHECK(helped.highest == 20);
    CHECK(AllianceLT::AllianceTechnology().highestLevel(49200) == 3);
    CHECK(AllianceLT::AllianceTechnology().highestLevel(49201) == 10);
}
