/*
 * Shows what a damaged building can't do, how long it will take to mend by itself, and what it
 * costs to mend it now. BuildDamageController does the common work, while BuildParalysisLayer and
 * BuildSlowLayer supply the cost, the countdown, the repair request and the test for the end. The
 * constructor sets the fixed texts and buttons, and viewDidLoad() adds the countdown and the
 * listeners. Repairing doesn't close the screen by itself: that happens in leave(), when news of
 * the end arrives.
 */
#include "app/controllers/city/BuildDamageController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <array>
#include <map>
#include <utility>

using namespace Build_Cate;

namespace {

// What can't be told in numbers.
std::string_view lossOf(int kind)
{
    // Looked up by plainKind(). A kind that isn't listed gives an empty key, which refresh() takes
    // to mean that there is nothing to describe.
    static const std::map<int, std::string_view> losses{
        {Build_Smithy, "build_paralysis_smithy"},   {Build_Institute, "build_paralysis_institute"}, {Build_Watchtower, "build_paralysis_watchtower"},
        {Build_Embassy, "build_paralysis_embassy"}, {Build_Market, "build_paralysis_market"},       {Build_Prison, "build_paralysis_prison"},
    };
    return lookUp(losses, plainKind(kind), {});
}

const BuildingScreen paralysed{InsteadOfBuilding::WhenParalysed, building<BuildParalysisLayer>};
// Only fields and the castle have less to tell of; all else is entered as usual.
const BuildingScreen slowed(InsteadOfBuilding::WhenSlowed, [](ObjectId id) -> std::unique_ptr<UIViewController> {
    constexpr std::array fields{Build_Farm, Build_Loggingfield, Build_Quarry, Build_Ore, Build_Villa};
    const bool yieldsLess = isCastle(id.ObjectID) || std::ranges::find(fields, id.ObjectID) != fields.end();
    return yieldsLess ? building<BuildSlowLayer>(id) : nullptr;
});
const ListedScreens buildDamage{[](ScreenList& list) {
    list.add<BuildParalysisLayer>("BuildParalysisLayer", [] { return std::make_unique<BuildParalysisLayer>(ObjectId{Build_Barrack, 1}); });
    list.add<BuildSlowLayer>("BuildSlowLayer", [] { return std::make_unique<BuildSlowLayer>(ObjectId{Build_Farm, 1}); });
}};

} // namespace

BuildDamageController::BuildDamageController(ObjectId building) : building_(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
    bindNodes(*this, {{"btn_conform", btn_conform}});
    usePanels("panel_bottom_home");
    get<Label>("img_frame/lab_title").setText(textOf("build_repair_now"));
    get<Label>("lab_rule").setText(textOf("build_instant_repair"));
    btn_conform->setTitle(textOf("build_repair_now"));
    btn_conform->onTap([this] { repair(); });
    auto& collect = get<Button>("btn_collect");
    collect.setTitle(textOf("get"));
    collect.onTap([this, &collect] {
        WaitingView::startWaiting(&collect);
        cityMgr().sendGetFairyWood(building_);
    });
}

// explanation() and countdown() are answered by the derived layers. They are called here because a
// virtual call in the base constructor wouldn't reach them yet.
void BuildDamageController::viewDidLoad()
{
    get("lab_top_one").setVisible(true);
    get<Label>("lab_top_one").setText(textOf(explanation()));
    get("lab_top_two").setVisible(true);
    get<Label>("lab_top_two").setText(textOf("build_auto_repair"));
    Node& bar = get("panel_bar");
    bar.setVisible(true);
    // May be null, for instance when the city doesn't have the building. The listener below then
    // works with 0 as its number.
    const TimeInfoPtr left = countdown();
    auto& countdownBar = bar.add<TimeLoadingBarWithTip>(TimeLoadingBarBase::Param{.timeInfo = left}, std::vector{textOf("build_repair_tip")});
    countdownBar.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});

    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) {
        if (event.eventType == CityNews::END_PARALYSIS_BACK || event.eventType == CityNews::END_SLOW_BACK)
            leave();
        else if (event.building == building_)
            refresh();
    }));
    // Several buildings may rest at a time. The countdown is emptied when it ends, so its number is kept.
    keep(timeQueueMgr().addModuleEventListener([this, timeID = left ? left->timeid() : 0](const QueueEvent& event) {
        // An event without a number is taken to be about this countdown, so isOver() alone
        // decides. With 7 kept here, an event for 9 is ignored, and one for 7 or without a number
        // goes on to isOver().
        if (event.timeID.value_or(timeID) == timeID && isOver(event.type, event.queueType))
            leave();
    }));
    // The conditions show what the player owns, so a change in any of these five redraws the costs
    // and the repair button but not the rest.
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refreshCosts(); }));
    refresh();
}

// Back to where the player came from: he may have been about to march. Several news tell of one end.
void BuildDamageController::leave()
{
    // std::exchange gives back the old value: the first call gets false and goes on, later ones
    // get true and stop. A second pop would take away the screen beneath.
    if (std::exchange(isLeaving_, true))
        return;
    // If another screen lies on top, a pop would remove that one and leave this one standing, so
    // the way goes back to the main screen.
    if (gNavigationController->topViewController() == this)
        gNavigationController->popViewControllerAnimated();
    else
        functionCommon::popToMain();
}

void BuildDamageController::refresh()
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    // Without the building the screen keeps what it last showed.
    if (!item)
        return;
    showBuilding(building_.ObjectID, item->lv());
    const auto lines = BuildingFacts::damageLines(building_);
    // Losses in numbers come first. Words from lossOf() are used when there are no such lines, and
    // an empty text when there are no words either.
    if (lines.empty())
        showDescription(lossOf(building_.ObjectID).empty() ? "" : textOf(lossOf(building_.ObjectID)));
    else
        showFacts(lines);

    auto& collect = get<Button>("btn_collect");  // elves fetch their wood all the same
    // Shown for the fairies' logging field alone. A slowed field keeps the button, a paralysed one
    // loses it. With no fairy wood to fetch it stays visible but can't be tapped.
    collect.setVisible(building_.ObjectID == Build_Loggingfield && !item->isParalysed() && BuildingLogic::GetRace(ownCity()) == Race::Fairy);
    collect.setEnabled(item->GetResource(objectCateID::FAIRY_WOOD) > 0);
    refreshCosts();
}

void BuildDamageController::refreshCosts()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    // One result gives both the rows and the button. A row pairs what is owned with what is
    // needed, say 300 of 500, while the button follows price.met and isn't worked out from the
    // rows.
    const auto price = cost(*city);
    std::vector<Condition> conditions;
    for (const auto& [id, amount] : price.amounts)
        conditions.push_back({.kind = Condition::Kind::Resource, .id = id, .current = amount.owned, .need = amount.needed});
    showConditions(std::move(conditions));
    btn_conform->setEnabled(price.met);
}

std::string_view BuildParalysisLayer::explanation() const
{
    return building_.ObjectID == Build_HeroExpAltar ? "build_hero_damage" : "build_damage_function";
}

GeneralLogic::CondCheck BuildParalysisLayer::cost(const CityView& city) const
{
    return BuildingLogic::Paralysiscount(city, building_);
}

TimeInfoPtr BuildParalysisLayer::countdown() const
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    return item ? item->timeInfo() : nullptr;
}

void BuildParalysisLayer::repair()
{
    // Just sends the request. The screen stays until the end is reported to the listeners set in
    // viewDidLoad().
    cityMgr().cancelParalysis(building_);
}

bool BuildParalysisLayer::isOver(OperateType, QueueType queueType) const
{
    // The kind of operation isn't looked at: any event of this queue that passed the number check
    // closes the screen.
    return queueType == QueueType::ParalysisProQue;
}

GeneralLogic::CondCheck BuildSlowLayer::cost(const CityView& city) const
{
    return BuildingLogic::Slowcount(city, building_);
}

TimeInfoPtr BuildSlowLayer::countdown() const
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    // A building keeps the time of its slowness apart from timeInfo(), which the paralysis layer
    // reads. Mixing them up would show the wrong countdown and keep the wrong number for the queue
    // listener.
    return item ? item->slowTimeInfo() : nullptr;
}

void BuildSlowLayer::repair()
{
    cityMgr().cancelSlow(building_);
}

bool BuildSlowLayer::isOver(OperateType type, QueueType queueType) const
{
    // Stricter than for paralysis: other operations on this queue leave the screen open, and it
    // closes when the entry is removed.
    return type == OperateType::REMOVE && queueType == QueueType::SlowProQue;
}
