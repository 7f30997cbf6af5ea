/*
 * Runs the friends page, which has two halves: sharing an invitation with one's own code, and
 * entering a friend's code or fetching prizes. Tabs only switch which half is visible, while
 * refreshViewdata fills both from the shared manager. Typing in the code field updates just the
 * button beside it. Requests for rewards go to the manager, and its news redraws the page.
 */
#include "app/controllers/settings/FBSharedController.h"

#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/platform/platform.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/settings/SharedMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/EditBox.h"
#include "native/NativeLogin.h"

#include <algorithm>

namespace {

// A wish for the share rewards opens this page on its second tab.
const MakerOf<ShareRewardsWish, UIViewController> shareRewards{[](const ShareRewardsWish&) {
    return std::make_unique<FBSharedController>(Enum_Tab::REWARD);
}};
// Whoever comes must choose the same kingdom: cities of others are far, and moving is dear.
std::string invitation()
{
    // The server may be unknown. Then the kingdom is called by its number instead of its name.
    const ServerPtr server = serverMgr().GetServerInfoByID(playerMgr().GetKingdom());
    return textOf("facebook_shared_content",
                  {{"place", server ? ServerMgr::nameOf(*server) : textOf("map_kingdom", {{"K", playerMgr().GetKingdom()}})}});
}

const ListedScreens fbShared{[](ScreenList& list) { list.add<FBSharedController>("FBSharedController"); }};

}

// Any number other than REWARD becomes SHARED, so tab_ begins as one of the two pages.
FBSharedController::FBSharedController(int tab) : tab_(tab == Enum_Tab::REWARD ? Enum_Tab::REWARD : Enum_Tab::SHARED)
{
    title = textOf("send_to_friend");
    setHorizon("place_talk");
    addChild(loadLayout("friends"));
    tabs_ = &add<TabBarTwoBtnLayer>(tab_);
    tabs_->setTitle({textOf("share"), textOf("reward")});
    tabs_->setLeftBtnListener([this](int) { showTab(Enum_Tab::SHARED); });
    tabs_->setRightBtnListener([this](int) { showTab(Enum_Tab::REWARD); });
    get("btn_share").onTap([this] { share(); });
    get("btn_share").setVisible(!platform::getFbShareLink().empty());
    // Each change of the text decides anew whether the button is enabled.
    keep(get<EditBox>("field_code").changed().connect([this] { showCode(); }));
    // The return key taps the button instead of sending the code itself, so there is one way of
    // sending to keep right.
    keep(get<EditBox>("field_code").returned().connect([this] { get("btn_enter").tap(); }));
    get("btn_enter").onTap([this] {
        WaitingView::startWaiting(&get("btn_enter"));
        sharedMgr().sendCode(get<EditBox>("field_code").text());
    });
}

void FBSharedController::viewDidLoad()
{
    redrawOn(sharedMgr());
    sharedMgr().requestRewardList();
    // This draws the page too, since showTab ends with refreshViewdata.
    showTab(tab_);
}

void FBSharedController::showTab(int tab)
{
    tab_ = tab;
    get("page_share").setVisible(tab == Enum_Tab::SHARED);
    get("page_prizes").setVisible(tab == Enum_Tab::REWARD);
    refreshViewdata();
}

void FBSharedController::refreshViewdata()
{
    get<Label>("lab_content").setText(invitation());
    get<Label>("lab_code").setText(sharedMgr().getInviteCode());
    get<RewardLine>("code_goods").show(sharedMgr().getCodeRewardList());
    showCode();
    showPrizes();
}

// The code of the friend who has brought him: it is given once.
void FBSharedController::showCode()
{
    const bool isGiven = sharedMgr().isFillOutCode();
    get("field_code").setVisible(!isGiven);
    // Two conditions: no code given yet, and something typed. An empty field keeps the button off,
    // and the first letter turns it on.
    get<Button>("btn_enter").setEnabled(!isGiven && !get<EditBox>("field_code").text().empty());
    get<Button>("btn_enter").setTitle(textOf(isGiven ? "tip_repeat_get" : "get_reward"));
}

void FBSharedController::showPrizes()
{
    Node& rows = get("prizes");
    // The rows are made anew at each redraw. Without this they would pile up.
    rows.removeChildren();
    for (const SharedMgr::Tier& tier : sharedMgr().getInviteRewardList()) {
        Node& row = rows.addChild(loadLayout("friends_prize"));
        row.setName("prize_" + tier.name);
        // The count stops at what the tier asks for: with 7 friends a tier of 5 shows 5 of 5, and
        // with 3 friends it shows 3 of 5.
        row.get<Label>("lab_title")
            .setText(textOf("facebook_invite_reward_title", {{"cur_count", std::min(sharedMgr().getInviteCount(), tier.num)}, {"count", tier.num}}));
        row.get<RewardLine>("goods").show(tier.reward);
        auto& button = row.get<Button>("btn_fetch");
        button.setTitle(textOf(tier.status == 2 ? "tip_repeat_get" : "get_reward"));
        // Status 1 can be fetched. Status 2 is off and says tip_repeat_get, and any other status
        // is off but keeps the title get_reward.
        button.setEnabled(tier.status == 1);
        // The name is copied because the tier needn't outlive the loop. The button is held by
        // reference, as it is the one that is tapped.
        button.onTap([&button, name = tier.name] {
            WaitingView::startWaiting(&button);
            sharedMgr().getInviteReward(name);
        });
    }
}

void FBSharedController::share() const
{
    const std::string address = platform::getFbShareLink();
    // The address is passed by itself and again as the last line of the message, after the
    // invitation and the player's code.
    nativeLogin().SharedToFacebook(address, textOf("game_name"), textOf("facebook_shared_content_2"), global.fbSharePictureUrl,
                                   invitation() + "\n" + textOf("invite_code", {{"code", sharedMgr().getInviteCode()}}) + "\n" + address);
}
