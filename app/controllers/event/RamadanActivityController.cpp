/*
 * Shows the days of a treasure hunt: the time left, how many digs each pair of VIP levels has, and
 * where the treasure lies. The state is held by activityMgr() and ownVip; onEnter() asks for fresh
 * data, and refreshViewdata() draws from what is there. Digging itself happens on the map: go()
 * sends the player to the place, and a tap on the mark there opens the window that requests the
 * reward. The file also registers this screen and a small tip window by name.
 */
#include "app/controllers/event/RamadanActivityController.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/event/EventRules.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/vip/OwnVip.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/map/MapMark.h"
#include "app/views/shop/GoodsWindow.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

constexpr int steps = 8;  // two VIP levels each

const ListedScreens ramadanActivity{[](ScreenList& list) {
    list.add<RamadanActivityController>("RamadanActivityController");
    list.add<SimpleTipWindow>("RamadanAchievementLayer", [] {
        constexpr int parts = 2;
        return std::make_unique<SimpleTipWindow>(
            TipWindow{.title = textOf("ramadan_achievement_title"),
                      .content = textOf("ramadan_achievement_lab") + "\n" + textOf("ramadan_all_part_num", {{"num", parts}})});
    });
}};

void offerVip()
{
    ErrHandle::PopupTip(
        {.title = textOf("tip_default_title"), .content = textOf("ramadan_no_vip"), .btnTitle = textOf("vip_btn_openvip"), .callback = [] {
             functionCommon::openListed("VIPController");
         }});
}

// Each possible find is listed once with the amount 1. Without a result list the vector is empty,
// and the windows show no goods.
std::vector<Gain> goods()
{
    std::vector<Gain> found;
    if (const ResultList* const results = ObjectLT::GetResult(EventRules::lanternTreasure))
        for (const auto& result : *results)
            found.push_back({result.key, 1});
    return found;
}

// The treasure on the map, and what a tap on it does.
const MapMark mark(
    "lantern", "item_brazier", [] { return activityMgr().GetRanadanPos(); },
    [] {
        // VIP is checked at the tap and not when the mark is drawn, since it can run out in
        // between. Without it the player gets the offer and the reward window stays closed.
        if (!ownVip::IsVipActive())
            return offerVip();
        openWindow<GoodsWindow>(
            {.title = textOf("ramadan_treasure_title"),
             .about = textOf("ramadan_treasure_content"),
             .sections = {{.title = textOf("ranadan_reward_title"), .goods = goods()}},
             .act = textOf("ramadan_treasure_excavate"),
             .tap = [](int) { activityMgr().GetRanadanReward(); }});
    });

}

RamadanActivityController::RamadanActivityController()
{
    title = textOf("ramadan_act");
    hasMoreInfo = true;
    addChild(loadLayout("lantern_days"));
    get("btn_vip").onTap([] { functionCommon::openListed("VIPController"); });
    get("btn_go").onTap([this] { go(); });
}

void RamadanActivityController::viewDidLoad()
{
    redrawOn(activityMgr());
    // Only the time is redrawn each second; building the eight lanterns again is left to
    // refreshViewdata().
    keep(scheduler().every(1s, [this] { showTime(); }));
    refreshViewdata();
}

// Also after a look at the VIP, which lets the player dig.
void RamadanActivityController::onEnter()
{
    activityMgr().GetRanadanData();
}

// When the days are over, the host says so.
void RamadanActivityController::showTime()
{
    const std::int64_t left = activityMgr().GetRanadantime();
    get("panel_time").setVisible(left > 0);
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(left));
    // A list that still has entries at time 0 is from days that have ended, so new data is
    // requested, again on each tick until the list is empty or time is left. An empty list asks
    // for nothing.
    if (left == 0 && !activityMgr().GetRanadanList().empty())
        activityMgr().GetRanadanData();
}

void RamadanActivityController::refreshViewdata()
{
    showTime();
    const bool isOver = activityMgr().GetRanadantime() == 0;
    get<Label>("lab_dates")
        .setText(isOver ? textOf("newevent_over")
                        : textOf("ramadan_time", {{"begin", activityMgr().GetRanadanBandE(false)}, {"actend", activityMgr().GetRanadanBandE(true)}}));
    const std::vector<int> digs = activityMgr().GetRanadanList();
    Node& levels = get("levels");
    // This method runs many times on the same screen; without clearing, eight more lanterns would
    // be added on each run.
    levels.removeChildren();
    // Two levels share a lantern: levels 1 and 2 give 0, levels 7 and 8 give 3. Without an active
    // VIP it is -1, which no index equals or falls below, so no lantern glows or is lit.
    const int own = ownVip::IsVipActive() ? (ownVip::level() - 1) / 2 : -1;
    for (int i = 0; i < steps; ++i) {
        Node& lantern = levels.addChild(loadLayout("lantern_step"));
        // The list has an entry for each level, and the lower level of the pair is read: lantern 3
        // stands for levels 7 and 8 and takes digs[6].
        const auto level = std::size_t(2 * i);
        lantern.get("img_glow").setVisible(i == own);
        lantern.get<Image>("img_lantern").setPicture(i <= own ? "lantern_lit" : "lantern_dark");
        // Until the list is long enough, i + 1 stands in, so lantern 0 shows 1 and lantern 7 shows
        // 8.
        lantern.get<Label>("lab_digs").setText(std::to_string(level < digs.size() ? digs[level] : i + 1));
        auto& levelsOfIt = lantern.get<Label>("lab_levels");
        // The texts are numbered from 2: lantern 0 takes "ramadan_tip2", lantern 7 takes
        // "ramadan_tip9".
        levelsOfIt.setText(textOf("ramadan_tip" + std::to_string(i + 2)));
        applyStyle(levelsOfIt, i == own ? "label.small.rank" : "label.small");
    }
    const int left = activityMgr().GetRanadanNum();
    auto& lab_num = get<Label>("lab_num");
    lab_num.setText(textOf("ramadan_num", {{"time", left}}));
    applyStyle(lab_num, left > 0 ? "label.place" : "label.missing");
    const auto place = activityMgr().GetRanadanPos();
    const bool mayDig = ownVip::IsVipActive();
    // A missing VIP outranks a known place, so the position is not told to a player who may not
    // dig. With VIP, no place reads as dug out.
    get<Label>("lab_pos").setText(!mayDig ? textOf("ramadan_dark")
                                  : place ? textOf("ramadan_pos", {{"place", fmt::format("{}, {}", place->x(), place->y())}})
                                          : textOf("ramadan_dug"));
    lab_num.setVisible(!isOver);
    get("lab_pos").setVisible(!isOver && (!mayDig || place || left == 0));
    // Without an active VIP there is one way on.
    constexpr float edge = 16, width = 298, height = 80;
    auto& btn_vip = get<Button>("btn_vip");
    applyStyle(btn_vip, mayDig ? "button.slate" : "button.green");
    // The button fills the row less 16 on either side when it stands alone, and shrinks to 298 to
    // make room for btn_go.
    btn_vip.setSize({mayDig ? width : engine::Screen::designSize.width - 2 * edge, height});
    get("btn_go").setVisible(mayDig);
    get<Button>("btn_go").setEnabled(!isOver && place.has_value());
}

void RamadanActivityController::go()
{
    // The place is read again at the tap, as it may have gone since the button was drawn; then
    // nothing is sent.
    if (const auto place = activityMgr().GetRanadanPos())
        gViewEvent.dispatchEvent(event_tiaozhuang_world_change{*place});
}

void RamadanActivityController::btnMoreInfoCallback()
{
    // The same goods as on the map, but without act and tap: this window just informs.
    openWindow<GoodsWindow>({.title = textOf("ranadan_reward_title"), .about = textOf("ranadan_reward_mybe"), .sections = {{.goods = goods()}}});
}
