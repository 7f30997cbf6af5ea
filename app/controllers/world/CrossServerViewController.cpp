/*
 * Two screens about other kingdoms: one shows a war and lets the attacker cross over, the other
 * moves the player for good, for gold. Both check troops and heroes first and explain a refusal by
 * the key of a text. The war is looked up again on each draw, while the target of a move arrives
 * as an event from the selection window. The requests themselves go through crossServerMgr.
 */
#include "app/controllers/world/CrossServerViewController.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/StateDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/CityPrices.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/login/SelectServerWindow.h"
#include "app/views/march/WarViews.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

// The name alone says nothing of a war, so the first one in the list of attacks is taken. An empty
// list gives the id 0, as front must not be called on it.
const ListedScreens crossServer{[](ScreenList& list) {
    list.add<CrossServerViewController>("CrossServerViewController", [] {
        const auto& wars = crossServerMgr().getCrossServerAttackList();
        return std::make_unique<CrossServerViewController>(wars.empty() ? 0 : wars.front()->svrid(), true);
    });
    list.add<MoverServerController>("MoverServerController");
}};

bool isAnybody(HeroState state)
{
    return !heroMgr().GetHeroListByState(state).empty();
}

}

// The id is that of the other kingdom on either side; isAttack says which list holds the war and
// who is named as the attacker.
CrossServerViewController::CrossServerViewController(int svrID, bool isAttack) : svrID_(svrID), isAttack_(isAttack)
{
    title = textOf("cross_server_title");
    setHorizon("horizon_camp");
    addChild(loadLayout("cross_server"));
    get<Button>("btn_enter").onTap([this] { enter(); });
}

void CrossServerViewController::viewDidLoad()
{
    redrawOn(crossServerMgr());
    refreshViewdata();
}

// Gives null when the list has no war with that kingdom, for example once it has been taken out.
// Callers must check for that.
CrossServerMgr::War CrossServerViewController::war() const
{
    const auto& kingdoms = crossServerMgr();
    const auto& wars = isAttack_ ? kingdoms.getCrossServerAttackList() : kingdoms.getCrossServerDefList();
    const auto found = std::ranges::find_if(wars, [this](const auto& each) { return each->svrid() == svrID_; });
    return found == wars.end() ? nullptr : *found;
}

void CrossServerViewController::refreshViewdata()
{
    const CrossServerMgr::War now = war();
    const int own = serverMgr().GetCurrentServerID();  // he may stand in the other one already
    const std::string us = textOf("cross_server_us", {{"name", serverMgr().nameOfKingdom(own)}});
    get<Label>("lab_attacker").setText(isAttack_ ? us : serverMgr().nameOfKingdom(svrID_));
    get<Label>("lab_defender").setText(isAttack_ ? serverMgr().nameOfKingdom(svrID_) : us);
    // Without a war this is false: the screen then speaks of a beginning, shows "-" for the time
    // and keeps the button off.
    const bool hasBegun = now && now->begin();
    get<Label>("lab_state").setText(textOf(hasBegun ? "cross_server_start_tip" : "cross_server_start_tip2"));
    get<Label>("lab_until").setText(textOf(hasBegun ? "activity_ending_time" : "activity_begin_time"));
    // The time is a part of the war, so its pointer shares ownership of the whole and keeps it
    // alive while the countdown runs.
    showCountdown(get("panel_time"), now ? TimeInfoPtr{now, now->mutable_timeinfo()} : nullptr, "-");
    get("btn_enter").setVisible(isAttack_);
    // Needs a war that has begun, and a player who isn't a guest in another kingdom already.
    get<Button>("btn_enter").setEnabled(hasBegun && !crossServerMgr().isGuest());
}

void CrossServerViewController::enter()
{
    // One reason is told at a time: troops that are out come before captured heroes.
    const char* const refusal =
        functionCommon::getTroopArmyMax().out > 0 ? "cross_server_start_tip3"
        : isAnybody(HeroState::BeCaptured)        ? "cross_server_enter_tip"
                                                  : nullptr;
    if (refusal)
        return ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf(refusal)});
    // The id is copied into the callback, which therefore doesn't need this screen when the answer
    // comes.
    ErrHandle::SureTip({.title = textOf("btn_tittle_notity"),
                        .content = textOf("cross_server_enter_tip2") + "\n" + textOf("cross_server_enter_tip3"),
                        .lBtnCallback = [server = svrID_] { crossServerMgr().RequestCrossServer(server); }});
}

MoverServerController::MoverServerController()
{
    title = textOf("move_sever_title");
    setHorizon("idle_places");
    addChild(loadLayout("move_server"));
    functionCommon::setPrice(get("btn_ok"), objectCateID::GOLD, CityPrices::otherKingdom, "lab_gold", functionCommon::Asks::Always);
    get<Button>("img_other_server").onTap([] { openWindow<SelectServerWindow>(SelectServerWindow::Purpose::Move); });
    // Uses the same refusal() as move, so the question about the price and the refusal follow one
    // set of rules.
    functionCommon::askOnlyIf(get("btn_ok"), [this] { return !refusal(); });
    get<Button>("btn_ok").onTap([this] { move(); });
}

void MoverServerController::viewDidLoad()
{
    // The window doesn't return the choice; it comes as an event, and only the kingdom's id is
    // kept.
    keep(gViewEvent.addEventListener<event_select_server>([this](const event_select_server& choice) {
        serverID_ = choice.server->ID;
        refreshViewdata();
    }));
    refreshViewdata();
}

void MoverServerController::refreshViewdata()
{
    get<Label>("lab_own_server").setText(serverMgr().nameOfKingdom(playerMgr().GetKingdom()));
    get<Label>("lab_other_server").setText(serverID_ == 0 ? textOf("tip_not_select_server") : serverMgr().nameOfKingdom(serverID_));
}

// The first reason that applies wins, so the order decides what the player reads: a guest with too
// little gold is told about being a guest. The missing choice of a kingdom comes last, after the
// obstacles that hold for any target.
const char* MoverServerController::refusal() const
{
    if (crossServerMgr().isGuest())
        return "move_sever_cross_limit";
    if (cityMgr().GetBuildCastleLv() < CastleLevel::mayMoveToKingdoms)
        return "move_sever_lv_limit";
    if (isAnybody(HeroState::BeCaptured))
        return "move_sever_hero_limit";
    if (functionCommon::getTroopArmyMax().out > 0)
        return "move_sever_army_limit";
    if (isAnybody(HeroState::Expore))
        return "move_sever_hero_explore";
    // Exactly the price is enough.
    if (playerMgr().GetGoodsCount(objectCateID::GOLD) < CityPrices::otherKingdom)
        return "hero_exercise_no_coin";
    return serverID_ == 0 ? "tip_not_select_server" : nullptr;
}

void MoverServerController::move()
{
    // Checked again at the tap, since troops, heroes or gold may have changed since the screen was
    // drawn.
    if (const char* const reason = refusal())
        return ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf(reason)});
    // The kingdom is fixed at the tap; a later choice doesn't change what a waiting confirmation
    // will send.
    const auto go = [server = serverID_] { crossServerMgr().reqMoveServer(server); };
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Prisoners in the city call for a confirmation, and the request is sent only from its button.
    // Without prisoners, or without a current city, it goes out at once.
    if (city && !city->GetPrisonData().prisondata().empty())
        return ErrHandle::SureTip({.title = textOf("btn_tittle_notity"), .content = textOf("move_sever_other_hero_limit"), .lBtnCallback = go});
    go();
}
