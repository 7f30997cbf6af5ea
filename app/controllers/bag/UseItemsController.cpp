/*
 * Keeps one countdown on show together with the items that shorten it. addItemCell builds the rows
 * and notes which items are owned, fittingItem picks the best of them, and needed limits how many
 * are used or bought. Queue events may replace job_.timeInfo, so the methods read it afresh each
 * time. A job with an armyID takes a path of its own through followMarch and hurryMarch. Whoever
 * learns of the end calls QueueFinish, which acts only once.
 */
#include "app/controllers/bag/UseItemsController.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/shop/ShopMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Buildings.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/troop/Ranks.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "proto/ArmyPB.pb.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// The constructor can't do without a countdown, so the list of screens gets this one: a castle
// upgrade of 90 minutes with 50 left.
SpeedUpWish exampleJob()
{
    const auto timeInfo = std::make_shared<TimeInfo>();
    timeInfo->set_timeid(1);
    timeInfo->set_queuecate(QueueType::BuildingProQue);
    timeInfo->set_interval(5400);
    timeInfo->set_remaining(3000);
    return {.timeInfo = timeInfo, .cateid = objectCateID::SEEP_UP_ITEM, .title = textOf("speedup_build"), .owner = {Build_Cate::Build_Castle, 1}};
}

struct Workshop {
    int queue, house;
};
// Upgrades of buildings aren't listed, since showWork shows the building itself for them. Three
// queues share the smithy.
constexpr std::array workshops{
    Workshop{QueueType::ArmyProQue, Build_Cate::Build_Barrack},
    Workshop{QueueType::TechProQue, Build_Cate::Build_Institute},
    Workshop{QueueType::TrapProQue, Build_Cate::Build_Wall},
    Workshop{QueueType::CureProQue, Build_Cate::Build_Hospital},
    Workshop{QueueType::EquipMergeProQue, Build_Cate::Build_Smithy},
    Workshop{QueueType::EquipLvUpgradeProQue, Build_Cate::Build_Smithy},
    Workshop{QueueType::EquipLayerUpgradeProQue, Build_Cate::Build_Smithy},
    Workshop{QueueType::MoonBayProQue, Build_Cate::Build_Pray}};

const MakerOf<SpeedUpWish, UIViewController> speedUpShop{[](const SpeedUpWish& job) -> NodePtr<UIViewController> {
    // A countdown that has ended gets no screen, as there would be nothing to shorten.
    if (!isRunning(job.timeInfo))
        return nullptr;
    return std::make_unique<UseItemsController>(job);
}};
const ListedScreens useItems{[](ScreenList& list) {
    list.add<UseItemsController>("UseItemsController", [] { return std::make_unique<UseItemsController>(exampleJob()); });
}};

} // namespace

// job.timeInfo must not be null: it is read here at once, and by nearly every method later.
UseItemsController::UseItemsController(SpeedUpWish job) : job_(std::move(job))
{
    title = job_.title;
    addChild(loadLayout("use_items"));
    bindNodes(*this, {{"place", place}, {"list", list}, {"btn_free", btn_free}});
    btn_free->setTitle(textOf("btn_title_free"));
    btn_free->onTap([this] {
        WaitingView::startWaiting_widget(btn_free);
        // The request names the building, not the countdown, so it suits only upgrades; for other
        // queues the button is hidden below.
        cityMgr().SpeedUpUpgradeByVip(job_.owner);
    });
    constexpr float besideFree = 440;
    const bool isBuilding = job_.timeInfo->queuecate() == QueueType::BuildingProQue;
    btn_free->setVisible(isBuilding);
    if (isBuilding)
        get("panel_bar").setWidth(besideFree);
    // The bar fills its panel from edge to edge, so narrowing the panel is what leaves room for
    // the free button.
    bar_ = &get("panel_bar").add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = job_.timeInfo});
    bar_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bar_->addLBFinishEventListener([this] { QueueFinish(); });
}

void UseItemsController::viewDidLoad()
{
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) { updateQueue(event); }));
    keep(itemCenter().NOTICED.connect([this](ObjectId) { addItemCell(); }));
    // No event tells that enough time has passed for the free finish or for a shorter item, so
    // this is looked up every second.
    keep(scheduler().every(1s, [this] { showFree(); }));
    get("panel_alliance").setVisible(QueueLogic::IsAllianceHelpCate(*job_.timeInfo) && ownAlliance::id() == 0);
    get("btn_join").onTap([] { generalUtil::jumpToAlliance(); });
    showWork();
    if (job_.armyID)
        followMarch();
    // This fills owned_ and fitting_, so that showFree right after it normally finds the same pick
    // and needn't build the list again.
    addItemCell();
    showFree();
}

void UseItemsController::updateQueue(const QueueEvent& event)
{
    // For an army any change among the marches counts, whatever its timeID, because the march is
    // found again by its armyID.
    if (job_.armyID) {
        if (event.queueType == QueueType::MarchQue)
            followMarch();
        return;
    }
    // An event without a timeID differs from every number and stops here too, so the id can be
    // read below.
    if (event.timeID != job_.timeInfo->timeid())
        return;
    if (event.type == OperateType::REMOVE)
        return QueueFinish();
    if (const auto queue = QueueLogic::GetTimeQueue(event.queueType, *event.timeID)) {
        // The bar must get the new countdown as well, or it would go on showing the old one.
        job_.timeInfo = queue->timeInfo;
        bar_->refreshView(job_.timeInfo);
        showFree();
    }
}

// Who marches faster has another countdown.
void UseItemsController::followMarch()
{
    const auto marches = QueueLogic::GetBattleTimeQueue();
    // Queues without a march are passed over before their army is read.
    const auto own =
        std::ranges::find_if(marches, [this](const Queue& march) { return march.march && march.march->armyinfo().armyid() == job_.armyID; });
    // way_ is 0 until the first march has been found, so that one is accepted whatever its cate.
    // Later a missing march or another cate closes the screen.
    if (own == marches.end() || (way_ != 0 && own->march->cate() != way_))
        return QueueFinish();
    way_ = own->march->cate();
    job_.timeInfo = own->timeInfo;
    bar_->refreshView(job_.timeInfo);
}

void UseItemsController::showArmy()
{
    constexpr const char* spearman = "80000";
    std::vector<std::string> figures;
    if (const ArmyData* const army = armyMgr().GetArmyData(job_.armyID))
        for (const auto& troop : army->GetTroopList())
            figures.push_back(std::to_string(troop.troopID));
    // groupOf is given the first figure, so the list must not stay empty when the army is unknown
    // or has no troops.
    if (figures.empty())
        figures.push_back(spearman);
    place->setGround("place_drill");
    place->showPeople(groupOf(figures.front(), figures, footInYard));
}

// The house in its scaffold, or the one where the job is done.
void UseItemsController::showWork()
{
    const int queue = job_.timeInfo->queuecate();
    if (queue == QueueType::MarchQue)
        return showArmy();
    const auto workshop = std::ranges::find(workshops, queue, &Workshop::queue);
    // An owner that is a real building is shown itself, unless the queue has a workshop. Research,
    // for instance, shows the institute at the level it has in the city, or at 1 without a city.
    // The castle stands in for the rest.
    if (workshop == workshops.end() && BuildLT::GetBuildingMaxLevel(job_.owner.ObjectID) > 0) {
        place->show(job_.owner);
    } else {
        const int house = functionCommon::getBuildingType(workshop == workshops.end() ? Build_Cate::Build_Castle : workshop->house);
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        place->show(house, city ? city->GetBuildingLevel(house).lv : 1);
    }
    if (queue != QueueType::BuildingProQue)
        return;
    constexpr float middle = 320, beforeHouse = 738, beforeCastle = 766, large = 1.45f;
    Node& scaffold = place->ground().addChild(loadLayout("building_work"));
    scaffold.setScale(large);
    scaffold.setPlacement({.atX = middle, .atY = Build_Cate::isCastle(job_.owner.ObjectID) ? beforeCastle : beforeHouse});
}

// A building that is nearly done is finished for nothing; until then the row says how long that takes.
void UseItemsController::showFree()
{
    // As time runs out a shorter item may become enough. The rows are rebuilt only when the pick
    // changes, not at every tick.
    if (fittingItem() != fitting_)
        addItemCell();
    get("lab_free").setVisible(btn_free->isVisible());
    // The button is visible only for upgrades of buildings, so this also ends the work for all
    // other jobs.
    if (!btn_free->isVisible())
        return;
    const std::int64_t left = timeToShorten();
    btn_free->setEnabled(left <= 0);
    get<Label>("lab_free")
        .setText(left <= 0 ? textOf("free_speedup_tip")
                           : textOf("free_speedup_remaining_tip", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
}

// A building's last minutes cost nothing.
std::int64_t UseItemsController::timeToShorten() const
{
    // With 3000 seconds remaining and 300 of them free, 2700 are left to shorten. From 300
    // downwards the result is 0 or less, which enables the free button.
    return job_.timeInfo->remaining() - (btn_free->isVisible() ? QueueLogic::freeBuildingTime() : 0);
}

// The shortest that is enough, else the longest.
int UseItemsController::fittingItem() const
{
    const std::int64_t left = timeToShorten();
    if (left <= 0)
        return 0;
    // An item without a known time counts as 0 seconds and so is never enough.
    const auto timeOf = [](int item) {
        const auto seconds = ObjectLT::speedUpTimes().find(item);
        return seconds == ObjectLT::speedUpTimes().end() ? 0 : seconds->second;
    };
    // With 1000 seconds left, items of 300, 600, 1800 and 3600 give 1800, the shortest that is
    // enough. With 5000 left none is, and the longest wins: 3600.
    const auto fitsBetter = [&](int one, int other) {
        const bool isEnough = timeOf(one) >= left, isOtherEnough = timeOf(other) >= left;
        return isEnough == isOtherEnough ? (isEnough ? timeOf(one) < timeOf(other) : timeOf(one) > timeOf(other)) : isEnough;
    };
    const auto best = std::ranges::min_element(owned_, fitsBetter);
    // 0 stands for no pick; then no row is marked as fitting.
    return best == owned_.end() ? 0 : *best;
}

void UseItemsController::addItemCell()
{
    constexpr float heightOfOffer = 124;
    std::vector<ItemOffer> offers = offersInPlace(job_.cateid, places_);
    owned_.clear();
    for (const ItemOffer& offer : offers)
        if (offer.owned > 0)
            owned_.push_back(offer.item);
    // Reads owned_, so it has to follow the loop above.
    fitting_ = fittingItem();
    for (ItemOffer& offer : offers) {
        // This and asksHowMany are set before take, because the lambda copies the offer as it is
        // at that moment.
        offer.fitsLess = offer.item != fitting_;
        offer.asksHowMany = job_.armyID == 0;
        offer.take = [this, offer] { offer.owned > 0 ? use(offer.item) : buy(offer); };
    }
    get("lab_none").setVisible(offers.empty());
    place->shareRoom(*list, heightOfOffer * float(offers.size()), heightOfOffer);
    list->show<UseItemCell>(std::move(offers));
}

// How many of them end the countdown, which runs on while the player is asked; 0 when there is nothing to end.
std::int64_t UseItemsController::needed(int item) const
{
    const auto seconds = ObjectLT::speedUpTimes().find(item);
    if (seconds == ObjectLT::speedUpTimes().end() || seconds->second <= 0)
        return 0;
    // Rounds up: 1000 seconds with an item of 300 give 1299 / 300 = 4. The free minutes aren't
    // taken off here.
    return (job_.timeInfo->remaining() + seconds->second - 1) / seconds->second;
}

void UseItemsController::buy(const ItemOffer& offer)
{
    if (job_.armyID)
        return hurryMarch(0, offer.shopID);
    if (const std::int64_t most = needed(offer.item))
        asking_ = buySome(
            offer, most,
            [this, timeID = job_.timeInfo->timeid(), offer](std::int64_t count) {
                // Counted again at the answer: if 4 were needed when the question opened and 3 are
                // now, no more than 3 are bought.
                shopMgr().GetAndUse(offer.shopID, timeID, std::min(count, needed(offer.item)));
            },
            [this, item = offer.item] { return needed(item); });
}

void UseItemsController::use(int item)
{
    if (job_.armyID)
        return hurryMarch(item, 0);
    // Nothing is asked when needed gives 0. Otherwise the question is remembered, so that
    // QueueFinish can take it away.
    if (const std::int64_t most = needed(item))
        asking_ = useSome(
            item, most,
            [this, timeID = job_.timeInfo->timeid(), item](std::int64_t count) {
                timeQueueMgr().SpeedUp(timeID, item, std::min(count, needed(item)));
            },
            [this, item] { return needed(item); });
}

// Each takes its share of the way that is left, so they are used one by one.
void UseItemsController::hurryMarch(int item, int shopID)
{
    WaitingView::startWaiting();
    // One of the two numbers is 0: use passes an item, buy passes a shopID.
    armyMgr().ReqSpeedUpBattleQueue(job_.armyID, job_.timeInfo->timeid(), item, shopID);
}

// The end is told several times: by the queue, and by the bar.
void UseItemsController::QueueFinish()
{
    // The mark is tested and set in one step, so a second call returns at once.
    if (std::exchange(isOver_, true) || !navigationController)
        return;
    if (asking_)
        asking_->remove();  // there is nothing left to shorten
    // Popping while another screen lies on top would close that one instead.
    if (navigationController->topViewController() == this)
        navigationController->popViewControllerAnimated();
}
