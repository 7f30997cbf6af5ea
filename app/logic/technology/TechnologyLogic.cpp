/*
 * Decides whether a technology's next level can be researched and what it takes, from the views of
 * city and research and the configured tables. IsCanResearchTechnology gathers the answer:
 * checkUnlockCond looks at the prerequisites, GeneralLogic::CheckCond at the stock, checkQueue at
 * research already running. Their verdicts are merged into one state, while amounts and times are
 * filled in whatever the verdict is. Nothing is changed, only reported.
 */
#include "app/logic/technology/TechnologyLogic.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/Additions.h"
#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>

namespace {

// Returns a copy, as the list that technologies() hands out is gone when the function ends.
std::optional<TechnologyView> find(const ResearchView& research, int technology)
{
    for (const TechnologyView& known : research.technologies())
        if (known.id == technology)
            return known;
    return std::nullopt;
}

} // namespace

namespace TechnologyLogic {

int GetTechnologyCate(int technology)
{
    return ItemLibClassify::GetCateIDOID(technology);
}

ResearchCheck IsCanResearchTechnology(const CityView& city, const ResearchView& research, int technology)
{
    ResearchCheck check;
    const int cate = GetTechnologyCate(technology);
    const auto known = find(research, technology);
    // Unlocked at level 3, next and condLevel are both 4. For a technology that isn't known, next
    // is 1 and condLevel 0.
    const int next = (known ? known->lv : 0) + 1;
    // A locked technology asks for what opens it, but shows what its first level brings.
    const int condLevel = known && known->isUnlocked ? next : next - 1;

    const UnlockCheck unlock = checkUnlockCond(city, research, TechnologyLT::GetUnlockCond(cate, technology, condLevel));
    check.Preposition = unlock.Preposition;
    const PairList* cost = TechnologyLT::GetResearchCond(cate, technology, condLevel);
    const auto payment = GeneralLogic::CheckCond(city, cost ? *cost : PairList::none);
    check.ResourceCond = payment.amounts;
    const QueueCheck queue = checkQueue(research);
    check.EndTime = queue.EndTime;

    check.state = unlock.state;
    // A missing prerequisite outranks missing goods, and those outrank a busy queue.
    if (check.state == OperateState::NotCond)
        check.state = payment.met ? queue.state : OperateState::ResourceLack;

    if (const auto* result = TechnologyLT::GetResult(cate, technology, next))
        check.Result = *result;
    check.ResearchTime = std::chrono::seconds{TechnologyLT::GetResearchTime(cate, technology, next).value_or(0)};
    check.RealTime = std::chrono::seconds{shortenedTime(check.ResearchTime.count(), city.additionPercentage(PropertyAdditionID::ResearchSpeed))};
    // InstantCraft stays empty when the time has no gold price.
    if (const auto price = GeneralLogic::GetMinGlod(check.RealTime.count()))
        check.InstantCraft = *price + payment.gold;
    return check;
}

UnlockCheck checkUnlockCond(const CityView& city, const ResearchView& research, const PairList* cond)
{
    UnlockCheck check;
    // The loop goes on after a failure, so that Preposition shows the met requirements as well as
    // the missing ones. A technology that isn't known counts as level 0.
    for (const Pair& pair : cond ? *cond : PairList::none) {
        int have = 0;
        if (pair.key == objectCateID::HERO_LV)
            have = research.highestHeroLevel();
        else if (ItemLibClassify::GetCateIDOID(pair.key) == objectCateID::BUILDING)
            have = BuildingLogic::GetHighestLevel(city, pair.key);
        else if (const auto known = find(research, pair.key))
            have = known->lv;
        const auto needed = static_cast<std::int64_t>(pair.value);
        if (needed > 0)
            check.Preposition[pair.key] = {have, needed};
        if (have < needed)
            check.state = OperateState::PrepositionLack;
    }
    return check;
}

QueueCheck checkQueue(const ResearchView& research)
{
    // `remaining` also runs for a seal, hence the test of the state. endTime is only a view, so
    // the answer gets a copy.
    for (const TechnologyView& technology : research.technologies())
        if (technology.remaining > 0 && technology.state != TechnologyState::Sealed)
            return {OperateState::QueueFull, std::string{technology.endTime}};
    return {};
}

double shareOf(int technology, int lv, int addid)
{
    const auto* result = TechnologyLT::GetResult(GetTechnologyCate(technology), technology, lv);
    // The first figure is the property, the second its value, the fourth its kind. The size is
    // tested before the indices are used.
    const bool counts = result && result->size() >= 4 && (*result)[0] == addid && (*result)[3] == int{TechResultKind::Result_Percent};
    return counts ? (*result)[1] : 0;
}

}
