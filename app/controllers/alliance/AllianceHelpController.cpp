/*
 * Shows members' requests for help and lets the player answer one or all of them. viewDidLoad()
 * asks for the list at once and again every twenty seconds, and each change in the model redraws
 * the rows. A row is filled in two steps: the request itself in setData(), and the friend's name,
 * picture and rank in showFriend(), which runs again when his data arrive. The menu entry counts
 * the same list.
 */
#include "app/controllers/alliance/AllianceHelpController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <chrono>

namespace {

const ListedScreens allianceHelp{[](ScreenList& list) { list.add<AllianceHelpController>("AllianceHelpController"); }};

const AllianceEntry helpEntry{
    {.place = 10,
     .name = "btn_help",
     .title = "alliance_alliance_help",
     .picture = "64014",
     .open = [] { functionCommon::openListed("AllianceHelpController"); },
     .count = [] { return static_cast<int>(allianceExtMgr().AllianceHelpList().size()); }}};

std::string_view pictureOf(int queue)
{
    // Any queue other than these two gets the hammer.
    return queue == QueueType::TechProQue ? "good_open_book" : queue == QueueType::CureProQue ? "icon_herb_bag" : "attack_hammer";
}

}

AllianceHelpController::AllianceHelpController()
{
    title = textOf("alliance_alliance_help");
    setHorizon("place_council");
    addChild(loadLayout("alliance_help"));
    bindNodes(*this, {{"list", list}, {"lab_none", lab_none}, {"btn_help_all", btn_help_all}});
    get<Button>("btn_more").onTap([] { openWindow<WindowWithALabel>(textOf("alliance_help_title"), textOf("alliance_help_desc")); });
    btn_help_all->onTap([] {
        // The page closes right after the request, without waiting for an answer.
        allianceExtMgr().AcceptAllAllianceHelp();
        gNavigationController->popViewControllerAnimated();
    });
}

void AllianceHelpController::viewDidLoad()
{
    keep(tellsOfAlliancesEnd());
    redrawOn(allianceExtMgr());
    allianceExtMgr().GetAllianceHelpList();
    keep(scheduler().every(std::chrono::seconds{20}, [] { allianceExtMgr().GetAllianceHelpList(); }));  // others help, too
    refreshViewdata();
}

void AllianceHelpController::refreshViewdata()
{
    // Both tests for emptiness have to come before the list is moved into the view, which leaves
    // its content unspecified.
    auto wishes = allianceExtMgr().AllianceHelpList();
    lab_none->setVisible(wishes.empty());
    btn_help_all->setEnabled(!wishes.empty());
    list->show<AllianceHelpCell>(std::move(wishes));
}

AllianceHelpCell::AllianceHelpCell() : Row("alliance_help_cell")
{
    bindNodes(*this, {{"icon", icon}});
    icon->closeTip();
    get<Button>("btn_help").onTap([this] {
        WaitingView::startWaiting(&get<Button>("btn_help"));
        allianceExtMgr().GetAllianceAcceptHelp(wish_.playerid(), wish_.timeid());
    });
    // The friend's data may come after the row is drawn. Events about other players are passed
    // over.
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
        if (event.PlayerID == wish_.playerid())
            showFriend();
    }));
}

void AllianceHelpCell::setData(const tutorial::AllianceHelpDataPB& wish)
{
    // Stored first, because showFriend() and the button's handler take the ids from wish_.
    wish_ = wish;
    get<Label>("lab_kind").setText(textOf("alliance_help_type_" + std::to_string(wish.type())));
    get<Image>("img_kind").setPicture(pictureOf(wish.type()));
    auto& bar = get<ProgressBar>("bar");
    // The divisor is at least 1, though the text shows maxtime as it came. Adding most - 1 rounds
    // up, so that the first help is visible: 1 of 3 gives (100 + 2) / 3 = 34, and 3 of 3 gives 302
    // / 3 = 100.
    const int most = std::max(1, wish.maxtime());
    bar.setPercent(static_cast<float>((wish.helptime() * 100 + most - 1) / most));
    bar.setText(std::to_string(wish.helptime()) + " / " + std::to_string(wish.maxtime()));
    showFriend();
}

void AllianceHelpCell::showFriend()
{
    // Until the friend is known his fields are left alone; the listener from the constructor calls
    // again.
    const auto known = otherMgr().GetPlayerData(wish_.playerid());
    if (!known.found)
        return;
    icon->setIconName(PlayerLT::GetIcon(known.player->icon()));
    get<Label>("lab_name").setText(known.player->playername());
    get<Image>("img_rank").setPicture(std::to_string(known.player->alliancepost()));
}
