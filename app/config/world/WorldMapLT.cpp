#include "app/config/world/WorldMapLT.h"

#include <cstdio>
#include <set>

#include "app/config/Table.h"
#include "app/constant/WholeDefineTrials.h"
#include "engine/base/Log.h"

namespace {

template <class Row>
std::map<int, Row> readByID(std::string_view name, int Row::* key)
{
    std::map<int, Row> rows;
    readTable(name, [&](const TableRow& line) {
        Row row = Row::read(line);
        rows.insert_or_assign(row.*key, std::move(row));
    });
    return rows;
}

template <class Row>
const Row* findIn(const std::map<int, Row>& rows, int id, const char* what)
{
    const auto row = rows.find(id);
    if (row != rows.end())
        return &row->second;
    engine::logWarning("there is no {} {}", what, id);
    return nullptr;
}

const MonsterRow* findMonster(int block)
{
    return findIn(WorldMapLT::Monster(), block, "monster");
}
const ResourceGatherRow* findField(int block)
{
    return findIn(WorldMapLT::ResourceGather(), block, "field");
}

const std::map<int, PVEZoneRow>& pveZones()
{
    static const auto zones = readByID("L_PVEZoneChapter", &PVEZoneRow::ZoneID);
    return zones;
}

const std::map<int, WorldMapLT::Zones>& chapters()
{
    static const auto byChapter = [] {
        std::map<int, WorldMapLT::Zones> found;
        for (const ZoneChapterRow& zone : WorldMapLT::L_ZoneChapter())
            found[zone.ChapterID].push_back(&zone);
        return found;
    }();
    return byChapter;
}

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
    for (const auto& [id, zone] : pveZones())
        if (zone.ChapterID == chapter && zone.Type == type)
            zones.push_back(&zone);
    return zones;
}

std::vector<Pair> rewardsOf(const ResultList& results)
{
    std::vector<Pair> rewards;
    for (const Result& result : results)
        rewards.push_back({result.key, result.value});
    return rewards;
}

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
    static const BuyDataRow row = readRows<BuyDataRow>("L_PVEZoneBuyData").at(0);
    return row;
}

// "1970-01-01 18:59:59": only the time of the day counts.
int secondOfDay(const TableRow& row, std::string_view column)
{
    int hour = 0, minute = 0, second = 0;
    if (std::sscanf(row.text(column).c_str(), "%*d-%*d-%*d %d:%d:%d", &hour, &minute, &second) != 3)
        row.refuse(column, "is not a date and time");
    return (hour * 60 + minute) * 60 + second;
}

} // namespace

MonsterRow MonsterRow::read(const TableRow& row)
{
    return {
        .BlockID = row.integer("BlockID"),
        .Lv = row.integer("Lv"),
        .Troop = row.results("Troop"),
        .Reward = row.results("Reward"),
        .count = row.integer("count"),
        .RefreshTime = row.integer("RefreshTime"),
        .ExpRatio = row.number("ExpRatio"),
        .lvRate = row.pairs("lvRate"),
        .Time = row.integer("Time"),
    };
}

ResourceGatherRow ResourceGatherRow::read(const TableRow& row)
{
    return {
        .BlockID = row.integer("BlockID"),
        .Lv = row.integer("Lv"),
        .BaseGatherSpeed = row.integer("BaseGatherSpeed"),
        .TotalResource = row.pairs("TotalResource"),
        .Reward = row.resultsOrNone("Reward"),
        .count = row.integer("count"),
        .lvRate = row.pairs("lvRate"),
    };
}

ZoneChapterRow ZoneChapterRow::read(const TableRow& row)
{
    const PairList unlock = row.pairsOrNone("UnlockCond");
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

CitySimulation CitySimulation::read(const TableRow& row)
{
    return {
        .ObjectID = row.integer("ObjectID"),
        .PrivateID = row.integer("PrivateID"),
        .lv = row.integer("lv"),
        .tag = row.integer("tag"),
    };
}

const std::map<int, MonsterRow>& WorldMapLT::Monster()
{
    static const auto rows = readByID("L_Monster", &MonsterRow::BlockID);
    return rows;
}

const std::map<int, ResourceGatherRow>& WorldMapLT::ResourceGather()
{
    static const auto rows = readByID("L_ResourceGather", &ResourceGatherRow::BlockID);
    return rows;
}

std::optional<int> WorldMapLT::GetLV(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->Lv) : std::nullopt;
}

std::optional<int> WorldMapLT::GetBaseGatherSpeed(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->BaseGatherSpeed) : std::nullopt;
}

const PairList* WorldMapLT::GetTotalResource(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? &row->TotalResource : nullptr;
}

const ResultList* WorldMapLT::GetReward(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? &row->Reward : nullptr;
}

std::optional<int> WorldMapLT::Getcount(int block)
{
    const ResourceGatherRow* row = findField(block);
    return row ? std::optional(row->count) : std::nullopt;
}

std::optional<int> WorldMapLT::GetMLV(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? std::optional(row->Lv) : std::nullopt;
}

const ResultList* WorldMapLT::GetRewardData(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? &row->Reward : nullptr;
}

const ResultList* WorldMapLT::GetTroop(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? &row->Troop : nullptr;
}

std::optional<int> WorldMapLT::GetMCount(int block)
{
    const MonsterRow* row = findMonster(block);
    return row ? std::optional(row->count) : std::nullopt;
}

bool WorldMapLT::isPosCanBuild(int x, int y)
{
    static const auto reserved = [] {
        std::set<std::pair<int, int>> places;
        readTable("L_ProtectBlock", [&places](const TableRow& row) {
            const std::vector<int> place = row.integers("Pos");
            places.emplace(place.at(0), place.at(1));
        });
        return places;
    }();
    return !reserved.contains({x, y});
}

std::optional<bool> WorldMapLT::GetArmyViewConfig(int look)
{
    static const auto looks = [] {
        std::map<int, bool> byID;
        readTable("L_ArmyViewConfig", [&byID](const TableRow& row) { byID[row.integer("ID")] = row.integer("is3dMoudels") == 1; });
        return byID;
    }();
    const auto found = looks.find(look);
    return found == looks.end() ? std::nullopt : std::optional(found->second);
}

const std::vector<ZoneChapterRow>& WorldMapLT::L_ZoneChapter()
{
    static const auto rows = readRows<ZoneChapterRow>("L_ZoneChapter");
    return rows;
}

const WorldMapLT::Zones* WorldMapLT::GetChapterInfoByID(int chapter)
{
    return findIn(chapters(), chapter, "trial chapter");
}

const ZoneChapterRow* WorldMapLT::GetTrialZone(int block)
{
    constexpr int firstZone = 300000;
    return block < firstZone ? nullptr : GetChapterInfoByZoneID(block);
}

const ZoneChapterRow* WorldMapLT::GetChapterInfoByZoneID(int zone)
{
    for (const ZoneChapterRow& row : L_ZoneChapter())
        if (row.ZoneID == zone)
            return &row;
    engine::logWarning("there is no trial zone {}", zone);
    return nullptr;
}

std::optional<int> WorldMapLT::GetChapterZoneLockCond(int chapter, int zone)
{
    const ZoneChapterRow* row = findZone(chapter, zone);
    return row ? row->UnlockZone : std::nullopt;
}

std::optional<int> WorldMapLT::GetChapterZoneCond(int chapter, int zone)
{
    const ZoneChapterRow* row = findZone(chapter, zone);
    return row ? std::optional(static_cast<int>(row->EnterCond.front().value)) : std::nullopt;
}

int WorldMapLT::GetChapterMap(int chapter)
{
    const Zones* zones = GetChapterInfoByID(chapter);
    return zones ? zones->front()->Map : 1;
}

std::optional<int> WorldMapLT::GetBuyValue()
{
    return L_ZoneChapter().empty() ? std::nullopt : std::optional(L_ZoneChapter().front().Vitality);
}

const PVEZoneRow* WorldMapLT::GetPVEZoneInfo(int zone)
{
    return findIn(pveZones(), zone, "hero trial zone");
}

bool WorldMapLT::CheckAgainAttack(int zone)
{
    const PVEZoneRow* row = GetPVEZoneInfo(zone);
    return row && row->AgainAttack;
}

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

std::vector<WorldMapLT::ZonePlace> WorldMapLT::GetGoodsPathList(int object)
{
    std::vector<ZonePlace> places;
    for (const auto& [id, zone] : pveZones()) {
        const bool drops =
            std::any_of(zone.BaseReward.begin(), zone.BaseReward.end(), [object](const Result& reward) { return reward.key == object; });
        if (zone.AgainAttack && drops)
            places.push_back({id, zone.ChapterID});
    }
    return places;
}

std::map<int, WorldMapLT::ZoneMonster> WorldMapLT::GetAllMonsterByChapterID(int chapter)
{
    std::map<int, ZoneMonster> monsters;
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

ThroneSite ThroneSite::read(const TableRow& row)
{
    const std::vector<int> place = row.integers("Pos");
    return {
        .BlockID = row.integer("BlockID"),
        .x = place.at(0),
        .y = place.at(1),
        .Exploit = row.integer("Exploit"),
        .AddExploitInterval = row.integer("AddExploitInterval"),
        .NPCTroop = row.pairs("NPCTroop"),
    };
}

const std::vector<ThroneSite>& L_Throne()
{
    static const auto sites = readRows<ThroneSite>("L_Throne");
    return sites;
}

GuardianRow GuardianRow::read(const TableRow& row)
{
    const std::vector<int> place = row.integers("Pos");
    return {
        .BlockID = row.integer("BlockID"),
        .x = place.at(0),
        .y = place.at(1),
        .NPCTroop = row.pairs("NPCTroop"),
        .RefreshTime = row.integer("RefreshTime"),
    };
}

const std::vector<GuardianRow>& L_Guardian()
{
    static const auto guardians = readRows<GuardianRow>("L_Guardian");
    return guardians;
}

namespace {

PairList readPairs(std::string_view table, std::string_view key, std::string_view value)
{
    PairList pairs;
    readTable(table, [&](const TableRow& row) { pairs.set(row.integer(key), row.number(value)); });
    return pairs;
}

}

const PairList& L_Surroundings()
{
    static const PairList kinds = readPairs("L_Surroundings", "BlockID", "Count");
    return kinds;
}

const PairList& L_SpeedUpBattleQueue()
{
    static const PairList items = readPairs("L_SpeedUpBattleQueue", "itemID", "SpeedUpRate");
    return items;
}

const std::map<int, ResAnimationRow>& L_ResAnimation()
{
    static const auto rows = [] {
        std::map<int, ResAnimationRow> byPicture;
        readTable("L_ResAnimation", [&byPicture](const TableRow& row) {
            byPicture[row.integer("ResID")] = {row.textOrNone("Json"), row.textOrNone("Frames"), row.textOrNone("Particles")};
        });
        return byPicture;
    }();
    return rows;
}

const std::map<int, int>& L_MonsterAnimation()
{
    static const auto rows = [] {
        std::map<int, int> byPicture;
        readTable("L_MonsterAnimation", [&byPicture](const TableRow& row) { byPicture[row.integer("MonsterID")] = row.integer("number"); });
        return byPicture;
    }();
    return rows;
}

const std::vector<CitySimulation>& L_CitySimulations()
{
    static const auto rows = readRows<CitySimulation>("L_CitySimulations");
    return rows;
}
