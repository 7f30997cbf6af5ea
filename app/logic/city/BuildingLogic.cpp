/*
 * Works out from a CityView and the BuildLT tables what a city may build, what that takes and what
 * its buildings bring; nothing is stored or changed here. IsCanUpgradeBuilding is the centre: it
 * splits a row of conditions, asks checkBuildingCond about prerequisites, GeneralLogic::CheckCond
 * about costs and checkQueue about a free place, and the list of buildings to create rests on its
 * answer. Many other questions treat a kind and its variants from GetBuildtoRebuildList as one
 * family, and differ in whether level 0, locked, ruined or rebuilding buildings count. In the
 * results OperateState::NotCond means that nothing stands in the way.
 */
#include "app/logic/city/BuildingLogic.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/Additions.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using namespace BuildingLogic;

// Ids from these ranges are conditions, all others are costs. IsCanUpgradeBuilding and GetPayments
// share the list, so a range added here changes both what is checked and what is paid.
constexpr std::array prerequisiteRanges{
    specialID::PropsID, specialID::BuildingID, specialID::TechnologyID, specialID::PVPZoneID, specialID::PVEZoneID, specialID::MonsterID};

// Before the construction bonus, and the same for any kind and level.
constexpr std::chrono::seconds rebuildTime{300};

// Compared with what BuildLT::GetOnlyOne returns. GetCreateBuildingList takes everything up to
// InnerCityMore as inner, so the order matters.
enum Placement { InnerCityOne, InnerCityMore, ExterCityOne, ExterCityMore };

bool mayStandOften(int kind)
{
    const int placement = BuildLT::GetOnlyOne(kind);
    return placement == InnerCityMore || placement == ExterCityMore;
}

// The level isn't looked at: a building still at level 0 stands too, which keeps checkOnlyOne from
// allowing a second one while the first is in work.
bool stands(const CityView& city, int kind, bool alsoRebuilding = true)
{
    return std::ranges::any_of(city.buildings(), [&](const BuildingView& building) {
        return building.id.ObjectID == kind && (alsoRebuilding || building.blockState != BlockState::Rebuilding);
    });
}

// Returns a reference to the table's list or to the shared empty one, so callers can loop without
// a null check or a copy.
const PairList& listOrNone(const PairList* list)
{
    return list ? *list : PairList::none;
}

// Of a kind that may stand often, the one that comes closest to the wanted level counts, whatever its people.
int kindThatCounts(const CityView& city, int kind, int wantedLevel)
{
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    // A kind that stands once is found by which variant is there, whatever its level. The search
    // by level below is for kinds with several buildings.
    if (!mayStandOften(kind) || variants.empty())
        return GetBuildtoRebuild(city, kind);
    int last = kind;
    std::vector<int> candidates{kind};
    candidates.insert(candidates.end(), variants.begin(), variants.end());
    // The asked kind is tried first, so it wins over variants that reach the level as well.
    for (const int candidate : candidates) {
        const int lv = GetBuildingLevel(city, candidate);
        if (lv >= wantedLevel)
            return candidate;
        if (lv > 0)
            last = candidate;
    }
    return last;
}

// Paralysiscount and Slowcount differ just in the table function they pass as `cond`. A building
// that isn't there is looked up at level 0, and a missing row becomes an empty list.
GeneralLogic::CondCheck repair(const CityView& city, ObjectId id, const PairList* (*cond)(int, int))
{
    const auto building = GetBuilding(city, id);
    return GeneralLogic::CheckCond(city, listOrNone(cond(id.ObjectID, building ? building->lv : 0)));
}

} // namespace

namespace BuildingLogic {

// The whole id must match, not just the kind. The copy's `endTime` is a string_view that still
// points at the city's text, so the copy must not outlive that text.
std::optional<BuildingView> GetBuilding(const CityView& city, ObjectId id)
{
    for (const BuildingView& building : city.buildings())
        if (building.id == id)
            return building;
    return std::nullopt;
}

BuildingView GetBuildingPrivateID(const CityView& city, int kind)
{
    // Starts at level 0 and gives way just to a higher level: buildings at level 0 don't count,
    // and among equals the first in the city's list wins.
    BuildingView highest;
    for (const BuildingView& building : city.buildings())
        if (building.id.ObjectID == kind && building.lv > highest.lv)
            highest = building;
    return highest;
}

int GetBuildingLevel(const CityView& city, int kind)
{
    return GetBuildingPrivateID(city, kind).lv;
}

int GetOpenLevel(const CityView& city, int kind)
{
    // Only the lock shuts a building out; one in ruins or in work keeps its level here.
    int highest = 0;
    for (const BuildingView& building : city.buildings())
        if (building.id.ObjectID == kind && building.blockState != BlockState::BuildingLock)
            highest = std::max(highest, building.lv);
    return highest;
}

PairList GetPayments(int kind, int lv)
{
    PairList payments;
    // PropsID is one of the prerequisite ranges but is paid all the same, so it is let through
    // before the ranges are asked. A pair from BuildingID is dropped; one from PropsID or from no
    // range stays.
    for (const Pair& pair : listOrNone(BuildLT::GetBuildCond(kind, lv)))
        if (specialID::PropsID.contains(pair.key) || !GeneralLogic::ValueIsInList(pair.key, prerequisiteRanges))
            payments.set(pair.key, pair.value);
    return payments;
}

UpgradeCheck IsCanUpgradeBuilding(const CityView& city, ObjectId id, ObjectId old)
{
    UpgradeCheck check;
    const int kind = id.ObjectID;
    const auto building = GetBuilding(city, id);
    int lv = building ? building->lv : 0;
    std::int64_t shortfall = 0;
    bool covered = true;

    // A rebuild needs a new building without a level, an old one that really exists in the city
    // (`PrivateID` not 0) and a kind that the tables allow for it. Anything else is an ordinary
    // upgrade.
    const bool isRebuild = lv == 0 && old && old.PrivateID != 0 && BuildLT::GetIsReconstruction(kind);
    if (isRebuild) {
        const auto standing = GetBuilding(city, old);
        // A rebuild keeps the level: an old building of level 10 gives 9 here, and the row for 9 +
        // 1 = 10 is read. A villa, an old building of level 0 or one that isn't found leads to row
        // 1.
        lv = old.ObjectID == Build_Cate::Build_Villa ? 0 : std::max(0, (standing ? standing->lv : 0) - 1);
        const PairList& cond = listOrNone(BuildLT::GetReconstructionCond(kind, old.ObjectID, lv + 1));
        // Just the prerequisites are taken from this row; `covered` and `shortfall` keep their
        // starting values, so ResourceLack can't come out of a rebuild.
        const auto needs = checkBuildingCond(city, GeneralLogic::SeparateCond(cond, prerequisiteRanges).prerequisites);
        check.state = needs.state;
        check.Preposition = needs.Preposition;
        check.OriginalTime = rebuildTime;
    } else {
        const auto cond = GeneralLogic::SeparateCond(listOrNone(BuildLT::GetBuildCond(kind, lv + 1)), prerequisiteRanges);
        const auto needs = checkBuildingCond(city, cond.prerequisites);
        check.state = needs.state;
        check.Preposition = needs.Preposition;
        check.Reward = GetBuildingUpgradeReward(kind, lv);
        const auto payment = GeneralLogic::CheckCond(city, cond.items);
        covered = payment.met;
        shortfall = payment.gold;
        check.ResourceCond = payment.amounts;
        check.OriginalTime = std::chrono::seconds{BuildLT::GetNeedTime(kind, lv + 1)};
    }

    // Asked even when a prerequisite is lacking, so that EndTime and Count are filled in whatever
    // the state.
    const QueueResult queue = checkQueue(city);
    check.EndTime = queue.EndTime;
    check.Count = queue.Count;
    // The order of obstacles: a lacking prerequisite stays, then lacking resources hide a full
    // queue.
    if (check.state == OperateState::NotCond)
        check.state = covered ? queue.state : OperateState::ResourceLack;

    check.RealTime = GetRealTime(city, check.OriginalTime);
    // The price is for the shortened time, so RealTime has to be set first. Without a price
    // InstantCraft stays empty, whatever the shortfall.
    if (const auto price = GeneralLogic::GetMinGlod(check.RealTime.count()))
        check.InstantCraft = *price + shortfall;
    return check;
}

CondResult checkBuildingCond(const CityView& city, const PairList& prerequisites)
{
    CondResult result;
    for (const Pair& pair : prerequisites) {
        const int needed = static_cast<int>(pair.value);
        int id = pair.key;
        std::int64_t have = 0;
        if (specialID::BuildingID.contains(id)) {
            // The id is replaced by the variant that counts, so Preposition names the building the
            // city really has.
            id = kindThatCounts(city, id, needed);
            have = GetBuildingLevel(city, id);
        } else if (specialID::PropsID.contains(id)) {
            // Rounded up: a stock of 2.3 counts as 3.
            have = static_cast<std::int64_t>(std::ceil(city.ownedCount({id, 0})));
        } else if (specialID::PVPZoneID.contains(id) || specialID::PVEZoneID.contains(id)) {
            // With -1 instead of 0 the condition fails even if the row asks for 0.
            have = city.isZonePassed(id) ? 1 : -1;
        } else if (specialID::MonsterID.contains(id)) {
            have = city.isMonsterBeaten(id) ? 1 : -1;
        } else {
            continue;
        }
        // Two pairs that end at the same id share one entry and the later one is shown, but a lack
        // found earlier stays in `state`.
        result.Preposition[id] = {have, needed};
        if (have < needed)
            result.state = OperateState::PrepositionLack;
    }
    return result;
}

QueueResult checkQueue(const CityView& city)
{
    std::vector<std::string> ends;
    // Ruins under repair have time remaining too, but take no place in the queue.
    for (const BuildingView& building : city.buildings())
        if (building.remaining > 0 && building.blockState != BlockState::Paralysis)
            ends.emplace_back(building.endTime);
    const bool hasSecond = city.hasBuff(PropertyAdditionID::ExConstructQue);

    QueueResult result;
    // The place that the next work would take, or the last one if all are taken. With the second
    // queue, no work gives 1, one or two works give 2. Without it one work gives 1, and two, as
    // when the buff ends while both run, still give 2.
    result.Count = ends.size() >= 2 || (hasSecond && ends.size() == 1) ? 2 : 1;
    if (ends.size() >= (hasSecond ? 2 : 1)) {
        result.state = OperateState::QueueFull;
        // The ends are compared as text, so this is the earliest one as long as their format sorts
        // by time. The list can't be empty here, since the threshold is at least 1.
        result.EndTime = *std::min_element(ends.begin(), ends.end());
    }
    return result;
}

std::chrono::seconds GetRealTime(const CityView& city, std::chrono::seconds time)
{
    return std::chrono::seconds{shortenedTime(time.count(), city.additionPercentage(PropertyAdditionID::Construction))};
}

bool checkOnlyOne(const CityView& city, int kind)
{
    if (mayStandOften(kind))
        return true;
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    // Any variant blocks the kind, also one that is rebuilding or still at level 0.
    return !stands(city, kind) && std::none_of(variants.begin(), variants.end(), [&](int variant) { return stands(city, variant); });
}

std::optional<std::chrono::seconds> foodLasts(const CityView& city, double moreEaten, double price)
{
    const ResourceInfo food = GetResourceInfo(city, objectCateID::FOOD);
    // With an upkeep of 500, 100 more eaten and an output of 400, 200 are lost an hour. A stock of
    // 1000 less a price of 200 then lasts 4 hours, or 14400 seconds.
    const double lost = city.troopUpKeep() + moreEaten - static_cast<double>(food.TotalOutPut);
    if (lost <= 0)
        return std::nullopt;
    // A price above the stock gives 0 hours instead of a negative time.
    const double hours = std::max(0.0, static_cast<double>(food.TotalOwn) - price) / lost;
    return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::duration<double, std::ratio<3600>>(hours));
}

bool IsCanCreateBuilding(const CityView& city, int kind)
{
    // False for a full queue or lacking resources too, not just for lacking prerequisites.
    return checkOnlyOne(city, kind) && IsCanUpgradeBuilding(city, {kind, 0}).state == OperateState::NotCond;
}

std::vector<BuildingChoice> GetCreateBuildingList(const CityView& city, bool inner)
{
    std::vector<BuildingChoice> choices;
    // Kinds refused by checkOnlyOne are left out; those that fail on something else stay in the
    // list, marked as not possible for now.
    for (const int kind : BuildLT::GetBuildIDList())
        if ((BuildLT::GetOnlyOne(kind) <= InnerCityMore) == inner && checkOnlyOne(city, kind))
            choices.push_back({kind, IsCanCreateBuilding(city, kind)});
    // Puts what can be built first; the stable sort keeps the order of GetBuildIDList within both
    // groups.
    std::stable_sort(choices.begin(), choices.end(), [](const BuildingChoice& a, const BuildingChoice& b) { return a.isCanCreate > b.isCanCreate; });
    return choices;
}

GeneralLogic::CondCheck Paralysiscount(const CityView& city, ObjectId building)
{
    return repair(city, building, BuildLT::GetParalysiscount);
}

GeneralLogic::CondCheck Slowcount(const CityView& city, ObjectId building)
{
    return repair(city, building, BuildLT::GetSlowcount);
}

PairList GetBuildingUpgradeReward(int kind, int lv)
{
    // With a top level of 30, level 4 gives 5 and level 30 stays 30. The inner max keeps a level
    // above the table's top from being pulled down.
    const int target = std::min(lv + 1, std::max(lv, BuildLT::GetBuildingMaxLevel(kind)));
    const PairList* reward = BuildLT::GetUpgradeReward(kind, target);
    if (!reward)
        return {};
    // Power is what this one step adds: at level 4, the power of 5 less that of 4. At the top it
    // is the gain of the last step, and from level 0 the whole power of level 1.
    PairList list{{objectCateID::POWER, static_cast<double>(BuildLT::GetPower(kind, target) - (lv > 0 ? BuildLT::GetPower(kind, target - 1) : 0))}};
    for (const Pair& pair : *reward)
        list.set(pair.key, pair.value);
    return list;
}

BuildingInfo GetBuildingInfo(const CityView& city, ObjectId id)
{
    const auto building = GetBuilding(city, id);
    const int lv = building ? building->lv : 0;
    const int highest = BuildLT::GetBuildingMaxLevel(id.ObjectID);
    return {.level = lv, .max_level = highest, .next_level = lv >= highest ? lv : lv + 1};
}

// A castle on its way to another people still counts as what it was, or the city would have no castle meanwhile.
int GetBuildtoRebuild(const CityView& city, int kind)
{
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    // The first pass skips buildings that are rebuilding, so a finished variant wins over one on
    // its way; the second takes those as well.
    for (const bool alsoRebuilding : {false, true}) {
        if (stands(city, kind, alsoRebuilding))
            return kind;
        for (const int variant : variants)
            if (stands(city, variant, alsoRebuilding))
                return variant;
    }
    // Nothing stands: the asked kind goes back, and a look-up of its level then gives 0.
    return kind;
}

Race GetRace(const CityView& city)
{
    // Castles of the peoples lie 100 apart, so Build_Castle + 200 gives 2. Without a castle the
    // plain kind comes back and the result is 0.
    return Race{(GetBuildtoRebuild(city, Build_Cate::Build_Castle) - Build_Cate::Build_Castle) / 100};
}

bool ownVariantStands(const CityView& city, int kind)
{
    const int race = GetRace(city);
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    // Variants are in the order of the races, from race 1 at index 0. The size check keeps the
    // index in range for kinds with fewer variants.
    return race != Race::Default && race <= static_cast<int>(variants.size()) && stands(city, variants[race - 1]);
}

// The kind and its variants from level 1 on. What is being built for the first time is left out,
// so GetCount doesn't see it.
static std::vector<BuildingView> ofFamily(const CityView& city, int kind)
{
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    std::vector<BuildingView> family;
    for (const BuildingView& building : city.buildings())
        if (building.lv > 0 && (building.id.ObjectID == kind || std::ranges::find(variants, building.id.ObjectID) != variants.end()))
            family.push_back(building);
    return family;
}

int GetHighestLevel(const CityView& city, int kind)
{
    int highest = 0;
    for (const BuildingView& building : ofFamily(city, kind))
        highest = std::max(highest, building.lv);
    return highest;
}

int GetCount(const CityView& city, int kind)
{
    return static_cast<int>(ofFamily(city, kind).size());
}

bool IsMaxCount(const CityView& city, int kind)
{
    const auto most = BuildLT::GetBuildMaxNumByID(kind);
    const auto& variants = BuildLT::GetBuildtoRebuildList(kind);
    // Goes over the city's buildings itself because ofFamily would drop those at level 0, which
    // already take a place. A kind without a limit in the tables is never full.
    return most && std::ranges::count_if(city.buildings(), [&](const BuildingView& building) {
                       return building.id.ObjectID == kind || std::ranges::find(variants, building.id.ObjectID) != variants.end();
                   }) >= *most;
}

int GetMarchSize(const CityView& city, int kind)
{
    int places = 0;
    for (const BuildingView& building : ofFamily(city, kind))
        if (building.blockState != BlockState::Paralysis && building.blockState != BlockState::BuildingLock)
            places += BuildLT::GetMarchSize(building.id.ObjectID, building.lv);
    return places;
}

bool isOutOfOrder(const CityView& city, int kind)
{
    const auto family = ofFamily(city, kind);
    // all_of is true for an empty list, so without the first check a kind that was never built
    // would count as ruined.
    return !family.empty() && std::ranges::all_of(family, [](const BuildingView& building) { return building.blockState == BlockState::Paralysis; });
}

double GetBenefit(const BuildingView& building, int addid)
{
    const double whole = listOrNone(BuildLT::GetBenefits(building.id.ObjectID, building.lv)).value(addid);
    if (building.blockState != BlockState::Paralysis)
        return whole;
    // An altar with a benefit of 0.25 and a factor of 0.4 still gives 0.1 in ruins.
    return building.id.ObjectID == Build_Cate::Build_HeroExpAltar ? whole * BuildLT::GetParalysisReduce(building.id.ObjectID, building.lv) : 0;
}

BuildingView GetClastInfo(const CityView& city)
{
    const int kind = GetBuildtoRebuild(city, Build_Cate::Build_Castle);
    for (const BuildingView& building : city.buildings())
        if (building.id.ObjectID == kind)
            return building;
    return {};
}

std::int64_t GetBuildPower(const CityView& city)
{
    std::int64_t power = 0;
    // Ruins and buildings in work keep their power; locked ones add none.
    for (const BuildingView& building : city.buildings())
        if (building.blockState != BlockState::BuildingLock)
            power += BuildLT::GetPower(building.id.ObjectID, building.lv);
    return power;
}

}
