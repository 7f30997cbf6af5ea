/*
 * Answers whether a thought-of building may be built and gives the order for it. `old` decides
 * between the two cases throughout: when it is set the plan replaces a building, otherwise it
 * fills the empty `block`. newKinds() lists what can be offered for such a block.
 */
#include "app/views/city/BuildPlan.h"

#include "app/constant/BuildCate.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "app/views/city/BuildingFacts.h"

BuildingLogic::UpgradeCheck BuildPlan::check() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city the answer is a refusal, as if something needed were lacking, so callers need
    // no check of their own.
    return city ? BuildingLogic::IsCanUpgradeBuilding(*city, {kind, 0}, old) : BuildingLogic::UpgradeCheck{.state = OperateState::PrepositionLack};
}

bool BuildPlan::isMaxCount() const
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // A rebuilt building takes the place of another one, so the limit on their number isn't asked
    // about.
    return !isRebuild() && city && BuildingLogic::IsMaxCount(*city, kind);
}

void BuildPlan::order(ProductionMode mode) const
{
    // The two requests take mode and kind in a different order. `block` is used just for a new
    // building, since `old` already says where the other one stands.
    if (isRebuild())
        cityMgr().ReconstructionBuilding(old, mode, kind);
    else
        cityMgr().CreateBuilding(kind, block, mode);
    functionCommon::popToMain();
}

std::vector<int> newKinds(const CityView& city, bool isInner)
{
    std::vector<int> kinds;
    for (const auto& choice : BuildingLogic::GetCreateBuildingList(city, isInner))
        if (plainKind(choice.BuildID) == choice.BuildID)
            kinds.push_back(choice.BuildID);
    return kinds;
}
