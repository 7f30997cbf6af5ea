#include "app/controllers/bag/UseItemsController.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/ErrHandle.h"
#include "app/models/general/ItemMgr.h"
#include "app/models/general/TimeQueueMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/bag/ResourceUseLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr std::int64_t mostAtOnce = 100;

WidgetNeighbours::SpeedUp exampleJob()
{
    const auto timeInfo = std::make_shared<TimeInfo>();
    timeInfo->set_timeid(1);
    timeInfo->set_queuecate(QueueType::BuildingProQue);
    timeInfo->set_interval(5400);
    timeInfo->set_remaining(3000);
    return {.timeInfo = timeInfo, .cateid = objectCateID::SEEP_UP_ITEM, .title = textOf("speedup_build"), .owner = {Build_Cate::Build_Castle, 1}};
}

struct OpensSpeedUps {
    OpensSpeedUps()
    {
        widgetNeighbours.openSpeedUpItems = [](const WidgetNeighbours::SpeedUp& job) {
            if (isRunning(job.timeInfo))
                gNavigationController->pushNew<UseItemsController>(job);
        };
    }
} const opensSpeedUps;
const ListedScreens screens{[](ScreenList& list) {
    list.add<UseItemsController>("UseItemsController", [] { return std::make_unique<UseItemsController>(exampleJob()); });
}};

// Something that shortens the countdown. What the player doesn't have he can buy.
struct Offer {
    int item;
    std::int64_t owned;
    int shopID = 0;
    std::int64_t price = 0;
    std::function<void()> use{};
};

class UseItemCell final : public Row {
public:
    UseItemCell() : Row("shang_dian_huadong")
    {
        bindNodes(*this, {{"icon", icon}, {"lab_desc", lab_desc}, {"lab_detail", lab_detail}, {"lab_own", lab_own}, {"btn_use", btn_use},
                          {"btn_buy", btn_buy}, {"lab_buy", lab_buy}, {"lab_gold", lab_gold}});
        btn_use->setTitle(textOf("items_lab_use"));
        lab_buy->setText(textOf("items_lab_buy_and_use"));
        for (Button* const button : {btn_use, btn_buy})
            button->onTap([this] { use_(); });
    }
    static int rowId(const Offer& offer) { return offer.item; }
    void setData(const Offer& offer)
    {
        use_ = offer.use;
        icon->setIconByOid(offer.item);
        lab_desc->setText(DescriptionLT::GetName(offer.item));
        lab_detail->setText(DescriptionLT::GetDes(offer.item));
        lab_own->setText(textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(offer.owned)}}));
        lab_gold->setText(functionCommon::convertkDecimalStyle(offer.price));
        const bool isOwned = offer.owned > 0;
        lab_own->setVisible(isOwned);
        btn_use->setVisible(isOwned);
        btn_buy->setVisible(!isOwned);
        lab_buy->setVisible(!isOwned);
    }

private:
    std::function<void()> use_;
    ItemIcon* icon = nullptr;
    Label* lab_desc = nullptr;
    Label* lab_detail = nullptr;
    Label* lab_own = nullptr;
    Button* btn_use = nullptr;
    Button* btn_buy = nullptr;
    Label* lab_buy = nullptr;
    Label* lab_gold = nullptr;
};

// What the item shop sells one kind of, if it is of the category. It may lie on several shelves.
std::vector<Offer> offersOfShop(int cate)
{
    std::vector<Offer> offers;
    const auto* const shelves = gModuleMgr.sharedMgr<ShopMgr>().GetShopInfo(objectCateID::SHOP_ITEM);
    if (!shelves)
        return offers;
    for (const auto& [tab, shelf] : *shelves)
        for (const auto& good : shelf) {
            const int item = good.result_size() == 1 && good.cond_size() > 0 ? int(good.result(0).key()) : 0;
            if (ItemLibClassify::GetCateIDOID(item) == cate && !std::ranges::count(offers, item, &Offer::item))
                offers.push_back({.item = item, .owned = 0, .shopID = good.shopid(), .price = good.cond(0).value()});
        }
    return offers;
}

} // namespace

UseItemsController::UseItemsController(WidgetNeighbours::SpeedUp job) : job_(std::move(job))
{
    title = job_.title;
    addChild(loadLayout("use_items"));
    bindNodes(*this, {{"list", list}, {"btn_free", btn_free}});
    btn_free->setTitle(textOf("btn_title_free"));
    btn_free->onTap([this] {
        WaitingView::startWaiting_widget(btn_free);
        gModuleMgr.sharedMgr<CityMgr>().SpeedUpUpgradeByVip(job_.owner);
    });
    bar_ = &get("panel_bar").add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = job_.timeInfo, .size = {592, 36}});
    bar_->setPlacement({.middleX = true, .middleY = true});
    bar_->addLBFinishEventListener([this] { QueueFinish(); });
}

void UseItemsController::viewDidLoad()
{
    keep(gModuleMgr.sharedMgr<TimeQueueMgr>().addModuleEventListener([this](const QueueEvent& event) { updateQueue(event); }));
    keep(gModuleMgr.sharedMgr<ItemCenter>().NOTICED.connect([this](ObjectId) { addItemCell(); }));
    keep(scheduler().every(1s, [this] { showFree(); }));
    showFree();
    addItemCell();
    if (QueueLogic::IsAllianceHelpCate(*job_.timeInfo) && !guide().GuideIsFinish(guideID::op_JoinAlliance))
        guide().ShowGuideDialogue(guideID::op_JoinAlliance);
}

void UseItemsController::updateQueue(const QueueEvent& event)
{
    if (event.timeID != job_.timeInfo->timeid())
        return;
    if (event.type == OperateType::REMOVE)
        return QueueFinish();
    if (const auto queue = QueueLogic::GetTimeQueue(event.queueType, *event.timeID)) {
        job_.timeInfo = queue->timeInfo;
        bar_->refreshView(job_.timeInfo);
        showFree();
    }
}

// A building that is nearly done is finished for nothing; until then the row says how long that takes.
void UseItemsController::showFree()
{
    const bool isBuilding = job_.timeInfo->queuecate() == QueueType::BuildingProQue;
    get("panel_free").setVisible(isBuilding);
    if (!isBuilding)
        return;
    const std::int64_t left = job_.timeInfo->remaining() - QueueLogic::freeBuildingTime();
    btn_free->setEnabled(left <= 0);
    get<Label>("lab_free").setText(left <= 0 ? textOf("free_speedup_tip")
                                             : textOf("free_speedup_remaining_tip", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
}

void UseItemsController::addItemCell()
{
    std::vector<Offer> offers = offersOfShop(job_.cateid);
    for (const OwnedItem& owned : gModuleMgr.sharedMgr<ItemMgr>().GetItemsByCateID(job_.cateid)) {
        const int item = owned.objectid.ObjectID;
        if (const auto known = std::ranges::find(offers, item, &Offer::item); known != offers.end())
            known->owned += std::int64_t(owned.count);
        else if (owned.count > 0)
            offers.push_back({item, std::int64_t(owned.count)});
    }
    for (Offer& offer : offers)
        offer.use = offer.owned > 0 ? std::function([this, item = offer.item] { use(item); })
                                    : [this, offer] { buy(offer.item, offer.shopID, offer.price); };
    std::ranges::sort(offers, {}, &Offer::item);
    get("lab_none").setVisible(offers.empty());
    list->show<UseItemCell>(std::move(offers));
}

// How many of them end the countdown; 0 when there is nothing to end.
std::int64_t UseItemsController::needed(int item) const
{
    const auto seconds = ObjectLT::speedUpTimes().find(item);
    if (seconds == ObjectLT::speedUpTimes().end() || seconds->second <= 0)
        return 0;
    return (job_.timeInfo->remaining() + seconds->second - 1) / seconds->second;
}

void UseItemsController::buy(int item, int shopID, std::int64_t price)
{
    const std::int64_t gold = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::GOLD);
    const std::int64_t affordable = price > 0 ? std::min(gold / price, mostAtOnce) : mostAtOnce;
    if (needed(item) == 0)
        return;
    if (affordable == 0)
        return ErrHandle::Handle(ErrDefine::Err_Shop_Cond);
    const auto send = [timeID = job_.timeInfo->timeid(), shopID](std::int64_t count) {
        WaitingView::startWaiting();
        gModuleMgr.sharedMgr<ShopMgr>().GetAndUse(shopID, timeID, count);
    };
    functionCommon::addWidgetToCurWindow(std::make_unique<ResourceUseLayer>(
        ResourceUseLayer::Param{.isUse = false, .id = item, .maxNum = std::min(needed(item), affordable), .callback = send}));
}

// One is used at once; of several the player says how many.
void UseItemsController::use(int item)
{
    const auto owned = std::int64_t(gModuleMgr.sharedMgr<ItemMgr>().ownedCount({item, 0}));
    const std::int64_t needed = this->needed(item);
    if (owned < 1 || needed == 0)
        return;
    const std::int64_t most = needed < owned ? needed : std::min(owned, mostAtOnce);
    const auto send = [timeID = job_.timeInfo->timeid(), item](std::int64_t count) {
        WaitingView::startWaiting();
        gModuleMgr.sharedMgr<TimeQueueMgr>().SpeedUp(timeID, item, count);
    };
    if (most == 1)
        return send(1);
    functionCommon::addWidgetToCurWindow(std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{.id = item, .maxNum = most, .callback = send}));
}

// The end is told several times: by the queue, and by the bar.
void UseItemsController::QueueFinish()
{
    if (std::exchange(isOver_, true) || !navigationController)
        return;
    if (navigationController->topViewController() == this)
        navigationController->popViewControllerAnimated();
}
