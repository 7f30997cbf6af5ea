#include "app/config/chest/ChestsLT.h"

#include <array>
#include <cmath>
#include <map>

#include <fmt/format.h>

#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"

namespace {

LevelRange range(const TableRow& row, std::string_view column)
{
    const std::vector<int> ends = row.integers(column);
    if (ends.size() != 2 || ends[0] > ends[1])
        row.refuse(column, "must hold the lowest and the highest value");
    return {ends[0], ends[1]};
}

const Table<ChestDropoutRow>& grades()
{
    static const Table<ChestDropoutRow> table{"L_ChestDropout", &ChestDropoutRow::ID};
    return table;
}

const ChestDropoutRow* findGrade(int grade)
{
    const ChestDropoutRow* row = grades().find(grade);
    if (!row)
        engine::logWarning("there is no grade {} of chests", grade);
    return row;
}

struct AwardRow {
    int ID;
    ResultList Award;

    static AwardRow read(const TableRow& row) { return {row.integer("ID"), row.results("Award")}; }
};

// Constants by number; a cell that isn't there is nothing.
struct ConfigRow {
    int ID;
    std::array<std::optional<double>, 6> Data;

    static ConfigRow read(const TableRow& row)
    {
        ConfigRow config{.ID = row.integer("ID"), .Data = {}};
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

std::chrono::seconds seconds(std::optional<double> value)
{
    return std::chrono::seconds{static_cast<int>(value.value_or(0))};
}

} // namespace

ChestDropoutRow ChestDropoutRow::read(const TableRow& row)
{
    return {
        .ID = row.integer("ID"),
        .BoxID = row.integers("BoxID"),
        .PVPLv = range(row, "PVPLv"),
        .PVELv = range(row, "PVELv"),
        .PVPLost = row.numbers("PVPLost"),
        .PVELost = row.numbers("PVELost"),
        .HeroTowerLv = range(row, "HeroTowerLv"),
        .Integral = row.integer("Integral"),
    };
}

ChestInfoRow ChestInfoRow::read(const TableRow& row)
{
    return {
        .ID = row.integer("ID"),
        .gold = range(row, "gold"),
        .RegularDrop = row.pairs("RegularDrop"),
        .HRandomTimes = row.integer("HRandomTimes"),
        .HeroRandom = row.pairs("HeroRandom"),
        .MRandomTimes = row.integer("MRandomTimes"),
        .MateriaRandom = row.pairs("MateriaRandom"),
        .GRandomTimes = row.integer("GRandomTimes"),
        .GemRandom = row.pairs("GemRandom"),
        .UnlockTime = row.seconds("UnlockTime"),
    };
}

ChestFreeRow ChestFreeRow::read(const TableRow& row)
{
    const ResultList reward = row.results("Reward");
    return {.ID = row.integer("ID"), .key = reward.front().key, .value = static_cast<int>(reward.front().value)};
}

int ChestsLT::GetChestsAllRankLen()
{
    return static_cast<int>(grades().rows().size());
}

const ChestDropoutRow* ChestsLT::GetDropout(int grade)
{
    return findGrade(grade);
}

std::optional<LevelRange> ChestsLT::GetPVPLV(int grade)
{
    const ChestDropoutRow* row = findGrade(grade);
    return row ? std::optional(row->PVPLv) : std::nullopt;
}

std::optional<LevelRange> ChestsLT::GetPVELV(int grade)
{
    const ChestDropoutRow* row = findGrade(grade);
    return row ? std::optional(row->PVELv) : std::nullopt;
}

std::optional<std::pair<LevelRange, int>> ChestsLT::GetLvAndIntegral(int grade)
{
    const ChestDropoutRow* row = findGrade(grade);
    return row ? std::optional(std::pair{row->HeroTowerLv, row->Integral}) : std::nullopt;
}

int ChestsLT::GetIntegral(int castleLv)
{
    constexpr int outsideAllRanges = 50;
    for (const ChestDropoutRow& row : grades().rows())
        if (row.HeroTowerLv.contains(castleLv))
            return row.Integral;
    return outsideAllRanges;
}

const ChestInfoRow* ChestsLT::GetChest(int chest)
{
    static const Table<ChestInfoRow> table{"L_ChestInfo", &ChestInfoRow::ID};
    return table.find(chest);
}

const ResultList& ChestsLT::GetAward(int list)
{
    static const ResultList none;
    static const Table<AwardRow> table{"L_ChestAwardInfo", &AwardRow::ID};
    const AwardRow* row = table.find(list);
    return row ? row->Award : none;
}

std::vector<ChestReward> ChestsLT::GetBoxRewardList(int chest)
{
    std::vector<ChestReward> rewards;
    const auto add = [&](const PairList& lists) {
        for (const Pair& list : lists)
            for (const Result& award : GetAward(list.key))
                if (std::none_of(rewards.begin(), rewards.end(), [&](const ChestReward& one) { return one.key == award.key; }))
                    rewards.push_back({award.key, fmt::format("{}", award.value)});
    };
    if (const ChestInfoRow* row = GetChest(chest)) {
        add(row->RegularDrop);
        add(row->HeroRandom);
        add(row->MateriaRandom);
        add(row->GemRandom);
    }
    rewards.push_back({objectCateID::GOLD, "1-150"});
    return rewards;
}

const std::deque<ChestFreeRow>& ChestsLT::Boxfreereward()
{
    static const Table<ChestFreeRow> table{"L_ChestFree", &ChestFreeRow::ID};
    return table.rows();
}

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
    return (grade <= columns ? constant(lowGrades, grade) : constant(highGrades, grade - columns)).value_or(0);
}

std::optional<int> GlobalLT::GetChestOpenGold(int slot)
{
    constexpr int freeSlots = 4;
    const auto gold = constant(slotGold, slot - freeSlots);
    return gold ? std::optional(static_cast<int>(*gold)) : std::nullopt;
}

GlobalLT::Life GlobalLT::GetChestLifeAndReduce()
{
    return {std::chrono::floor<std::chrono::hours>(seconds(constant(slotLife, 1))), static_cast<int>(number(slotLife, 2))};
}

double GlobalLT::GetOutputPunish(double percent, double output)
{
    double result = output;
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
    return std::llround(number(stars + 1 + star, 2));
}

std::optional<Pair> GlobalLT::GetBuildUnlockCond(int kind)
{
    static const std::map<int, int> rows{
        {Build_Cate::Build_Embassy, 62}, {Build_Cate::Build_WarHalls, 63}, {Build_Cate::Build_HeroCemetery, 64}, {Build_Cate::Build_Altar, 65}};
    const auto row = rows.find(kind);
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
