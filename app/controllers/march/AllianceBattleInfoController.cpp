/*
 * Shows one rally and lets the player join it. The screen keeps the rally's declareID rather than
 * the rally itself and asks warMgr for it again at each redraw and tap, so a rally that has ended
 * is noticed. refreshViewdata fills the head and then calls showPlaces and showJoin, which count
 * on the rally having just been found there. A tap on join checks the refusals and hands the
 * rally's room and remaining time to MarchController.
 */
#include "app/controllers/march/AllianceBattleInfoController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/march/MarchController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/march/Joining.h"
#include "app/views/march/OpenHelpSlotWindow.h"
#include "app/views/march/WarViews.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

const ListedScreens allianceBattleInfo{[](ScreenList& list) {
    list.add<AllianceBattleInfoController>("AllianceBattleInfoController", [] {
        // Opened by name, the screen takes the first rally of the list, or 0 when there is none.
        const auto& rallies = warMgr().GetDeclareList();
        return std::make_unique<AllianceBattleInfoController>(rallies.empty() ? 0 : rallies.front().declareID());
    });
}};

void showRank(Image& sign, std::int64_t player)
{
    const auto lord = otherMgr().GetPlayerData(player).player;
    // A post below that of a plain member is raised to it, so the member's icon is the least
    // anybody gets.
    sign.setPicture(DescriptionLT::GetIcon(std::max<int>(lord->alliancepost(), PositionNum::AORG_APOS_MEMBER)));
}

bool isOwn(std::int64_t player)
{
    return player == playerMgr().GetPlayerid();
}

// A place in a rally: somebody's, free, or still locked.
class SupportArmyCell final : public engine::Row {
public:
    struct Entry {
        int number;
        std::int64_t player = 0;
        bool leads = false;
        std::int64_t count = 0;
        TimeInfoPtr way{};
        int seals = 0;  // that open it; only the leader sees locked places
    };
    SupportArmyCell() : Row("rally_place")
    {
        // entry_ is read when the button is tapped, so the window gets the seals of the entry the
        // row shows by then.
        get<Button>("btn_act").onTap([this] { openWindow<OpenHelpSlotWindow>(entry_.seals); });
        get<Button>("btn_act").setTitle(textOf("open_slot"));
    }
    static int rowId(const Entry& entry) { return entry.number; }
    void setData(const Entry& entry)
    {
        entry_ = entry;
        const bool isTaken = entry.player != 0;
        get<Label>("lab_num").setText(std::to_string(entry.number));
        get("img_sign").setVisible(!isTaken);
        get<Image>("img_sign").setPicture(entry.seals > 0 ? "sign_lock_grey" : "sign_plus_grey");
        get("img_leader").setVisible(entry.leads);
        get("number").setVisible(isTaken);
        get("lab_name").setVisible(isTaken);
        get("img_rank").setVisible(isTaken);
        get("panel_time").setVisible(isTaken);
        get("lab_free").setVisible(!isTaken);
        get("btn_act").setVisible(entry.seals > 0);
        // The row may have shown a player before, so a place without one empties the icon and
        // closes its tip; the player's other fields are hidden already.
        if (!isTaken) {
            get<ItemIcon>("icon").setIconByOid(0);
            get<ItemIcon>("icon").closeTip();
            return get<Label>("lab_free").setText(textOf(entry.seals > 0 ? "rally_locked" : "rally_free"));
        }
        showPlayer(get<ItemIcon>("icon"), get<Label>("lab_name"), entry.player);
        showRank(get<Image>("img_rank"), entry.player);
        get<Label>("lab_count").setText(functionCommon::convertkDecimalStyle(entry.count));
        showCountdown(get("panel_time"), entry.way, textOf("alliance_arrive"));
    }

private:
    Entry entry_{};
};

}

AllianceBattleInfoController::AllianceBattleInfoController(std::int64_t declareID) : declareID_(declareID)
{
    title = textOf("alliance_battle_rally");
    setHorizon("place_20014");
    addChild(loadLayout("rally"));
    bindNodes(*this, {{"list", list}});
    get<Button>("btn_join").onTap([this] { join(); });
    get<Button>("btn_goto").onTap([this] {
        // The rally may have ended since the last redraw; then the tap does nothing.
        if (const auto* const war = warMgr().find(declareID_))
            showOnMap(tutorial::MapPointPB{war->data->defdata().point()});
    });
}

void AllianceBattleInfoController::viewDidLoad()
{
    // Either can change the rows: the rally its armies, the player data the names and posts of
    // those who ride along.
    redrawOn(warMgr());
    redrawOn(otherMgr());
    refreshViewdata();
}

void AllianceBattleInfoController::refreshViewdata()
{
    const auto* const war = warMgr().find(declareID_);
    // While another screen lies on top, this one stays in the stack with its last contents.
    // Nothing below may run without a rally.
    if (!war) {
        // It is over: nobody can join any more.
        if (navigationController && gNavigationController->topViewController() == this)
            gNavigationController->popViewControllerAnimated();
        return;
    }
    settle();
    const auto& data = *war->data;
    showWay(get("panel_way"), data);
    showPlayer(get<ItemIcon>("icon"), get<Label>("lab_player"), data.atkdata().playerid());
    get<Label>("lab_status").setText(textOf("sponsor"));
    get<Label>("lab_target").setText(targetName(data.defdata()));
    get<Label>("lab_point").setText(positionText(data.defdata().point()));
    showCountdown(get("panel_time"), war->timeInfo(), textOf("marching"));
    showRoom(get<ProgressBar>("bar_room"), war->curTroopCount, data.maxcapacity());
    get<Label>("lab_places").setText(std::to_string(data.armylist_size()) + " / " + std::to_string(data.maxarmycount()));
    showPlaces();
    showJoin();
}

void AllianceBattleInfoController::showPlaces()
{
    const auto* const war = warMgr().find(declareID_);
    const auto& data = *war->data;
    const bool leads = isOwn(data.atkdata().playerid());
    // With two armies, a maxarmycount of 3 and a rally that still waits, rows 1 and 2 show players
    // and row 3 is free. The leader also sees the places from 4 up to MaxHelpSlot, as locked,
    // while for others the list ends after 3. Once the rally is out, it ends after the two armies.
    std::vector<SupportArmyCell::Entry> places;
    for (int i = 0; i < WholeDefine::MaxHelpSlot; ++i) {
        SupportArmyCell::Entry place{.number = i + 1};
        if (i < data.armylist_size()) {
            const auto& army = data.armylist(i);
            place.player = army.playerid();
            place.leads = army.playerid() == data.atkdata().playerid();
            place.count = army.troopcount();
            place.way = war->wayOf(i);
        } else if (war->isOut() || (i >= data.maxarmycount() && !leads)) {
            break;
        } else if (i >= data.maxarmycount()) {
            // The price depends on how many places are open now, not on the number of this one, so
            // all locked rows ask the same.
            place.seals = WarMgr::GetOpenHelpSlotItemCount(data.maxarmycount());
        }
        places.push_back(std::move(place));
    }
    list->show<SupportArmyCell>(std::move(places));
}

void AllianceBattleInfoController::showJoin()
{
    const Joining joining = joiningOf(*warMgr().find(declareID_));
    get<Label>("lab_way").setText(joining.state);
    get<Button>("btn_join").setEnabled(joining.isOn);
}

void AllianceBattleInfoController::join()
{
    const auto* const war = warMgr().find(declareID_);
    if (!war)
        return;
    const auto& data = *war->data;
    // The first reason that holds is the one shown: a leader whose rally is out gets the first
    // tip, not the one about himself.
    const char* const refusal =
        war->isOut()                       ? "tip_alliance_help_tip"
        : isOwn(data.atkdata().playerid()) ? "tip_alliance_helpself_tip"
        : !mayLeaveHome()                  ? "tip_join_alliance_battle"
                                           : nullptr;
    if (refusal)
        return ErrHandle::PopupTip({.content = textOf(refusal)});
    // The army travels to the attacker's point and not to the target. moveTime is what is left on
    // the rally's timer: with 300 seconds left, MarchController refuses an army that needs 360.
    MarchController::March(
        {.mType = BattleQueue_Cate::BattleQueue_AllianceHelp,
         .point = data.atkdata().point(),
         .defblockCate = data.defdata().blockcate(),
         .moveTime = static_cast<double>(data.timeinfo().remaining()),
         .maxCount = roomIn(*war),
         .declareID = declareID_});
}
