/*
 * Works out what a lord's troops cost, carry, eat and are worth, and how many more can be trained.
 * The functions read CityView and TroopView together with the TroopLT tables and change neither
 * view. For training, a limit from barracks or wall comes first, the stock then lowers it, and
 * IsCanProductTroop prices a chosen count. The totals multiply the counts in Soldiers by table
 * figures at the level that levelOf gives. The last functions turn the same tables into filtered
 * lists and lines of text.
 */
#include "app/logic/troop/BarracksLogic.h"

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/Additions.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

namespace {

int levelOf(const TroopView& troops, int troop)
{
    // A locked troop has level 0; it is reckoned at level 1, so that its price and figures can
    // still be looked up.
    return std::max(1, troops.troopLevel(troop));
}

const PairList& recruitCond(const TroopView& troops, int troop)
{
    const PairList* const cond = TroopLT::GetRecruitCond(troop, levelOf(troops, troop));
    return cond ? *cond : PairList::none;
}

// The population of the traps alone. Other soldiers take no room on the wall and are passed over.
std::int64_t peopleIn(const TroopView& troops, const Soldiers& soldiers)
{
    std::int64_t people = 0;
    for (const auto& [troop, count] : soldiers)
        if (DefenceLogic::isTrap(troop))
            people += count * TroopLT::GetTroopPopul(troop, levelOf(troops, troop));
    return people;
}

// As often as the stock pays for `cond`, at most `limit` times.
template <class Counts>
std::int64_t affordable(const CityView& city, const PairList& cond, std::int64_t limit, Counts counts)
{
    // Each cost that counts can only lower the limit. From 100, with 950 owned at 10 each and 30
    // owned at 2 each, it falls to 95 and then to 15. A cost of 0 is skipped, as it would divide
    // by zero.
    for (const Pair& pair : cond)
        if (counts(pair.key) && pair.value > 0)
            limit = std::min(limit, static_cast<std::int64_t>(std::floor(city.ownedCount({pair.key, 0}) / pair.value)));
    return std::max<std::int64_t>(0, limit);
}

std::string text(double number)
{
    // Fourteen digits hide binary rounding: 0.07 * 100 is 7.000000000000001 and is written as 7.
    return fmt::format("{:.14g}", number);
}

double shownValue(const Result& property)
{
    return property.key == RoundBattle::criticalHit ? property.rate : property.value;
}

} // namespace

namespace BarracksLogic {

// The price of one soldier is multiplied by `count` before it is held against the stock, so
// ResourceCond speaks of the whole order.
TrainingCheck IsCanProductTroop(const CityView& city, const TroopView& troops, int troop, std::int64_t count)
{
    TrainingCheck check;
    PairList price;
    for (const Pair& pair : recruitCond(troops, troop))
        price.set(pair.key, pair.value * static_cast<double>(count));
    const auto payment = GeneralLogic::CheckCond(city, price);
    check.ResourceCond = payment.amounts;
    check.state = payment.met ? OperateState::NotCond : OperateState::ResourceLack;
    // Asked only when the goods suffice, so a lack of goods is reported before a busy queue.
    if (payment.met && checkQueue(troops) > 0)
        check.state = OperateState::QueueFull;
    const int speed = DefenceLogic::isTrap(troop) ? PropertyAdditionID::TrapBuildSpeed : PropertyAdditionID::TrainSpeed;
    // The time of the whole order is shortened at once, not soldier by soldier. A troop without a
    // recruit time adds none.
    check.RecruitTime = shortenedTime(TroopLT::GetRecruitTime(troop, levelOf(troops, troop)).value_or(0) * count, city.additionPercentage(speed));
    // InstantCraft stays empty where the time has no gold price or the payment isn't complete.
    if (const auto gold = GeneralLogic::GetMinGlod(check.RecruitTime); gold && payment.complete)
        check.InstantCraft = *gold + payment.gold;
    return check;
}

// False only when at least one kind is unlocked and none of the unlocked ones can be trained. With
// all kinds locked it answers true, which is what allLocked keeps track of.
bool CanSoldiersMade(const CityView& city, const TroopView& troops)
{
    bool allLocked = true;
    for (const int troop : GetTroopsList()) {
        if (troops.troopLevel(troop) == 0)
            continue;
        if (GetCanProductMaxSize(city, troops, troop) > 0)
            return true;
        allLocked = false;
    }
    return allLocked;
}

// The ceiling before goods are counted. A given maxCount replaces it outright; otherwise soldiers
// get the barracks' march size, and traps get what the wall has left.
std::int64_t GetCanProductMaxSizeWithoutRes(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount)
{
    if (maxCount)
        return *maxCount;
    if (!DefenceLogic::isTrap(troop))
        return BuildingLogic::GetMarchSize(city, Build_Cate::Build_Barrack);
    // Traps on order already take their room, or a new order could overfill the wall once they are
    // done.
    const std::int64_t taken =
        peopleIn(troops, troops.troopsIn(TroopState::Troop_Idle)) + peopleIn(troops, troops.order(QueueType::TrapProQue).soldiers);
    const std::int64_t room = BuildingLogic::GetMarchSize(city, Build_Cate::Build_Wall) - taken;
    // A wall of 1000 with 400 taken leaves 600, which is 120 traps of population 5; a fraction is
    // dropped. An overfull wall gives 0 and not a negative count.
    return std::max<std::int64_t>(0, room / TroopLT::GetTroopPopul(troop, levelOf(troops, troop)));
}

std::int64_t GetCanProductMaxSize(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount)
{
    return affordable(city, recruitCond(troops, troop), GetCanProductMaxSizeWithoutRes(city, troops, troop, maxCount), [](int) { return true; });
}

// Of the costs, only the troop's item in L_Specialbranch can lower the limit here. For a troop
// without such an entry no cost counts, and the limit stays as it is.
std::int64_t GetCanProductMaxSizeByItem(const CityView& city, const TroopView& troops, int troop, std::optional<std::int64_t> maxCount)
{
    const auto special = TroopLT::L_Specialbranch().find(troop);
    return affordable(city, recruitCond(troops, troop), GetCanProductMaxSizeWithoutRes(city, troops, troop, maxCount),
                      [&](int item) { return special != TroopLT::L_Specialbranch().end() && item == special->second; });
}

// What remains of the order, not a number of orders; IsCanProductTroop takes anything above 0 as
// busy.
std::int64_t checkQueue(const TroopView& troops)
{
    return troops.order(QueueType::ArmyProQue).remaining;
}

Inhibition GetTroopInhibitInfo(int troop, int lv)
{
    Inhibition info{.UpKeep = TroopLT::GetUpKeep(troop, lv).value_or(0), .Cate = TroopLT::GetTroopType(troop)};
    // A factor of 1.5 is an advantage, 0.5 a disadvantage, and exactly 1 goes in neither list.
    // Without factors both lists stay empty.
    if (const PairList* factors = TroopLT::GetInhibit(troop, lv))
        for (const Pair& factor : *factors) {
            if (factor.value > 1)
                info.Advantaged.push_back(factor.key);
            if (factor.value < 1)
                info.Disadvantaged.push_back(factor.key);
        }
    return info;
}

// Neither rounded nor reduced, so that reducedUpKeep can round once at the end.
double upKeepOf(const TroopView& troops, const Soldiers& soldiers)
{
    double food = 0;
    for (const auto& [troop, count] : soldiers)
        food += static_cast<double>(count) * TroopLT::GetUpKeep(troop, levelOf(troops, troop)).value_or(0);
    return food;
}

// `reduction` is a fraction, and 1 or more brings the upkeep to 0 instead of below it. A real rest
// is rounded up: 7 with 0.1 off is 6.3 and costs 7.
double reducedUpKeep(double upKeep, double reduction)
{
    // 10 x 0.8 must not come out as 8.000000000000002 and then as 9.
    return std::ceil(upKeep * std::max(0.0, 1 - reduction) - 1e-6);
}

std::vector<TroopFigure> GetTroopTotalCountAndUpkeep(const CityView& city, const TroopView& troops)
{
    const double reduction = city.additionPercentage(PropertyAdditionID::ReduceUpKeep);
    const Soldiers home = troops.troopsIn(TroopState::Troop_Idle);
    std::vector<TroopFigure> figures;
    for (const int troop : GetTroopsList()) {
        const std::int64_t count = engine::lookUp(home, troop, 0);
        // Each kind is rounded up by itself, so the lines can add up to more than the whole
        // rounded once: two kinds at 0.5 show 1 and 1.
        figures.push_back({troop, count, reducedUpKeep(upKeepOf(troops, {{troop, count}}), reduction)});
    }
    return figures;
}

std::vector<TroopFigure> GetTroopTotalCountAndLoad(const TroopView& troops)
{
    Soldiers all;
    for (const TroopState state : {TroopState::Troop_Idle, TroopState::Troop_Injured, TroopState::Troop_Protect})
        for (const auto& [troop, count] : troops.troopsIn(state))
            all[troop] += count;
    std::vector<TroopFigure> figures;
    // Goes by the list and not by `all`, so a kind without soldiers still gets a line with 0,
    // while traps get none.
    for (const int troop : GetTroopsList())
        figures.push_back({troop, all[troop], static_cast<double>(all[troop] * TroopLT::GetLoad(troop, levelOf(troops, troop)).value_or(0))});
    return figures;
}

// Fills the army greedily from the last key of the map backwards. With room for 100 people, 12
// soldiers of population 5 take 60; of the next kind, at population 3, 13 fit and 1 place stays
// empty.
std::vector<Chosen> GetMaxArmy(const TroopView& troops, std::int64_t people)
{
    std::vector<Chosen> army;
    const Soldiers home = troops.troopsIn(TroopState::Troop_Idle);
    for (auto best = home.rbegin(); best != home.rend() && army.size() < MarchLogic::mostKinds; ++best) {
        const int each = TroopLT::GetTroopPopul(best->first, levelOf(troops, best->first));
        const std::int64_t count = std::min(best->second, people / each);
        // A kind that doesn't fit is passed over without ending the search, since a later one with
        // a smaller population may still fit. Only kinds that join count towards mostKinds.
        if (DefenceLogic::isTrap(best->first) || count <= 0)
            continue;
        army.push_back({best->first, count});
        people -= count * each;
    }
    return army;
}

// The load of the army that GetMaxArmy picks, which need not be the greatest load that so many
// people could carry.
double GetTroopLoad(const TroopView& troops, std::int64_t people)
{
    double load = 0;
    for (const auto& [troop, count] : GetMaxArmy(troops, people))
        load += static_cast<double>(count * TroopLT::GetLoad(troop, levelOf(troops, troop)).value_or(0));
    return load;
}

// Injured soldiers are not read. `armies` come on top of the idle and protected ones, so soldiers
// already among those must not be passed in again, or they count twice.
double getTroopPower(const TroopView& troops, std::span<const Soldiers> armies)
{
    double power = 0;
    const auto add = [&](const Soldiers& soldiers) {
        for (const auto& [troop, count] : soldiers)
            power += static_cast<double>(count * TroopLT::GetPower(troop, levelOf(troops, troop)).value_or(0));
    };
    add(troops.troopsIn(TroopState::Troop_Idle));
    add(troops.troopsIn(TroopState::Troop_Protect));
    for (const Soldiers& army : armies)
        add(army);
    return power;
}

PairList GetBarrackPercentageList(const CityView& city)
{
    PairList sum;
    // Several barracks add up, each with the benefits of its own level; a level without benefits
    // in the table adds nothing.
    for (const BuildingView& building : city.buildings())
        if (building.id.ObjectID == Build_Cate::Build_Barrack)
            if (const PairList* benefits = BuildLT::GetBenefits(building.id.ObjectID, building.lv))
                sum.add(*benefits);
    return sum;
}

std::vector<int> GetTroopsList()
{
    std::vector<int> kinds;
    for (const int troop : TroopLT::TroopIDList())
        if (!DefenceLogic::isTrap(troop))
            kinds.push_back(troop);
    return kinds;
}

// Kinds without a TroopType row are dropped, so the list can be shorter than that of
// GetTroopsList. The pointers lead into the table and are not the caller's to free.
std::vector<const TroopTypeRow*> GetTroopsListWithRace()
{
    std::vector<const TroopTypeRow*> rows;
    for (const int troop : GetTroopsList())
        if (const auto row = TroopLT::TroopType().find(troop); row != TroopLT::TroopType().end())
            rows.push_back(&row->second);
    return rows;
}

std::vector<int> GetTrapTroopList(const CityView& city, const TroopView& troops)
{
    std::vector<int> kinds;
    for (const int troop : TroopLT::TroopIDList()) {
        const auto row = TroopLT::TroopType().find(troop);
        // The row must be found before its race is read. A trap of another race is still listed
        // once it has been unlocked.
        if (DefenceLogic::isTrap(troop) && row != TroopLT::TroopType().end() &&
            (row->second.RaceType == Race::Default || row->second.RaceType == BuildingLogic::GetRace(city) || troops.troopLevel(troop) > 0))
            kinds.push_back(troop);
    }
    return getSortByColor(kinds);
}

std::vector<int> getSortByColor(const std::vector<int>& kinds)
{
    std::vector<int> sorted = kinds;
    // The sort is stable, so kinds of one colour keep the order in which they came.
    std::stable_sort(sorted.begin(), sorted.end(), [](int a, int b) { return colourOf(a) < colourOf(b); });
    return sorted;
}

std::vector<int> getSelectTroopList(const TroopView& troops, const std::vector<int>& kinds, int colorType, int kindType, int lockType)
{
    std::vector<int> chosen;
    for (const int troop : kinds) {
        const int arms = TroopLT::GetTroopType(troop);
        const bool isUnlocked = troops.troopLevel(troop) > 0;
        // All three filters must pass, and select_all_type opens each by itself. Traps come
        // through only while the kind filter is open, since asking for a single kind shuts them
        // out.
        if ((colorType == SelectTroopType::select_all_type || colorType == colourOf(troop)) &&
            (kindType == SelectTroopType::select_all_type || (kindType == arms && arms != TroopType::Trap)) &&
            (lockType == SelectTroopType::select_all_type ||
             lockType == (isUnlocked ? SelectTroopType::selectUnlockType : SelectTroopType::selectLockType)))
            chosen.push_back(troop);
    }
    return chosen;
}

Colors colourOf(int troop)
{
    const ItemRange* const range = ItemLibClassify::GetRangeOID(troop);
    // An id without a range counts as white, so that sorting and filtering have a colour to go by.
    return range ? range->color : Colors::WHITE;
}

std::optional<int> getBasePropertyValue(int property, int troop, int lv)
{
    switch (property) {
    case 3001: return TroopLT::GetHP(troop, lv);
    case 3003: return TroopLT::GetAttack(troop, lv);
    case 3004: return TroopLT::GetRangeAttack(troop, lv);
    case 3007: return TroopLT::GetBattleSpeed(troop, lv);
    case 3008: return TroopLT::GetRange(troop, lv);
    // Any other property has no value, which getBaseProperty then shows as 0.
    default: return std::nullopt;
    }
}

Property getBaseProperty(int property, int troop, int lv, bool needUpgradeValue)
{
    const int value = getBasePropertyValue(property, troop, lv).value_or(0);
    Property line{.id = property, .name = DescriptionLT::GetName(property), .value = text(value)};
    // A next level without a value counts as 0, so the gain isn't positive and upgradeValue stays
    // empty. With 120 now and 135 next it reads +15.
    if (const int gain = getBasePropertyValue(property, troop, lv + 1).value_or(0) - value; needUpgradeValue && gain > 0)
        line.upgradeValue = "+" + text(gain);
    return line;
}

// Gives one line for each property found from `lv` to `maxlv`. Those of `lv` itself carry a value;
// those that come later carry only the level that opens them.
std::vector<Property> getExPropertyAll(int troop, int lv, int maxlv, bool needUpgradeValue)
{
    std::vector<Property> lines;
    const TroopRow* const next = TroopLT::find(troop, lv + 1);
    for (int level = lv; level <= maxlv; ++level) {
        const TroopRow* const row = TroopLT::find(troop, level);
        if (!row)
            continue;
        for (const Result& property : row->ExProperty) {
            // The levels rise, so the first find is the lowest level with this property, and
            // repeats further up are passed over.
            if (std::ranges::find(lines, property.key, &Property::id) != lines.end())
                continue;
            // `line` refers into the vector and is good only until the next emplace_back.
            Property& line = lines.emplace_back(Property{.id = property.key, .name = DescriptionLT::GetName(property.key)});
            if (level > lv) {
                line.lockLv = level;
                continue;
            }
            line.value = text(shownValue(property) * 100) + "%";
            if (!needUpgradeValue || !next)
                continue;
            const auto better = std::ranges::find(next->ExProperty, property.key, &Result::key);
            if (better == next->ExProperty.end())
                continue;
            // Fractions are shown as percent: 0.05 now and 0.07 next give 5% and +2%. The bound of
            // 1e-9 keeps rounding noise from showing up as a gain.
            if (const double gain = (shownValue(*better) - shownValue(property)) * 100; gain > 1e-9)
                line.upgradeValue = "+" + text(gain) + "%";
        }
    }
    return lines;
}

}
