/*
 * Offers to break the seal on one technology for a price. The constructor shows what the level
 * gives, and viewDidLoad adds the countdown and listens both to the technologies and to the goods
 * in the price. Changes in the goods lead to showRequirements, which decides whether the button
 * can be tapped. A tap sends the request, and the screen leaves once an event shows that the
 * technology's state differs from the one at opening.
 */
#include "app/controllers/technology/RelieveSealController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/MarchRules.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/city/ResourceRewardLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const MakerOf<SealWish, UIViewController> sealed{[](const SealWish& wish) {
    return std::make_unique<RelieveSealController>(wish.technology, wish.level);
}};
const ListedScreens relieveSeal{[](ScreenList& list) {
    list.add<RelieveSealController>("RelieveSealController", [] { return std::make_unique<RelieveSealController>(52000, 1); });
}};

const TechnologyItem* technologyOf(int technology)
{
    return researchInstituteMgr().GetTechnologyByID(technology);
}

// A level without a price yields the shared empty list, so callers can loop over the reference
// without testing for null.
const PairList& priceOf(int technology, int lv)
{
    const PairList* const price = TechnologyLT::GetSealCond(TechnologyLogic::GetTechnologyCate(technology), technology, lv);
    return price ? *price : PairList::none;
}

} // namespace

// The state is remembered here because updateTimeQueue compares against it; a technology that is
// not found counts as 0.
RelieveSealController::RelieveSealController(int technology, int lv)
    : technology_(technology), lv_(lv), stateAtOpening_(technologyOf(technology) ? technologyOf(technology)->state() : 0)
{
    title = DescriptionLT::GetName(technology);
    setHorizon("place_study");
    addChild(loadLayout("seal"));
    bindNodes(*this, {{"btn_relieve", btn_relieve}});
    const auto* const result = TechnologyLT::GetResult(TechnologyLogic::GetTechnologyCate(technology), technology, lv);
    // The first number of the result is used as the id of the name to show. Without a result the
    // title stands in, so it must be set earlier.
    get<Label>("lab_name").setText(result && !result->empty() ? DescriptionLT::GetName(int(result->front())) : title);
    const std::string effect = functionCommon::getTechResultStr(technology, lv);
    get<Label>("lab_effect").setText(effect);
    get("panel_effect").setVisible(!effect.empty());
    btn_relieve->onTap([this] { requireSealTechnologyRelieve(); });
}

void RelieveSealController::viewDidLoad()
{
    if (const TechnologyItem* const item = technologyOf(technology_); item && item->isSealed()) {
        auto& bar = get("panel_bar").add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = item->timeInfo(), .size = {426, 36}});
        bar.setPlacement({.middleX = true, .middleY = true});
    }
    keep(researchInstituteMgr().addModuleEventListener([this](const TechnologyEvent& event) { updateTimeQueue(event); }));
    // Each goods in the price gets its own listener, so the button and the lines follow as soon as
    // the player gains or spends some of it.
    for (const Pair& pair : priceOf(technology_, lv_))
        keep(playerMgr().addObjectIDEventListener(pair.key, 0, [this] { showRequirements(); }));
    showRequirements();
}

void RelieveSealController::showRequirements()
{
    std::vector<Condition> lines;
    for (const Pair& pair : priceOf(technology_, lv_))
        lines.push_back({.kind = Condition::Kind::Resource,
                         .id = pair.key,
                         .current = playerMgr().GetGoodsCount({pair.key, 0}),
                         .need = static_cast<std::int64_t>(pair.value)});
    // The lines are tested before they are moved away below. With an empty price the test holds
    // for no lines at all, and the button is enabled.
    btn_relieve->setEnabled(std::ranges::all_of(lines, &Condition::isMet));
    get<ResourceRewardLayer>("conditions").setConditions(std::move(lines));
}

void RelieveSealController::requireSealTechnologyRelieve()
{
    const TechnologyItem* const item = technologyOf(technology_);
    // A time id of 0 means there is no countdown to name in the request, so nothing is sent and
    // the button does not start waiting.
    if (!item || item->timeInfo()->timeid() == 0)
        return;
    WaitingView::startWaitingWithWidget(*btn_relieve);
    researchInstituteMgr().SendSealTechnologyRelieve(item->id(), item->timeInfo()->timeid());
}

void RelieveSealController::updateTimeQueue(const TechnologyEvent& event)
{
    const TechnologyItem* const item = technologyOf(technology_);
    // Events for other technologies, and events that leave the state as it was, keep the screen
    // open.
    if (item && event.technology == item->id() && item->state() != stateAtOpening_)
        gNavigationController->popViewControllerAnimated();
}
