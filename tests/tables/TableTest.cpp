/*
 * Checks how table text becomes rows, how rows are found, which message a fault gives, and how
 * texts are filled. Small tables written in the test serve for the parser. The VIP limits come
 * from the game's own tables, and the monthly levels from a list built here.
 */
#include <doctest/doctest.h>

#include "app/config/Table.h"
#include "app/config/Text.h"
#include "app/config/vip/VIPLT.h"

namespace {

// Table<Row> makes its rows through read(), which takes cells by column name. The braces evaluate
// from left to right, so the first faulty cell in this order is the one reported.
struct Row {
    int Kind;
    int Lv;
    double Share;
    PairList Cost;

    static Row read(const TableRow& row) { return {row.integer("Kind"), row.integer("Lv"), row.number("Share"), row.pairsOrNone("Cost")}; }
};

// Returns the message of the TableError, or an empty string if the text loads; other exceptions
// pass through and fail the case.
std::string loadError(std::string_view content)
{
    Table<Row> table;
    try {
        table.addText("L_Test", content);
    } catch (const TableError& error) {
        return error.what();
    }
    return {};
}

} // namespace

TEST_CASE("rows are found by kind and level, and the last of two equal ones counts")
{
    Table<Row> table{&Row::Kind, &Row::Lv};
    table.addText("L_Test", "Kind\tLv\tShare\tCost\n"
                            "7\t2\t0.25\t357:180 358:27.2\n"
                            "5\t1\t1\t\n"
                            "7\t1\t-3\t357:1 357:2\n"
                            "7\t2\t0.5\t\n");

    CHECK(table.find(7, 2)->Share == 0.5);
    CHECK(table.find(7, 1)->Cost == PairList{{357, 2}});
    // rows() keeps the order of the text and also the first row for 7 and 2, which find() no
    // longer gives.
    CHECK(table.rows().front().Cost.value(358) == 27.2);
    CHECK(table.find(5, 1)->Cost.empty());
    CHECK(table.find(6) == nullptr);
    CHECK(table.highestLevel(7) == 2);
    CHECK(table.highestLevel(6) == 0);
    CHECK(table.levels(7).size() == 2);
}

TEST_CASE("a fault in a table is refused at load and names its place")
{
    CHECK(loadError("Kind\tShare\tCost\n1\t1\t\n") == "L_Test, line 2, column Lv: the table has no such column");
    CHECK(loadError("Kind\tLv\tShare\tCost\n1\t1\t1\t\n1\t\t1\t\n") == "L_Test, line 3, column Lv: is empty");
    CHECK(loadError("Kind\tLv\tShare\tCost\n1\t1.5\t1\t\n") == "L_Test, line 2, column Lv: '1.5' is not a whole number");
    CHECK(loadError("Kind\tLv\tShare\tCost\n1\t1\t1\t357\n") == "L_Test, line 2, column Cost: '' is not a number");
    CHECK(loadError("Kind\tLv\tShare\tCost\n1\t1\t1\n") == "L_Test, line 2: 3 cells for 4 columns");
}

TEST_CASE("VIP limits hold only while VIP is active, and only for levels that exist")
{
    CHECK(VIPLT::GetArenaBaseDataByVip(7, true).BuyChallengeLimitCount == 35);
    CHECK(VIPLT::GetArenaBaseDataByVip(7, false).BuyChallengeLimitCount == 0);
    CHECK(VIPLT::GetArenaBaseDataByVip(99, true).BuyChallengeLimitCount == 0);
    CHECK(VIPLT::GetVIPCount(104, 15) == 10800);
    // Past the last level the answer is -1 and not 0, so a caller can tell a missing entry from a
    // limit of nothing.
    CHECK(VIPLT::GetVIPCount(104, 16) == -1);
    CHECK(VIPLT::GetVIPCount(105, 0) == -1);
    CHECK(VIPLT::GetBenefits(0) == nullptr);
    CHECK(VIPLT::GetBenefits(10)->value(432) == 0.15);
    CHECK(VIPLT::GetVIPLoginMaxDay(100) == 15);
    CHECK(VIPLT::GetVIPReward(16, 100).empty());
}

TEST_CASE("a player without monthly VIP is shown its first level")
{
    const std::vector<MvipLevel> levels = {{1, 100, {{342, 50}}, {{415, 0.05}}, {{342, 10}}}, {10, 9000, {}, {}, {}}};
    CHECK(VIPLT::GetMvipReward(levels, 0) == PairList{{342, 50}});
    // Level 0 lies below the first level, so it is shown that level's reward but has no points; 12
    // lies above the last, 10, and gets its 9000.
    CHECK(VIPLT::GetMvipExp(levels, 0) == 0);
    CHECK(VIPLT::GetMvipExp(levels, 12) == 9000);
    CHECK(VIPLT::GetMvipBenefits({}, 1).empty());
}

TEST_CASE("a text is filled, read in English where its language lacks it, and never empty")
{
    CHECK(fillPlaces("{name} to level {level}, {unknown}", {{"level", 3}, {"name", "Castle"}}) == "Castle to level 3, {unknown}");
    // A place that is never closed runs to the end of the text.
    CHECK(fillPlaces("{name", {{"name", "Castle"}}) == "Castle");
    CHECK(textOf("no_such_text") == "no_such_text");
}
