/*
 * Lets the player train or build one kind of troops, or shows what opens it while it is locked.
 * read() sets the window up for the state of the kind: it finds what can be paid, sets the limit
 * and a first count in the chooser, and ends in refresh(), which draws what depends on the count.
 * Later changes of the count, the stores or the queue come back to refresh() alone. An order goes
 * to the barracks model, and the window closes when the event for it arrives.
 */
#include "app/views/troop/TroopTrainLayer.h"

#include "app/component/Guide.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/core/FigureHeight.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/overlay/SlidingPanel.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/troop/Ranks.h"
#include "app/views/troop/TroopStep.h"
#include "app/views/troop/TroopUpgradeLayer.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

// Both names build the same window. Whether it shows the training or the lock depends on the kind
// given and on what the player has opened.
const ListedScreens troopTrain{[](ScreenList& list) {
    list.add<TroopTrainLayer>("TroopTrainLayer", [] { return std::make_unique<TroopTrainLayer>(80000); });
    list.add<TroopTrainLayer>("TroopLockLayer", [] { return std::make_unique<TroopTrainLayer>(83000); });
}};

constexpr float heightOfContent = 722;
constexpr int slots = 4;

bool isGettable(int resource)
{
    // FOOD to ORE are tested as a range, so their ids have to stay together with nothing else
    // between them.
    return resource == objectCateID::SILVER || (resource >= objectCateID::FOOD && resource <= objectCateID::ORE);
}

bool isSealed(int troop)
{
    const auto technology = TroopLT::GetTroopTechnology(troop);
    // A kind without a technology, or with one that is not found, counts as not sealed.
    const auto* const known = technology ? researchInstituteMgr().GetTechnologyByID(*technology) : nullptr;
    return known && known->isSealed();
}

// As many as the strip still asks for.
std::int64_t askedByTask(int troop)
{
    const TaskRow* const task = TaskLogic::GetRecommendTask();
    const TaskTarget* const target = task && !task->Target.empty() ? &task->Target.front() : nullptr;
    // Only the first target of the recommended task counts, and only if it asks for this very
    // kind.
    const bool isMeant =
        target && (target->targetClass == TaskClass::PRODUCE_ARMY || target->targetClass == TaskClass::PRODUCE_TRAP) && target->object == troop;
    const tutorial::TaskPB* const open = isMeant ? taskMgr().mainTask(task->TaskID) : nullptr;
    // A target of 100 with 30 finished still asks for 70. A result of 0 means that the task has no
    // say in the count.
    return open && open->targetgroup_size() > 0 ? open->targetgroup(0).targetnum() - open->targetgroup(0).targetfinishnum() : 0;
}

// In the reading direction what is needed comes first, what there is second.
std::string neededOf(std::int64_t needed, std::int64_t owned)
{
    const std::string need = functionCommon::convertNumberWithUnit(double(needed));
    const std::string own = functionCommon::convertNumberWithUnit(double(owned));
    return engine::isRightToLeft() ? own + " / " + need : need + " / " + own;
}

// Which arms the troop beats, and which beat it.
void showArms(Node& panel, const BarracksLogic::Inhibition& inhibition)
{
    // showFacts() comes here again after troop events, so the old icons have to go first.
    panel.removeChildren();
    const auto list = [&panel](std::string_view sign, const std::vector<int>& types) {
        constexpr float side = 36;
        // A side without arms leaves out its sign as well.
        if (types.empty())
            return;
        panel.add<Image>(sign).setSize({24, 24});
        for (const int type : types)
            panel.add<ItemIcon>(type, side);
    };
    list("sign_up_green", inhibition.Advantaged);
    list("sign_down_red", inhibition.Disadvantaged);
}

}

// The nodes have to be bound before anything is connected to them, and read() comes last because
// it uses both the nodes and the rule of the chooser.
TroopTrainLayer::TroopTrainLayer(int troop, std::optional<std::int64_t> maxCount)
    : WindowBase(DescriptionLT::GetName(troop), "Large"), troopID(troop), maxCount_(maxCount)
{
    addToWindow(loadLayout("soldier_detail"));
    fitTo(heightOfContent);
    bindNodes(*this, {{"place", place},
                      {"chooser", chooser},
                      {"lab_train_time", lab_train_time},
                      {"btn_train", btn_train},
                      {"btn_instant_train", btn_instant_train},
                      {"btn_stats", btn_stats}});
    chooser->setRule(CountRule::DownOfTenth);
    keep(chooser->changed().connect([this](std::int64_t) { refresh(); }));
    btn_train->onTap([this] { train(ProductionMode::PM_Resources); });
    // For a sealed kind there is nothing to confirm: train() then only points to the academy and
    // orders nothing.
    functionCommon::askOnlyIf(*btn_instant_train, [this] { return !isSealed(troopID); });
    // The way of paying is chosen at the tap. With 200 affordable, a count of 200 goes as
    // PM_Instant and 201 as PM_Replace.
    btn_instant_train->onTap([this] { train(chooser->count() <= affordable_ ? ProductionMode::PM_Instant : ProductionMode::PM_Replace); });
    btn_stats->onTap([this] { openUpgrade(); });
    get<Button>("btn_lock").onTap([this] { goToLock(); });

    // This comes not only after an order: the upgrade window sends it too when it leads to the
    // institute, so that this window does not stay behind.
    keep(gViewEvent.addEventListener<event_producttroop>([this] { closeWindow(); }));
    keep(gViewEvent.addEventListener<event_close_soldier_layer_back>([this] { closeWindow(); }));
    // Only the facts, such as the number of idle men, are renewed here. A raise needs more, and
    // openUpgrade() hands over read() for that.
    keep(barracksMgr().addModuleEventListener([this](const TroopEvent& event) {
        if (event.ObjectID == troopID)
            showFacts();
    }));
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        if (event.type == OperateType::REMOVE && barracksMgr().CheckTroopLock(troopID))
            refresh();  // the barracks are free again
    }));
    // Carts come and go meanwhile, and so do plunderers.
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] {
            // read() leaves a locked kind before it works out what can be paid, so there is no
            // count to renew.
            if (!barracksMgr().CheckTroopLock(troopID))
                return;
            // This has to come before refresh(), which compares the count with it to enable
            // btn_train. The limit and the count in the chooser stay as the player left them.
            affordable_ = BarracksLogic::GetCanProductMaxSize(ownCity(), barracksMgr(), troopID, maxCount_);
            refresh();
        }));
    read();
}

void TroopTrainLayer::onEnter()
{
    // Settled once on entering, so a kind that is opened while the window stands still leaves the
    // way it came.
    isOnChains_ = !barracksMgr().CheckTroopLock(troopID);
    if (isOnChains_)
        functionCommon::runSlideDownAction(*panel_window);
    else
        WindowBase::onEnter();
}

void TroopTrainLayer::closeWindow()
{
    // The flag falls with the first call: the panel slides up and the window goes afterwards,
    // while a further call removes it at once.
    if (std::exchange(isOnChains_, false))
        functionCommon::runSlideUpAction(*panel_window, [this] { remove(); });
    else
        remove();
}

void TroopTrainLayer::onCleanup()
{
    // A tap on a resource may still be waiting for its 200 ms; ended here, it can't call getMore()
    // on a window that is gone.
    opening_.end();
    WindowBase::onCleanup();
    gViewEvent.dispatchEvent(event_close_troop_unlock_and_update{});
}

// Called at the start and again from the upgrade window after a troop event, so whatever differs
// between a locked and an open kind is set both ways.
void TroopTrainLayer::read()
{
    const bool isOpen = barracksMgr().CheckTroopLock(troopID);
    get("panel_train").setVisible(isOpen);
    get("panel_lock").setVisible(!isOpen);
    get<Image>("img_barrack_colour").setPicture(qualityPicture("frame", BarracksLogic::colourOf(troopID)));
    get<Label>("lab_lv").setText(textOf("recharge_lv", {{"lv", barracksMgr().getTroopLv(troopID)}}));
    place->get("people").setGrey(!isOpen);
    // A locked kind gets its single man from this call. An open one is drawn again by refresh(),
    // once its count is settled.
    showMen();
    showFacts();
    showStep();
    if (!isOpen)
        return showLock();

    // What a special item is short of can't be made up for.
    const bool isSpecial = TroopLT::L_Specialbranch().contains(troopID);
    affordable_ = BarracksLogic::GetCanProductMaxSize(ownCity(), barracksMgr(), troopID, maxCount_);
    // Other kinds may be chosen beyond what the stores can pay, since the instant button takes
    // such an order. A special kind stops at what its items allow.
    chooser->setMost(isSpecial ? BarracksLogic::GetCanProductMaxSizeByItem(ownCity(), barracksMgr(), troopID, maxCount_)
                               : BarracksLogic::GetCanProductMaxSizeWithoutRes(ownCity(), barracksMgr(), troopID, maxCount_));
    // Until the guide for training is finished the chooser starts at its full percentage and the
    // task is not asked.
    const bool isTaught = !guide().GuideIsFinish(guideID::op_ProductTroop);
    const std::int64_t asked = isTaught ? 0 : askedByTask(troopID);
    chooser->setPercent(isTaught ? 100 : 50);
    // A newcomer trains many in several rounds, or he would see nothing new for three minutes.
    const bool isToldHowMany = asked > 0 && (cityMgr().GetBuildCastleLv() >= CastleLevel::withoutHands || asked < chooser->count());
    // With the chooser at 50, a task for 30 sets 30 at any castle level. A task for 80 sets 80
    // only from CastleLevel::withoutHands on; below that it stays at 50.
    if (isToldHowMany)
        chooser->setCount(asked);
    // Unless he was told how many, half of what can be paid stays in his stores.
    const std::int64_t proposed = isTaught || isToldHowMany ? affordable_ : (affordable_ + 1) / 2;
    // This only lowers the count. With 41 affordable and no number told, 21 is proposed; rounding
    // up keeps 1 from becoming 0. When nothing can be paid the count stays, so that the costs are
    // seen.
    if (affordable_ > 0 && chooser->count() > proposed)
        chooser->setCount(proposed);
    refresh();
}

void TroopTrainLayer::showFacts()
{
    const int lv = barracksMgr().getTroopLv(troopID);
    const auto inhibition = BarracksLogic::GetTroopInhibitInfo(troopID, lv);
    const int race = TroopLT::GetTroopRace(troopID).value_or(0);
    // The number of the race is the place in this list, so the order matters and a new race needs
    // its name added at the end.
    static constexpr std::string_view peoples[]{"troop_humen", "troop_orc", "troop_elve", "troop_college", "troop_dwarve", "troop_undead"};
    const auto show = [this](std::string_view label, const std::string& text) { get<Label>(label).setText(text); };
    show("lab_type", textOf("troop_lab_type", {{"_type", DescriptionLT::GetName(inhibition.Cate)}}));
    show("lab_race", textOf("troop_race", {{"race", textOf(peoples[std::size_t(race)])}}));
    show("lab_troop_number",
         valueText(textOf("troop_detail_title_1"), functionCommon::convertkDecimalStyle(barracksMgr().GetIdleTroopCount(troopID))));
    show("lab_power", textOf("troop_lab_power", {{"value", TroopLT::GetPower(troopID, lv).value_or(0)}}));
    show("lab_load", textOf("troop_lab_load", {{"value", TroopLT::GetLoad(troopID, lv).value_or(0)}}));
    show("lab_population", textOf("troop_population", {{"population", TroopLT::GetTroopPopul(troopID, lv)}}));
    show("lab_upkeep", textOf("troop_lab_upkeep", {{"value", functionCommon::convertkDecimalStyle(inhibition.UpKeep)}}));
    show("lab_description", DescriptionLT::GetDes(troopID));
    showArms(get("panel_arms"), inhibition);
}

void TroopTrainLayer::showStep()
{
    const TroopStep step = TroopStep::of(troopID);
    const bool isOpen = barracksMgr().CheckTroopLock(troopID);
    // An object of 0 means that no condition was found, so there are no pieces to speak of.
    const bool hasPieces = step.needs == TroopStep::Needs::Pieces && step.object != 0;
    showPieces(*this, step);
    // An open kind keeps its bar at the top level too; a locked one shows it only if pieces open
    // it.
    for (const char* const part : {"icon_piece", "loardingBar_piece"})
        get(part).setVisible(isOpen || hasPieces);
    btn_stats->setTitle(textOf(isOpen ? "troop_btn_stats" : hasPieces ? "open" : "details"));
    // Green only when the pieces suffice and there is a next level.
    functionCommon::setButtonLook(*btn_stats, step.isReady ? "button_green" : "button_slate");
    get("img_upgrade_arrow").setVisible(step.isReady);
}

void TroopTrainLayer::showLock()
{
    // Three ways to be locked: a building, whose needed level is in step.needed, pieces, which
    // explain themselves by their description, or a technology.
    const TroopStep step = TroopStep::of(troopID);
    const bool isBuilding = step.needs == TroopStep::Needs::Building;
    const bool isPieces = step.needs == TroopStep::Needs::Pieces;
    get<Label>("lab_lock")
        .setText(isBuilding ? textOf("troop_lab_build_lock_tips", {{"build", DescriptionLT::GetName(step.object)}, {"lv", step.needed}})
                 : isPieces ? DescriptionLT::GetDes(step.object)
                            : textOf("troop_lab_lock_tips"));
    // Pieces are spent in the upgrade window behind btn_stats, so there is nowhere to go from
    // here.
    get<Button>("btn_lock").setVisible(!isPieces);
    get<Button>("btn_lock").setTitle(textOf(isBuilding ? "btn_title_goto" : "troop_btn_academy"));
}

// Draws what hangs on the count and decides which of the two orders can be given. It relies on
// affordable_ being up to date and does not work it out itself.
void TroopTrainLayer::refresh()
{
    const std::int64_t count = chooser->count();
    const auto check = BarracksLogic::IsCanProductTroop(ownCity(), barracksMgr(), troopID, count);
    showMen();
    showCosts(count);
    showFood(count);
    lab_train_time->setText(functionCommon::getTimeStringBySeconds(check.RecruitTime));
    functionCommon::setPrice(*btn_instant_train, objectCateID::GOLD, check.InstantCraft.value_or(0), "lab_gold");
    const std::int64_t gold = playerMgr().GetGoodsCount(objectCateID::GOLD);
    // Without a price for the instant order the button shows 0, so it has to be disabled here, or
    // it would look free.
    btn_instant_train->setEnabled(count > 0 && check.InstantCraft && *check.InstantCraft <= gold);
    const bool isTrap = ItemLibClassify::GetCateIDOID(troopID) == objectCateID::TRAP_ARMY;
    // Traps and soldiers have queues of their own; a wall at work does not hold up the barracks.
    const bool isQueueFree = barracksMgr().order(isTrap ? QueueType::TrapProQue : QueueType::ArmyProQue).remaining <= 0;
    // Only this button waits for a free queue and for the stores. With 200 affordable, 201
    // disables it, while the instant one may still be enabled by gold.
    btn_train->setEnabled(isQueueFree && count > 0 && count <= affordable_);
}

void TroopTrainLayer::showCosts(std::int64_t count)
{
    const PairList* const cond = TroopLT::GetRecruitCond(troopID, barracksMgr().getTroopLv(troopID));
    // A kind without a list of costs takes both ends from the same empty list, so the comparison
    // below holds and all slots are hidden.
    auto pair = cond ? cond->begin() : PairList::none.begin();
    const auto end = cond ? cond->end() : PairList::none.end();
    for (int slot = 1; slot <= slots; ++slot) {
        const std::string number = std::to_string(slot);
        auto& button = get<Button>("btn_good_" + number);
        button.setVisible(pair != end);
        // The loop goes on rather than ending, because the slots left over have to be hidden too.
        if (pair == end)
            continue;
        const int object = pair->key;
        // Widened before it is multiplied: 400 for each of 10,000,000 men is 4,000,000,000, more
        // than 32 bits with a sign can hold.
        const std::int64_t needed = std::int64_t(pair->value) * count;
        const std::int64_t owned = playerMgr().GetGoodsCount(object);
        get<Image>("img_good_" + number).setPicture(DescriptionLT::GetIcon(object));
        auto& text = get<Label>("lab_resource_num_" + number);
        text.setText(neededOf(needed, owned));
        applyStyle(text, needed > owned ? "label.missing" : "label");
        get("img_plus_" + number).setVisible(isGettable(object));
        // The object and the number are copied, as the tap comes long after this loop has ended.
        button.onTap([this, object, number] {
            playEffect(get("img_good_" + number), "highlight");
            // The short wait lets the highlight be seen before another window covers or replaces
            // this one.
            opening_ = scheduler().after(200ms, [this, object] { getMore(object); });
        });
        ++pair;
    }
}

void TroopTrainLayer::showMen()
{
    constexpr float middle = 320, reach = 210, foot = 842;  // on the drill ground
    constexpr float single = 2.4f, inCompany = 2;
    constexpr int mostMen = 15, mostRiders = 8;
    constexpr float widthOfRider = 60;
    const bool isOpen = barracksMgr().CheckTroopLock(troopID);
    // Figures wider than 60 are taken for riders, of whom at most 8 are asked for instead of 15,
    // over the same ground from 110 to 530.
    const int most = widthOf(std::to_string(troopID)) > widthOfRider ? mostRiders : mostMen;
    // The company grows with the share of the count in the most that can be chosen. A locked kind
    // has one man, drawn larger like any who stands alone.
    const int men = isOpen ? companyOf(chooser->count(), chooser->most(), most) : 1;
    place->showPeople(inRanks({{troopID, men}}, middle - reach, middle + reach, foot, men == 1 ? single : inCompany));
}

// With those who are ordered, and without what they cost.
void TroopTrainLayer::showFood(std::int64_t count)
{
    const double eaten = double(count) * TroopLT::GetUpKeep(troopID, barracksMgr().getTroopLv(troopID)).value_or(0);
    const PairList* const cond = TroopLT::GetRecruitCond(troopID, barracksMgr().getTroopLv(troopID));
    // 100 men at 20 food each take 2000 out of the stores at once, apart from what they eat later.
    const double price = cond ? cond->value(objectCateID::FOOD) * double(count) : 0;
    // The upkeep of the new men is reduced by the city's bonus before it is added, or the time
    // would come out too short.
    const auto left = BuildingLogic::foodLasts(
        ownCity(), BarracksLogic::reducedUpKeep(eaten, ownCity().additionPercentage(PropertyAdditionID::ReduceUpKeep)), price);
    auto& text = get<Label>("lab_food");
    // Without anything eaten, as with a count of 0, the line has nothing to tell and is hidden.
    text.setVisible(eaten > 0);
    // No time at all means that the food does not run out; less than a night is written in the
    // style for what is missing.
    text.setText(left ? textOf("train_food_lasts", {{"time", functionCommon::getTimeStringBySeconds(left->count(), functionCommon::TimeForm::Rough)}})
                      : textOf("train_food_enough"));
    applyStyle(text, left && *left < BuildingLogic::aNight ? "label.small.missing" : "label.small");
}

void TroopTrainLayer::train(ProductionMode proMode)
{
    // Tested before the waiting begins, as no order is sent and no answer would end it.
    if (isSealed(troopID)) {
        openWindow<SimpleTipWindow>(
            {.title = textOf("tip_default_title"),
             .content = textOf("tip_errdefine_3108"),
             .btnTitle = textOf("troop_btn_academy"),
             .callback = [this] {
                 closeWindow();
                 functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Institute);
             }});
        return;
    }
    // Both instant ways share one button, so the wait is shown on the one that was tapped.
    WaitingView::startWaiting_widget(proMode == ProductionMode::PM_Resources ? btn_train : btn_instant_train);
    barracksMgr().ProductTroop(troopID, chooser->count(), proMode);
}

// The screen below opens this window again when the player is back.
void TroopTrainLayer::getMore(int resource)
{
    // What can't be fetched as a resource is only described, and this window stays open
    // underneath.
    if (!isGettable(resource)) {
        openWindow<SimpleTipWindow>({.title = DescriptionLT::GetName(resource), .content = DescriptionLT::GetDes(resource)});
        return;
    }
    // The kind is told while the window still stands, then it closes, and only then does the way
    // to the resource open.
    gViewEvent.dispatchEvent(event_barrack_product_troop_id{troopID});
    closeWindow();
    functionCommon::openFor(ResourceWish{resource});
}

void TroopTrainLayer::openUpgrade()
{
    // Spending pieces may open or raise the kind, which changes limits, costs and panels alike, so
    // refresh() would not be enough.
    openWindow<TroopUpgradeLayer>(troopID, [this] { read(); });
}

void TroopTrainLayer::goToLock()
{
    const TroopStep step = TroopStep::of(troopID);
    // Pieces never come this way, as their button is hidden, so what is left is a technology.
    if (step.needs != TroopStep::Needs::Building) {
        closeWindow();
        return functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Institute);
    }
    // The barracks of another people may stand higher and open nothing.
    const ObjectId highest = ownCity().GetBuildingLevel(step.object).id;
    // With no such building to raise, the player is told so and this window stays.
    if (!highest)
        return functionCommon::noBuildPopWindow(step.object);
    // The building was looked up before this; from here on only its id is used, with the screens
    // above the main one closed first.
    closeWindow();
    functionCommon::popToMain();
    functionCommon::goToUpgrade(highest);
}
