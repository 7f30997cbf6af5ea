/*
 * Fills the common upgrade screen with the facts of one technology. The overrides give the base
 * the check, the job, the purpose and the start, while level and effects are read anew from the
 * research manager and the configuration at each call. Whether a next level has results decides in
 * both purpose and showEffects what is shown. Starting sends the request and leaves the screen at
 * once.
 */
#include "app/controllers/technology/TechnologyUpgradeViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/city/MoreInfoTables.h"
#include "app/views/city/scene/UpgradeTitleLayer.h"

namespace {

const MakerOf<ResearchWish, UIViewController> researchWished{[](const ResearchWish& wish) {
    return std::make_unique<TechnologyUpgradeViewController>(wish.technology);
}};
const ListedScreens technologyUpgrade{[](ScreenList& list) {
    list.add<TechnologyUpgradeViewController>("TechnologyUpgradeViewController", [] {
        return std::make_unique<TechnologyUpgradeViewController>(ObjectId{52000, 0});
    });
}};

} // namespace

TechnologyUpgradeViewController::TechnologyUpgradeViewController(ObjectId technology)
    : BuildingUpgradeBaseController(BuildingUpgradeBaseEnum::Technology), technology_(technology)
{
    speaker = WhoSpeaks::scholar;
    title = DescriptionLT::GetName(technology.ObjectID);
    hasMoreInfo = true;
}

BuildingLogic::UpgradeCheck TechnologyUpgradeViewController::check() const
{
    return UpgradeTitleLayer::check({.kind = BuildingUpgradeBaseEnum::Technology, .subject = technology_});
}

void TechnologyUpgradeViewController::showJob()
{
    const int id = technology_.ObjectID;
    const TechnologyItem* const item = researchInstituteMgr().GetTechnologyByID(id);
    // An unknown technology leaves the place, level and effects as they were.
    if (!item)
        return;
    place_->showObject(Build_Cate::Build_Institute, id);
    showLevel(textOf("hero_skill_level_info", {{"cur", item->lv()}, {"max", item->MaxLv()}}));
    showEffects(item->lv());
}

// A missing and an empty result both come back as null, so callers need one test and may read the
// first number of what they get.
const std::vector<double>* TechnologyUpgradeViewController::resultOf(int lv) const
{
    const int id = technology_.ObjectID;
    const auto* const result = TechnologyLT::GetResult(TechnologyLogic::GetTechnologyCate(id), id, lv);
    return result && !result->empty() ? result : nullptr;
}

std::string TechnologyUpgradeViewController::purpose() const
{
    const TechnologyItem* const item = researchInstituteMgr().GetTechnologyByID(technology_.ObjectID);
    // The description appears here only when showEffects lists gains for the next level. Without
    // such gains showEffects shows the description itself, and this returns nothing, so the text
    // does not stand twice.
    return item && resultOf(item->lv() + 1) ? DescriptionLT::GetDes(technology_.ObjectID) : "";
}

void TechnologyUpgradeViewController::showEffects(int lv)
{
    const int id = technology_.ObjectID;
    const auto* const next = resultOf(lv + 1);
    if (!next)
        return showDescription(DescriptionLT::GetDes(id));
    std::vector<BuildingFacts::Line> lines;
    // Each effect takes four numbers, the first being the id of its name. Eight numbers thus give
    // two lines, read at i = 0 and 4, and the texts are asked for at positions 1 and 5 because
    // getTechResultStr is given positions counted from one.
    for (std::size_t i = 0; i < next->size(); i += 4)
        lines.push_back({.name = DescriptionLT::GetName(int((*next)[i])),
                         .now = functionCommon::getTechResultStr(id, lv, int(i) + 1),
                         .next = functionCommon::getTechResultStr(id, lv + 1, int(i) + 1)});
    showGains(lines);
}

// Nobody waits here for the answer: the tree shows what comes of it.
void TechnologyUpgradeViewController::start(ProductionMode mode)
{
    // The mode goes on as it came, so goods with time and gold at once share this path.
    researchInstituteMgr().ResearchTechnology(technology_, mode);
    gNavigationController->popViewControllerAnimated();
}

void TechnologyUpgradeViewController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(title, MoreInfoLogic::GetTechnologyMoreInfo(technology_.ObjectID));
}
