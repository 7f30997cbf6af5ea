#include "app/controllers/bag/UseItemsController.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/ItemMgr.h"
#include "app/models/general/TimeQueueMgr.h"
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

struct Offer {
    int item;
    std::int64_t owned;
    std::function<void()> use;
};

class UseItemCell final : public Row {
public:
    UseItemCell() : Row("shang_dian_huadong")
    {
        bindNodes(*this, {{"icon", icon}, {"lab_desc", lab_desc}, {"lab_detail", lab_detail}, {"lab_own", lab_own}, {"btn_buy", btn_buy}});
        btn_buy->setTitle(textOf("items_lab_use"));
        btn_buy->onTap([this] { use_(); });
    }
    static int rowId(const Offer& offer) { return offer.item; }
    void setData(const Offer& offer)
    {
        use_ = offer.use;
        icon->setIconByOid(offer.item);
        lab_desc->setText(DescriptionLT::GetName(offer.item));
        lab_detail->setText(DescriptionLT::GetDes(offer.item));
        lab_own->setText(textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(offer.owned)}}));
    }

private:
    std::function<void()> use_;
    ItemIcon* icon = nullptr;
    Label* lab_desc = nullptr;
    Label* lab_detail = nullptr;
    Label* lab_own = nullptr;
    Button* btn_buy = nullptr;
};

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
    std::vector<Offer> offers;
    for (const OwnedItem& owned : gModuleMgr.sharedMgr<ItemMgr>().GetItemsByCateID(job_.cateid)) {
        const int item = owned.objectid.ObjectID;
        if (const auto known = std::ranges::find(offers, item, &Offer::item); known != offers.end())
            known->owned += std::int64_t(owned.count);
        else if (owned.count > 0)
            offers.push_back({item, std::int64_t(owned.count), [this, item] { use(item); }});
    }
    std::ranges::sort(offers, {}, &Offer::item);
    get("lab_none").setVisible(offers.empty());
    list->show<UseItemCell>(std::move(offers));
}

// One is used at once; of several the player says how many.
void UseItemsController::use(int item)
{
    const auto seconds = ObjectLT::speedUpTimes().find(item);
    const auto owned = std::int64_t(gModuleMgr.sharedMgr<ItemMgr>().ownedCount({item, 0}));
    const std::int64_t remaining = job_.timeInfo->remaining();
    if (seconds == ObjectLT::speedUpTimes().end() || owned < 1 || remaining <= 0)
        return;
    const std::int64_t needed = (remaining + seconds->second - 1) / seconds->second;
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
