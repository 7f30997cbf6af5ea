/*
 * Looks up what VIP levels, login calendars and the arena grant. Part of it reads tables, loaded
 * at first use and kept; the Mvip functions and GetCostGold search a list of levels that the
 * caller passes in instead. Lists from the tables come back as pointers or references into the
 * kept data, those from the caller's levels as copies. A miss is answered in a way that fits the
 * return type, such as null, -1, 0 or, for the arena, the row of level 0.
 */
#include "app/config/vip/VIPLT.h"

#include <fmt/format.h>

#include "app/config/Table.h"
#include "engine/base/Log.h"

namespace {

struct VIPDataRow {
    int Vip_cate;
    std::vector<int> values;

    static VIPDataRow read(const TableRow& row)
    {
        VIPDataRow data{.Vip_cate = row.integer("Vip_cate"), .values = {}};
        // The columns are read in rising order, so a value's place is its VIP level: Lv3 lands in
        // values[3]. GetVIPCount relies on this.
        for (int lv = 0; lv <= VIPLT::topLevel; ++lv)
            data.values.push_back(row.integer(fmt::format("Lv{}", lv)));
        return data;
    }
};

struct DailyLoginRewardRow {
    int ID;
    int Day;
    PairList Reward;

    static DailyLoginRewardRow read(const TableRow& row)
    {
        return {.ID = row.integer("ID"), .Day = row.integer("Day"), .Reward = row.pairs("Reward")};
    }
};

const VIPLevelRow* findLevel(int lv)
{
    static const Table<VIPLevelRow> table{"L_VIPLevel", &VIPLevelRow::Lv};
    const VIPLevelRow* row = table.find(lv);
    if (!row)
        engine::logWarning("there is no VIP level {}", lv);
    return row;
}

const Table<DailyLoginRewardRow>& calendars()
{
    // The day takes the place of a level in the key, which is why GetVIPLoginMaxDay can ask for
    // the highest level.
    static const Table<DailyLoginRewardRow> table{"L_DailyLoginReward", &DailyLoginRewardRow::ID, &DailyLoginRewardRow::Day};
    return table;
}

const PairList* filled(const PairList& list)
{
    // Callers need just one test: null stands for a level with nothing to give as well as for a
    // missing one. Only the missing one is logged, by findLevel.
    return list.empty() ? nullptr : &list;
}

// The cap that GetMvipExp puts on the level.
constexpr int topMvipLevel = 10;

const MvipLevel* findMvip(const std::vector<MvipLevel>& levels, int lv)
{
    // The levels may come in any order and have gaps. The result points into the caller's vector,
    // so it must not outlive it.
    const auto found = std::find_if(levels.begin(), levels.end(), [lv](const MvipLevel& level) { return level.lv == lv; });
    return found == levels.end() ? nullptr : &*found;
}

PairList mvipList(const std::vector<MvipLevel>& levels, int lv, PairList MvipLevel::* which)
{
    // Levels below 1 read as 1. The list is returned by value because the vector belongs to the
    // caller.
    const MvipLevel* level = findMvip(levels, std::max(lv, 1));
    return level ? level->*which : PairList{};
}

} // namespace

VIPLevelRow VIPLevelRow::read(const TableRow& row)
{
    return {
        .Lv = row.integer("Lv"),
        .Exp = row.integer("Exp"),
        .Reward = row.pairsOrNone("Reward"),
        .Benefits = row.pairsOrNone("Benefits"),
    };
}

ArenaBaseDataRow ArenaBaseDataRow::read(const TableRow& row)
{
    return {
        .VIPLv = row.integer("VIPLv"),
        .FreeChallengeCount = row.integer("FreeChallengeCount"),
        .BuyChallengeCountNeedMoney = row.integer("BuyChallengeCountNeedMoney"),
        .BuyChallengeLimitCount = row.integer("BuyChallengeLimitCount"),
        .ClearCoolTimeCost = row.integer("ClearCoolTimeCost"),
        .CoolDownTime = row.seconds("CoolDownTime"),
    };
}

std::optional<int> VIPLT::GetEXP(int lv)
{
    const VIPLevelRow* row = findLevel(lv);
    return row ? std::optional(row->Exp) : std::nullopt;
}

const PairList* VIPLT::GetReward(int lv)
{
    const VIPLevelRow* row = findLevel(lv);
    return row ? filled(row->Reward) : nullptr;
}

const PairList* VIPLT::GetBenefits(int lv)
{
    const VIPLevelRow* row = findLevel(lv);
    return row ? filled(row->Benefits) : nullptr;
}

const std::map<int, std::vector<int>>& VIPLT::VIPData()
{
    // The values are copied because the table goes away once the map is built. A repeated Vip_cate
    // keeps the later row.
    static const auto data = [] {
        const Table<VIPDataRow> table{"L_VIPData"};
        std::map<int, std::vector<int>> byCate;
        for (const VIPDataRow& row : table.rows())
            byCate[row.Vip_cate] = row.values;
        return byCate;
    }();
    return data;
}

int VIPLT::GetVIPCount(int cate, int lv)
{
    const auto values = VIPData().find(cate);
    // Both bounds are included, since a privilege has topLevel + 1 values. Without this test a
    // level out of range would index outside the vector.
    if (values != VIPData().end() && lv >= 0 && lv <= topLevel)
        return values->second[lv];
    engine::logWarning("there is no VIP privilege {} at level {}", cate, lv);
    return -1;
}

const PairList& VIPLT::GetVIPReward(int day, int cate)
{
    // The calendar is the first key and the day the second, the reverse of this method's
    // parameters.
    const DailyLoginRewardRow* row = calendars().find(cate, day);
    if (!row)
        engine::logWarning("login calendar {} has no day {}", cate, day);
    // PairList::none outlives the call, as a temporary list would not, so the returned reference
    // stays valid.
    return row ? row->Reward : PairList::none;
}

int VIPLT::GetVIPLoginMaxDay(int cate)
{
    return calendars().highestLevel(cate);
}

const ArenaBaseDataRow& VIPLT::GetArenaBaseDataByVip(int lv, bool active)
{
    static const Table<ArenaBaseDataRow> table{"L_ArenaBaseData", &ArenaBaseDataRow::VIPLv};
    // Without an active VIP the row of level 0 applies, whatever lv is; an active level that has
    // no row falls back to it too. The table must therefore hold level 0.
    const ArenaBaseDataRow* row = active ? table.find(lv) : nullptr;
    return row ? *row : *table.find(0);
}

PairList VIPLT::GetMvipReward(const std::vector<MvipLevel>& levels, int lv)
{
    return mvipList(levels, lv, &MvipLevel::reward);
}

PairList VIPLT::GetMvipBenefits(const std::vector<MvipLevel>& levels, int lv)
{
    return mvipList(levels, lv, &MvipLevel::benefit);
}

PairList VIPLT::GetCostGold(const std::vector<MvipLevel>& levels, int lv)
{
    return mvipList(levels, lv, &MvipLevel::cond);
}

int VIPLT::GetMvipExp(const std::vector<MvipLevel>& levels, int lv)
{
    // Levels above 10 read as 10, so lv 12 gives the exp of level 10. Unlike mvipList, this does
    // not raise 0 to 1: if the list has no level 0, the answer is 0.
    const MvipLevel* level = findMvip(levels, std::min(lv, topMvipLevel));
    return level ? level->exp : 0;
}
