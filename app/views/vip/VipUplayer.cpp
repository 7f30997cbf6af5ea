/*
 * Shows the level reached and, second by second, the VIP time still left, in a layer that
 * event_vip_up brings up. The level is read once when the layer is made, while the time is asked
 * for anew at each tick. Both buttons and the end of the VIP time go through btnCloseCheck().
 */
#include "app/views/vip/VipUplayer.h"

#include "app/component/events/ItemEvents.h"
#include "app/config/Text.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/vip/OwnVip.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {
const PopsUp<event_vip_up> risen{[](const event_vip_up&) { return std::make_unique<VipUplayer>(); }};
const ListedScreens vipUplayer{[](ScreenList& list) { list.add<VipUplayer>("VipUplayer"); }};
}

VipUplayer::VipUplayer() : level_(ownVip::level())
{
    addChild(loadLayout("vip_up"));
    get<Label>("lab_level").setText(textOf("vip_level", {{"lv", level_}}));
    get("btn_close").onTap([this] { btnCloseCheck(); });
    get("btn_info").onTap([this] {
        functionCommon::openFor(VipWish{level_});
        btnCloseCheck();
    });
    if (ownVip::IsVipActive())
        tick_ = scheduler().every(1s, [this] { showTime(); });
    showTime();
}

void VipUplayer::btnCloseCheck()
{
    // Nothing after remove() touches a member, so it doesn't matter whether the layer outlives
    // that call.
    remove();
    toDoMgr().tipTag = true;
}

// When VIP runs out meanwhile, there is nothing left to celebrate.
void VipUplayer::showTime()
{
    const TimeInfoPtr time = ownVip::GetActiveTime();
    get("lab_time").parent()->setVisible(time != nullptr);
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(time ? time->remaining() : std::int64_t{0}));
    // Only a layer that began with active VIP has a tick; one that never had it stays open with
    // the time hidden.
    if (!time && tick_)
        btnCloseCheck();
}
