/*
 * Answers questions about chests from four tables, each loaded on first use and then kept in a
 * function static, so the pointers and references handed out stay valid until the program ends.
 * The read functions turn table rows into structs, and the getters find a row by its key or walk
 * through the rows. What a chest may hold takes two steps: its row names award lists, and GetAward
 * resolves those.
 */
#include "app/config/chest/ChestsLT.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"

namespace {

LevelRange range(const TableRow& row, std::string_view column)
{
    const std::vector<int> ends = row.integers(column);
    // Equal ends pass as a range of one value: 5 and 5 is accepted, 9 and 5 is refused.
    if (ends.size() != 2 || ends[0] > ends[1])
        row.refuse(column, "must hold the lowest and the highest value");
    return {ends[0], ends[1]};
}

const Table<ChestDropoutRow>& grades()
{
    static const Table<ChestDropoutRow> table{"L_ChestDropout", &ChestDropoutRow::ID};
    return table;
}

// The getters by grade share this lookup, so an unknown grade is logged here once and they only
// pass on null or nullopt.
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
    // Only the first result of Reward is kept; further ones in the column are ignored.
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

// Ranges include both ends, and the first matching row wins. With a row for 5 to 9 worth 30
// points, castle level 9 gives 30; a level in no row's range gives 50.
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

// An unknown list gives a shared empty one, so GetBoxRewardList can loop over the result without a
// check.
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
    // Stands outside the if, so even an unknown chest returns this one entry.
    rewards.push_back({objectCateID::GOLD, "1-150"});
    return rewards;
}

const std::deque<ChestFreeRow>& ChestsLT::Boxfreereward()
{
    static const Table<ChestFreeRow> table{"L_ChestFree", &ChestFreeRow::ID};
    return table.rows();
}
