/*
 * Chooses the ground block for a building by trying plots in order of preference. A plot fits when
 * it lies on the right side of the wall, is not fixed, is empty and is not held by monsters. The
 * list for the kind is tried first, and the 45 plots are swept only if nothing on that list fits.
 */
#include "app/models/city/CityPlaces.h"

#include "app/config/city/BuildLT.h"
#include "app/config/city/PlotLists.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/city/CityMgr.h"
#include "app/models/city/CityMonsterMgr.h"

#include <algorithm>

namespace {

constexpr int plots = 45;

// Until the host has told who is beaten, nobody may build on any of the guarded places.
bool isHeld(int tag)
{
    const auto isAmong = [tag](const auto& tags) { return std::ranges::find(tags, tag) != tags.end(); };
    const auto& monsters = cityMonsterMgr().GetMonsterData();
    if (monsters.empty())
        return std::ranges::any_of(BuildLT::GetCityMonsterData(), [&](const auto& each) { return isAmong(each.second.UnlockTagList); });
    return std::ranges::any_of(monsters, [&](const tutorial::CityMonsterPB& monster) { return !monster.win() && isAmong(monster.taglist()); });
}

} // namespace

int CityPlaces::free(int kind, const std::function<bool(int tag)>& isWorse)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return 0;
    // Relies on the order of OnlyOne: values up to InnerCityMore belong inside.
    const bool wantsInside = BuildLT::GetOnlyOne(kind) <= OnlyOne::InnerCityMore;
    int second = 0;
    const auto fits = [&](int number) {
        const int tag = plotTag(number);
        if (isInside(tag) != wantsInside || isFixed(tag) || city->onTag(tag) || isHeld(tag))
            return false;
        // Remembers the first plot that fits even if isWorse turns it down, as the answer of last
        // resort.
        if (second == 0)
            second = tag;
        return !isWorse || !isWorse(tag);
    };
    for (const int number : plotList(kind))
        if (fits(number))
            return plotTag(number);
    // Fixed before the sweep, so that a worse plot found there does not end it early.
    const bool isListFull = second == 0;  // it names the best places, not the only ones
    for (int number = 1; isListFull && number <= plots; ++number)
        if (fits(number))
            return plotTag(number);
    return second;
}

int CityPlaces::of(int kind, int level, const std::function<bool(int tag)>& isWorse)
{
    const BuildingItem* const lower = ownCity().GetBuildingLessThanLv(kind, level);
    return lower ? lower->tag() : free(kind, isWorse);
}
