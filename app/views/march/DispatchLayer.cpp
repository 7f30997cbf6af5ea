/*
 * Shows a march on its way with the time left, and lets its owner hurry it or call it back. The
 * window keeps one record, march_, which follow() replaces when news arrives for either end of the
 * way; showTime reads it every second and closes the window when the time is up. The two functions
 * at the end work without this window: one calls an army back, if need be by way of the item for
 * it, and the other asks before a throne is given up.
 */
#include "app/views/march/DispatchLayer.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/march/PlaceTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// A march made up for the list of screens. It needs time left, here 100 seconds, because showTime
// closes a window whose march is over.
MarchPtr example()
{
    const auto march = std::make_shared<tutorial::BattleQueuePB>();
    march->set_cate(BattleQueue_Cate::BattleQueue_Battle);
    march->mutable_armyinfo()->set_playerid(playerMgr().GetPlayerid());
    *march->mutable_target() = Tile{1, 176, 72}.point();
    march->mutable_timeinfo()->set_remaining(100);
    return march;
}

const ListedScreens dispatch{[](ScreenList& list) {
    list.add<DispatchLayer>("DispatchLayer", [] { return std::make_unique<DispatchLayer>(example()); });
}};

}

DispatchLayer::DispatchLayer(MarchPtr march) : march_(std::move(march))
{
    // Done before anything is shown, since the record handed in may be older than the one on the
    // map.
    follow();
    setSpeaker(WhoSpeaks::knight);
    Node& layout = addToWindow(loadLayout("march_info"));
    bindNodes(layout, {{"lab_time", lab_time}});
    setWindowTitle(ownerName(*otherMgr().GetPlayerData(march_->armyinfo().playerid()).player));
    layout.get<Label>("lab_dispatch").setText(textOf(isOnTheWayBack() ? "worldmap_back" : "worldmap_dispatching"));
    layout.get<Label>("lab_location").setText(positionText(march_->target()));

    // Anybody may look at the march, but hurrying and calling back are for the player who sent it.
    const bool isOwn = march_->armyinfo().playerid() == playerMgr().GetPlayerid();
    layout.get("panel_buttons").setVisible(isOwn);
    auto& callBack = layout.get<Button>("btn_recall");
    callBack.setVisible(!isOnTheWayBack() && march_->cate() != BattleQueue_Cate::BattleQueue_AllianceBattle);  // a rally goes on
    callBack.onTap([this] { recall(); });
    layout.get<Button>("btn_speed_up").onTap([this] { speedUp(); });

    // News of other tiles can't concern this march, so only its two ends are compared.
    keep(worldMapMgr().addModuleEventListener([this](const WorldMapEvent& event) {
        if (Tile{event.point} == Tile{march_->out()} || Tile{event.point} == Tile{march_->target()})
            follow();
    }));
    keep(gViewEvent.addEventListener<event_march_stop>([this](const event_march_stop& stopped) {
        if (stopped.queueID == march_->queueid())
            closeWindow();
    }));
    // The timer first fires after a second; the call below fills the label until then.
    timer_ = engine::scheduler().every(1s, [this] { showTime(); });
    showTime();
    settle();
    fitTo(layout.height());
}

bool DispatchLayer::isOnTheWayBack() const
{
    const int cate = march_->cate();
    return cate == BattleQueue_Cate::BattleQueue_BackCity || cate == BattleQueue_Cate::BattleQueue_HelpBack;
}

// The latest record of the same march: it may have been hurried.
void DispatchLayer::follow()
{
    const auto& map = worldMapMgr();
    const BlockPtr out = map.GetPointData(march_->out());
    const BlockPtr target = map.GetPointData(march_->target());
    // A march is listed as leaving at its start and as arriving at its target, and either tile may
    // not be loaded. The first record with the same queue id is taken; if there is none, the old
    // one stays.
    for (const auto& marches :
         {out ? out->GetOutArmyList() : std::vector<MarchPtr>{}, target ? target->GetArriveArmyList() : std::vector<MarchPtr>{}}) {
        const auto same = std::ranges::find_if(marches, [this](const MarchPtr& march) { return march->queueid() == march_->queueid(); });
        if (same != marches.end()) {
            march_ = *same;
            return;
        }
    }
}

void DispatchLayer::showTime()
{
    const std::int64_t left = march_->timeinfo().remaining();
    if (left <= 0)
        return closeWindow();
    lab_time->setText(textOf(isOnTheWayBack() ? "last_time_back" : "last_time_go", {{"value", functionCommon::getTimeStringBySeconds(left)}}));
}

void DispatchLayer::speedUp()
{
    // Set before the wish is built, because the wish takes its time from this same record.
    march_->mutable_timeinfo()->set_queuecate(QueueType::MarchQue);
    functionCommon::openFor(SpeedUpWish{.timeInfo = timeOf(march_),
                                        .cateid = objectCateID::EXPEDITION_ITEM,
                                        .title = QueueLogic::speedTitle(QueueType::MarchQue),
                                        .armyID = march_->armyinfo().armyid()});
    closeWindow();
}

void DispatchLayer::recall()
{
    callBackOnTheWay(march_);
    closeWindow();
}

void callBackOnTheWay(const MarchPtr& march)
{
    // Keeps the army's id by value, so the call still works when the window and its march are
    // gone.
    const auto call = [army = march->armyinfo().armyid()] { armyMgr().ReqCallBackArmy(army); };
    const auto owned = itemMgr().GetItem({SpecialItem::TOWN_PORTIAL, 0});
    // With the item at hand the army is called back without asking; otherwise the item's window
    // opens and makes the same call when it is used.
    if (owned && owned->count > 0)
        return call();
    // The listener below is kept by this window and so ends with it, which keeps the reference to
    // the window valid.
    auto& portal = openWindow<PropWindow>({.item = SpecialItem::TOWN_PORTIAL, .use = call});
    // Nobody pays for calling back who has arrived.
    portal.keep(gViewEvent.addEventListener<event_march_stop>([&portal, queue = march->queueid()](const event_march_stop& stopped) {
        if (stopped.queueID == queue)
            portal.closeWindow();
    }));
}

void leavePlace(const tutorial::MapPointPB& place, std::function<void()> leave)
{
    const BlockPtr block = worldMapMgr().GetPointData(place);
    // Asks only at a throne with at most one army. With two or more, leaving goes ahead at once,
    // as it does at other places and where the block isn't known.
    if (!block || !block->isThroneSite() || block->data().thronedata().thronearmydata_size() > 1)
        return leave();
    // leave is moved into the left button's callback, so nothing happens unless the player
    // confirms.
    ErrHandle::SureTip({.title = DescriptionLT::GetName(block->GetBlockID()), .content = textOf("throne_give_up"), .lBtnCallback = std::move(leave)});
}
