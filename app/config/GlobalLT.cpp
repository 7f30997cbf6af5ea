/*
 * Answers questions about the game's constants from one table, L_ChestConfig, where a constant is
 * a row number and a column from 1 to 6. Every getter goes through constant(), which leaves a gap
 * empty, or number(), which makes it 0, and then adds its own arithmetic or conversion. Nothing is
 * kept between calls but the table, read at first use.
 */
#include "app/config/GlobalLT.h"

#include <array>
#include <cmath>
#include <map>

#include <fmt/format.h>

#include "app/config/Table.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"

namespace {

// Constants by number; a cell that isn't there is nothing.
struct ConfigRow {
    int ID;
    std::array<std::optional<double>, 6> Data;

    static ConfigRow read(const TableRow& row)
    {
        ConfigRow config{.ID = row.integer("ID"), .Data = {}};
        // Columns are named from 1 while the array counts from 0: Data1 lands in Data[0].
        for (std::size_t i = 0; i < config.Data.size(); ++i)
            config.Data[i] = row.numberOrNone(fmt::format("Data{}", i + 1));
        return config;
    }
};

enum Constant {
    qualities = 82,
    freeCoolTime = 91,
    pointsCoolTime = 92,
    waitTime = 93,
    tempLife = 94,
    waitGold = 101,
    lowGrades = 102,
    highGrades = 103,
    slotGold = 111,
    slotLife = 112,
};

// Columns outside 1 to 6 give nothing, just as a missing row or empty cell does. Getters lean on
// this and pass on a quality, grade or slot unchecked.
std::optional<double> constant(int id, int column)
{
    static const Table<ConfigRow> table{"L_ChestConfig", &ConfigRow::ID};
    const ConfigRow* row = table.find(id);
    return row && column >= 1 && column <= static_cast<int>(row->Data.size()) ? row->Data[column - 1] : std::nullopt;
}

double number(int id, int column)
{
    return constant(id, column).value_or(0);
}

// Fractions of a second are cut off: 90.7 becomes 90.
std::chrono::seconds seconds(std::optional<double> value)
{
    return std::chrono::seconds{static_cast<int>(value.value_or(0))};
}

} // namespace

std::chrono::seconds GlobalLT::GetChestsFreeCoolWaitTime()
{
    return seconds(constant(freeCoolTime, 1));
}

std::vector<double> GlobalLT::GetChestsQualities()
{
    constexpr int most = 4;
    std::vector<double> shares;
    for (int quality = 1; quality <= most; ++quality)
        shares.push_back(number(qualities, quality));
    return shares;
}

std::chrono::seconds GlobalLT::GetPointsChestCoolWaitTime()
{
    return seconds(constant(pointsCoolTime, 1));
}

std::chrono::seconds GlobalLT::GetTempChestLife()
{
    return seconds(constant(tempLife, 1));
}

std::chrono::seconds GlobalLT::GetChestsWaitTime(int quality)
{
    return seconds(constant(waitTime, quality));
}

double GlobalLT::GetWaitConsumeGold(int quality)
{
    return constant(waitGold, quality).value_or(0);
}

double GlobalLT::GetGrade(int grade)
{
    constexpr int columns = 6;
    // Grades run on over two rows: grade 6 is column 6 of row 102, grade 8 is column 2 of row 103.
    return (grade <= columns ? constant(lowGrades, grade) : constant(highGrades, grade - columns)).value_or(0);
}

std::optional<int> GlobalLT::GetChestOpenGold(int slot)
{
    constexpr int freeSlots = 4;
    // Slot 5 reads column 1. Slots 1 to 4 give a column of 0 or less and so have no price.
    const auto gold = constant(slotGold, slot - freeSlots);
    return gold ? std::optional(static_cast<int>(*gold)) : std::nullopt;
}

GlobalLT::Life GlobalLT::GetChestLifeAndReduce()
{
    // The table holds seconds, and only whole hours count: 5400 becomes 1 hour.
    return {std::chrono::floor<std::chrono::hours>(seconds(constant(slotLife, 1))), static_cast<int>(number(slotLife, 2))};
}

double GlobalLT::GetOutputPunish(double percent, double output)
{
    double result = output;
    // The last row that matches wins, so the limits should fall from row to row. With limits 50,
    // 30 and 10, a percent of 20 ends with row 2; if its share is -0.2, an output of 100 becomes
    // 80. Shares don't add up, as each starts from the full output.
    for (int row = 1; row <= 3; ++row)
        if (percent <= number(row, 1))
            result = output * (1 + number(row, 2));
    return result;
}

GlobalLT::Resume GlobalLT::GetResumeTimeAndNum()
{
    return {seconds(constant(4, 2)), static_cast<int>(number(4, 1))};
}

std::int64_t GlobalLT::GetResumeNeedGold(double percent)
{
    constexpr double rounding = 1e-9;
    // With steps of 10 at 5 gold, 30 costs 15 and 31 costs 20. The small margin keeps a quotient
    // such as 3.0000000000000004 from being charged as a fourth step.
    return std::llround(std::ceil(percent / number(5, 1) - rounding) * number(5, 2));
}

constexpr int stars = 30, debris = 40;  // the rows before the first star and the first quality

double GlobalLT::GetHeroGrow(int star)
{
    return number(stars + star, 4);
}
double GlobalLT::GetHeroGrowWithData5(int star)
{
    return number(stars + star, 5);
}
std::int64_t GlobalLT::GetNeedChip(int star)
{
    // The price stands in the row of the star to be reached: for star 2 that is row 33.
    return std::llround(number(stars + 1 + star, 2));
}

std::optional<Pair> GlobalLT::GetBuildUnlockCond(int kind)
{
    static const std::map<int, int> rows{
        {Build_Cate::Build_Embassy, 62}, {Build_Cate::Build_WarHalls, 63}, {Build_Cate::Build_HeroCemetery, 64}, {Build_Cate::Build_Altar, 65}};
    const auto row = rows.find(kind);
    // The condition is always on the castle; an empty cell asks for 1. Other kinds of building
    // have no condition here.
    return row == rows.end() ? std::nullopt : std::optional(Pair{Build_Cate::Build_Castle, constant(row->second, 2).value_or(1)});
}

static double sumOf(std::span<const GlobalLT::Debris> list, int column)
{
    double sum = 0;
    for (const auto& [quality, count] : list)
        sum += number(debris + quality, column) * static_cast<double>(count);
    return sum;
}

static double sumOf(std::span<const GlobalLT::Rank> list, int column)
{
    double sum = 0;
    // The star's factor multiplies the value of the quality: a factor of 40 and a value of 10 make
    // 400.
    for (const auto& [star, quality] : list)
        sum += number(stars + star, 3) * number(debris + quality, column);
    return sum;
}

double GlobalLT::GetDebrisToCoin(std::span<const Debris> list)
{
    return sumOf(list, 2);
}
double GlobalLT::GetDebrisToExp(std::span<const Debris> list)
{
    return sumOf(list, 1);
}
double GlobalLT::GetHeroToCoin(std::span<const Rank> list)
{
    return sumOf(list, 2);
}
double GlobalLT::GetHeroToExp(std::span<const Rank> list)
{
    return sumOf(list, 1);
}

static std::optional<std::int64_t> priceOfHeroes(int kind, int column)
{
    // Row 0 stands for an unknown kind and ends the search before the table is asked. A price in
    // anything but gold also gives nothing.
    const int row = kind == BuyHeroType::goldType ? 15 : kind == BuyHeroType::vipType ? 19 : 0;
    return row && number(row, 1) == objectCateID::GOLD ? std::optional(std::llround(number(row, column))) : std::nullopt;
}

std::optional<std::int64_t> GlobalLT::GetBuyheroOnceGold(int kind)
{
    return priceOfHeroes(kind, 2);
}
std::optional<std::int64_t> GlobalLT::GetBuyheroTensGold(int kind)
{
    return priceOfHeroes(kind, 4);
}
