/*
 * Answers the questions of the upgrade screen from a single BuildPlan: the base class calls
 * showJob, purpose and the check for a refresh, and start when a button is tapped. A plan that is
 * a rebuild gets the other set of texts and no list of gains.
 */
#include "app/controllers/city/BuildingBuildViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/city/CityMgr.h"

#include <algorithm>

namespace {

const ListedScreens buildingBuild{[](ScreenList& list) {
    list.add<BuildingBuildViewController>("BuildingBuildViewController", [] {
        return std::make_unique<BuildingBuildViewController>(BuildPlan{.kind = Build_Cate::Build_Farm, .block = 2001});
    });
}};

} // namespace

BuildingBuildViewController::BuildingBuildViewController(const BuildPlan& plan)
    : BuildingUpgradeBaseController(plan.isRebuild() ? BuildingUpgradeBaseEnum::Reconstruction : BuildingUpgradeBaseEnum::Building), plan_(plan)
{
    title = DescriptionLT::GetName(plan.kind);
}

// A rebuilt building keeps the level of the old one.
void BuildingBuildViewController::showJob()
{
    const BuildingItem* const old = ownCity().GetBuilding(plan_.old);
    // A plan without an old building counts as level 1, and so would an old one of level 0.
    const int lv = std::max(old ? old->lv() : 1, 1);
    showBuilding(plan_.kind, lv, lv);
    if (const auto lines = gains(); !lines.empty())
        showGains(lines, {}, nullptr);
    else
        showDescription(DescriptionLT::GetDes(plan_.kind));
}

// What a new one brings. Before it there is nothing.
std::vector<BuildingFacts::Line> BuildingBuildViewController::gains() const
{
    if (plan_.isRebuild())
        return {};
    auto lines = BuildingFacts::upgradeLines({plan_.kind, 0});
    for (BuildingFacts::Line& line : lines)
        line.now.clear();
    return lines;
}

// Holds the description only when the gains have taken its place in showJob; otherwise it would
// stand there twice.
std::string BuildingBuildViewController::purpose() const
{
    return gains().empty() ? std::string{} : DescriptionLT::GetDes(plan_.kind);
}

// The gold button also pays for what is missing.
void BuildingBuildViewController::start(ProductionMode mode)
{
    // PM_Instant and PM_FreeInstant become PM_Replace here as well.
    plan_.order(mode == ProductionMode::PM_Resources ? mode : ProductionMode::PM_Replace);
}
