/*
 * Answers questions about the troop trials, the hero trials and the stamina they cost. Each table
 * is read on the first call that needs it and kept in a function-local static that nothing changes
 * later, so rows can be handed out by pointer or reference without a copy. Troop zones are reached
 * through an index by chapter, or by a scan for their number; hero zones through a keyed table, or
 * by a scan for their chapter and type. A chapter or hero zone that is not found is logged once
 * per question, and the caller then gets an empty, zero or default answer.
 */
#include "app/config/world/WorldMapLT.h"

#include <algorithm>
#include <cstdio>

#include "app/config/Table.h"
#include "app/constant/WholeDefineTrials.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

// The zones of both trials, and the stamina that they cost.
namespace {

const Table<PVEZoneRow>& pveZones()
{
    static const Table<PVEZoneRow> zones{"L_PVEZoneChapter", &PVEZoneRow::ZoneID};
    return zones;
}

// Groups the troop zones by chapter, in the order of the table. The lists hold pointers into the
// vector of L_ZoneChapter(), so that vector must not change after it is loaded.
const std::map<int, WorldMapLT::Zones>& chapters()
{
    static const auto byChapter = [] {
        std::map<int, WorldMapLT::Zones> found;
        // operator[] makes a chapter's list only when there is a zone to put in it, so no list in
        // the map is empty. GetChapterMap relies on this when it takes front().
        for (const ZoneChapterRow& zone : WorldMapLT::L_ZoneChapter())
            found[zone.ChapterID].push_back(&zone);
        return found;
    }();
    return byChapter;
}

// An unknown chapter is logged by GetChapterInfoByID, while a zone that is missing from a known
// chapter gives nullptr without a warning.
const ZoneChapterRow* findZone(int chapter, int zone)
{
    if (const auto* zones = WorldMapLT::GetChapterInfoByID(chapter))
        for (const ZoneChapterRow* row : *zones)
            if (row->ZoneID == zone)
                return row;
    return nullptr;
}

std::vector<const PVEZoneRow*> zonesOf(int chapter, PVEZoneType type)
{
    std::vector<const PVEZoneRow*> zones;
    for (const PVEZoneRow& zone : pveZones().rows())
        if (zone.ChapterID == chapter && zone.Type == type)
            zones.push_back(&zone);
    return zones;
}

// Keeps the key and value of each result and drops its third part.
std::vector<Pair> rewardsOf(const ResultList& results)
{
    std::vector<Pair> rewards;
    for (const Result& result : results)
        rewards.push_back({result.key, result.value});
    return rewards;
}

// All the figures for buying stamina and exploration stand in one row of L_PVEZoneBuyData. The
// PairList columns are steps looked up by a key, such as the castle level in VitalityMaxNum.
struct BuyDataRow {
    int VitalityNum;
    int VitalityTimeVal;
    PairList VitalityMaxNum;
    int VitalitySingleNum;
    PairList VitalityMoney;
    PairList VitalityBuyMaxNum;
    int ExploreSingleNum;
    PairList ExploreMoney;
    PairList ExploreBuyMaxNum;

    static BuyDataRow read(const TableRow& row)
    {
        return {
            .VitalityNum = row.integer("VitalityNum"),
            .VitalityTimeVal = row.integer("VitalityTimeVal"),
            .VitalityMaxNum = row.pairs("VitalityMaxNum"),
            .VitalitySingleNum = row.integer("VitalitySingleNum"),
            .VitalityMoney = row.pairs("VitalityMoney"),
            .VitalityBuyMaxNum = row.pairs("VitalityBuyMaxNum"),
            .ExploreSingleNum = row.integer("ExploreSingleNum"),
            .ExploreMoney = row.pairs("ExploreMoney"),
            .ExploreBuyMaxNum = row.pairs("ExploreBuyMaxNum"),
        };
    }
};

const BuyDataRow& buyData()
{
    // Only the first row counts. An empty table makes at(0) throw, and as the static is then not
    // initialised, the next call reads the table again.
    static const BuyDataRow row = readRows<BuyDataRow>("L_PVEZoneBuyData").at(0);
    return row;
}

// "1970-01-01 18:59:59": only the time of the day counts.
int secondOfDay(const TableRow& row, std::string_view column)
{
    // The starred conversions skip the date and are not counted, so a well-formed text gives
    // exactly 3.
    int hour = 0, minute = 0, second = 0;
    if (std::sscanf(row.text(column).c_str(), "%*d-%*d-%*d %d:%d:%d", &hour, &minute, &second) != 3)
        row.refuse(column, "is not a date and time");
    // For 18:59:59 this is (18 * 60 + 59) * 60 + 59 = 68399.
    return (hour * 60 + minute) * 60 + second;
}

}

ZoneChapterRow ZoneChapterRow::read(const TableRow& row)
{
    // Only the value of the first pair is kept, as the zone to clear before; without a pair the
    // zone has no such condition.
    const PairList unlock = row.pairsOrNone("UnlockCond");
    // Holds the row first and the column second; with fewer than two numbers at() throws.
    const std::vector<int> place = row.integers("Coordinate");
    return {
        .ZoneID = row.integer("ZoneID"),
        .ChapterID = row.integer("ChapterID"),
        .UnlockZone = unlock.empty() ? std::nullopt : std::optional(static_cast<int>(unlock.front().value)),
        .EnterCond = row.pairs("EnterCond"),
        .TroopList = row.results("TroopList"),
        .BaseReward = row.resultsOrNone("BaseReward"),
        .Vitality = row.integer("Vitality"),
        .Lv = row.integer("Lv"),
        .row = place.at(0),
        .column = place.at(1),
        .Map = row.integer("Map"),
    };
}

// AgainAttack is true for exactly 1, and any other number counts as false. GetGoodsPathList leaves
// out the zones where it is false.
PVEZoneRow PVEZoneRow::read(const TableRow& row)
{
    return {
        .ZoneID = row.integer("ZoneID"),
        .ChapterID = row.integer("ChapterID"),
        .Type = row.integer("Type"),
        .AgainAttack = row.integer("AgainAttack") == 1,
        .UnlockCond = row.pairsOrNone("UnlockCond"),
        .EnterCond = row.pairsOrNone("EnterCond"),
        .SweepCond = row.pairsOrNone("SweepCond"),
        .FailCond = row.pairsOrNone("FailCond"),
        .MonsterI = row.resultsOrNone("MonsterI"),
        .MonsterII = row.resultsOrNone("MonsterII"),
        .MonsterIII = row.resultsOrNone("MonsterIII"),
        .PVEExp = row.integer("PVEExp"),
        .BaseReward = row.resultsOrNone("BaseReward"),
        .SpecialReward = row.resultsOrNone("SpecialReward"),
        .SweepReward = row.resultsOrNone("SweepReward"),
        .ExploreNum = row.integer("ExploreNum"),
    };
}

FreeVitalityWindow FreeVitalityWindow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .beginSecond = secondOfDay(row, "BeginTime"),
        .endSecond = secondOfDay(row, "EndTime"),
        .Reward = row.pairs("Reward"),
    };
}

const std::vector<ZoneChapterRow>& WorldMapLT::L_ZoneChapter()
{
    static const auto rows = readRows<ZoneChapterRow>("L_ZoneChapter");
    return rows;
}

const WorldMapLT::Zones* WorldMapLT::GetChapterInfoByID(int chapter)
{
    const Zones* zones = engine::lookUp(chapters(), chapter);
    if (!zones)
        engine::logWarning("there is no trial chapter {}", chapter);
    return zones;
}

// Takes any block of a map. Numbers below 300000 return before the search, since
// GetChapterInfoByZoneID would log a warning for each ordinary tile: 299999 gives nullptr quietly,
// 300000 is looked up.
const ZoneChapterRow* WorldMapLT::GetTrialZone(int block)
{
    constexpr int firstZone = 300000;
    return block < firstZone ? nullptr : GetChapterInfoByZoneID(block);
}

// Scans the whole table, so the chapter need not be known. If a number occurs twice, the first row
// wins.
const ZoneChapterRow* WorldMapLT::GetChapterInfoByZoneID(int zone)
{
    for (const ZoneChapterRow& row : L_ZoneChapter())
        if (row.ZoneID == zone)
            return &row;
    engine::logWarning("there is no trial zone {}", zone);
    return nullptr;
}

// An empty answer has two meanings: the zone was not found, or it has no zone to clear before. A
// caller that must tell them apart has to look up the zone itself.
std::optional<int> WorldMapLT::GetChapterZoneLockCond(int chapter, int zone)
{
    const ZoneChapterRow* row = findZone(chapter, zone);
    return row ? row->UnlockZone : std::nullopt;
}

// Only the value of the first condition is given, cut to a whole number; its key is left out.
std::optional<int> WorldMapLT::GetChapterZoneCond(int chapter, int zone)
{
    const ZoneChapterRow* row = findZone(chapter, zone);
    return row ? std::optional(static_cast<int>(row->EnterCond.front().value)) : std::nullopt;
}

// The first zone of the chapter speaks for all of it. An unknown chapter gets map 1.
int WorldMapLT::GetChapterMap(int chapter)
{
    const Zones* zones = GetChapterInfoByID(chapter);
    return zones ? zones->front()->Map : 1;
}

// Taken from the first row of the table, whatever the chapter; empty only when the table has no
// rows.
std::optional<int> WorldMapLT::GetBuyValue()
{
    return L_ZoneChapter().empty() ? std::nullopt : std::optional(L_ZoneChapter().front().Vitality);
}

const PVEZoneRow* WorldMapLT::GetPVEZoneInfo(int zone)
{
    const PVEZoneRow* row = pveZones().find(zone);
    if (!row)
        engine::logWarning("there is no hero trial zone {}", zone);
    return row;
}

bool WorldMapLT::CheckAgainAttack(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row && row->AgainAttack;
}

// The pair {0, 0} stands both for an unknown zone and for one without a condition.
Pair WorldMapLT::GetPVEZoneEnterCond(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row && !row->EnterCond.empty() ? row->EnterCond.front() : Pair{0, 0};
}

int WorldMapLT::GetPVEZoneExploreNum(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row ? row->ExploreNum : 0;
}

// Every wave other than 2 and 3 gives the first, so 0 or 4 does not fail but answers as 1 does. An
// unknown zone gives an empty list.
std::vector<WorldMapLT::ZoneMonster> WorldMapLT::GetPVEZoneMonster(int zone, int wave)
{
    std::vector<ZoneMonster> monsters;
    if (const PVEZoneRow* row = GetPVEZoneInfo(zone))
        for (const auto& [id, lv, type] : wave == 3 ? row->MonsterIII : wave == 2 ? row->MonsterII : row->MonsterI)
            monsters.push_back({id, static_cast<int>(lv), static_cast<int>(type)});
    return monsters;
}

int WorldMapLT::GetPVEZoneMonsterNum(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row ? static_cast<int>(row->MonsterI.size() + row->MonsterII.size() + row->MonsterIII.size()) : 0;
}

// Looks at the third wave alone: a monster that stands only in the first or second is not reported
// as a boss, whatever its type. Number and type must match in the same entry.
bool WorldMapLT::CheckMonsterIsBoss(int zone, int monster)
{
    const auto last = GetPVEZoneMonsterIII(zone);
    return std::any_of(last.begin(), last.end(),
                       [monster](const ZoneMonster& one) { return one.monsterID == monster && one.monsterType == PVERoleType::PVEHERO_ZONEBOSS; });
}

std::vector<Pair> WorldMapLT::GetBaseRewardList(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row ? rewardsOf(row->BaseReward) : std::vector<Pair>{};
}

std::vector<Pair> WorldMapLT::GetSpecialRewardList(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row ? rewardsOf(row->SpecialReward) : std::vector<Pair>{};
}

std::vector<const PVEZoneRow*> WorldMapLT::GetNormalChapterList(int chapter)
{
    return zonesOf(chapter, PVEZoneType::PVENormalZone);
}

std::vector<const PVEZoneRow*> WorldMapLT::GetEliteChapterList(int chapter)
{
    return zonesOf(chapter, PVEZoneType::EliteZone);
}

// Only the base reward is searched, so an object that is found just in the special or sweep reward
// gives no place. A zone that lists the object twice is still added once.
std::vector<WorldMapLT::ZonePlace> WorldMapLT::GetGoodsPathList(int object)
{
    std::vector<ZonePlace> places;
    for (const PVEZoneRow& zone : pveZones().rows()) {
        const bool drops =
            std::any_of(zone.BaseReward.begin(), zone.BaseReward.end(), [object](const Result& reward) { return reward.key == object; });
        if (zone.AgainAttack && drops)
            places.push_back({zone.ZoneID, zone.ChapterID});
    }
    return places;
}

std::map<int, WorldMapLT::ZoneMonster> WorldMapLT::GetAllMonsterByChapterID(int chapter)
{
    std::map<int, ZoneMonster> monsters;
    // The elite zones are used only if the chapter has no normal ones; the two are not merged.
    auto zones = GetNormalChapterList(chapter);
    if (zones.empty())
        zones = GetEliteChapterList(chapter);
    for (const PVEZoneRow* zone : zones)
        for (int wave = 1; wave <= 3; ++wave)
            for (const ZoneMonster& monster : GetPVEZoneMonster(zone->ZoneID, wave))
                monsters.emplace(monster.monsterID, monster);
    return monsters;
}

int WorldMapLT::GetPVEVitalityNum()
{
    return buyData().VitalityNum;
}
int WorldMapLT::GetPVEVitalityTimeVal()
{
    return buyData().VitalityTimeVal;
}
int WorldMapLT::GetPVEVitalitySingleNum()
{
    return buyData().VitalitySingleNum;
}
const PairList& WorldMapLT::GetPVEVitalityMoney()
{
    return buyData().VitalityMoney;
}
const PairList& WorldMapLT::GetPVEVitalityBuyMax()
{
    return buyData().VitalityBuyMaxNum;
}
int WorldMapLT::GetPVEExploreSingleNum()
{
    return buyData().ExploreSingleNum;
}
const PairList& WorldMapLT::GetPVEExploreMoney()
{
    return buyData().ExploreMoney;
}
const PairList& WorldMapLT::GetPVEExploreBuyMax()
{
    return buyData().ExploreBuyMaxNum;
}

// The warning does not end the call: for a level without an entry the result is what
// PairList::value returns for a missing key.
int WorldMapLT::GetPVEVitalityMaxNum(int castleLv)
{
    const PairList& caps = buyData().VitalityMaxNum;
    if (!caps.contains(castleLv))
        engine::logWarning("no stamina cap is set for castle level {}", castleLv);
    return static_cast<int>(caps.value(castleLv));
}

const std::vector<FreeVitalityWindow>& WorldMapLT::L_FreePVEHeroVitalityReward()
{
    static const auto rows = readRows<FreeVitalityWindow>("L_FreePVEHeroVitalityReward");
    return rows;
}
