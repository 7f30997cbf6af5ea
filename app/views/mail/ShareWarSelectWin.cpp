/*
 * Lets the player pick one of two channels and sends a battle's mail id there. A tap on a panel
 * calls choose(), which stores the channel and moves the tick; the share button reads that channel
 * when it is tapped, sends and closes the window. shareBattle() also works without the window.
 */
#include "app/views/mail/ShareWarSelectWin.h"

#include "app/component/DeviceTime.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/alliance/AllianceTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

const ListedScreens shareWarSelect{[](ScreenList& list) {
    list.add<ShareWarSelectWin>("ShareWarSelectWin", [] { return std::make_unique<ShareWarSelectWin>(0); });
}};

}

void shareBattle(std::int64_t mailID, int channel)
{
    // The pace is kept in the chat manager, so all callers of this function wait for the same
    // turn; without a turn nothing is sent and only a tip appears.
    auto& chat = chatMgr();
    if (!chat.pace.takeTurn(waitingTime()))
        return ErrHandle::PopupTip({.content = textOf("share_cooling_content")});
    chat.SendChatMsg(channel, std::to_string(mailID), 0, ChatCate::Chat_SharePVPBattleRecord);
    ErrHandle::PopupTip({.content = textOf("tip_share_success"), .closesItself = true});
}

ShareWarSelectWin::ShareWarSelectWin(std::int64_t mailID) : WindowBase(textOf("share_war_title"), "Medium")
{
    setSpeaker(WhoSpeaks::officer);
    Node& layout = addToWindow(loadLayout("share_war_select"));
    get("Panel_king").onTap([this] { choose(ChatType::COUNTRY_CHAT); });
    get("Panel_alliance").onTap([this] { choose(ChatType::UNION_CHAT); });
    auto& players = otherMgr();
    get("Panel_alliance").setVisible(players.GetPlayerData().player->aid() > 0);
    get<Image>("img_alliance").setPicture(AllianceLogic::badgePicture(players.GetPlayerData().player->allheraldrytop()));
    get<Label>("lab_alliance").setText(players.GetAllianceNameWithSign());
    get<Button>("btn_share").onTap([this, mailID] {
        shareBattle(mailID, chatChannel_);
        closeWindow();
    });
    // chatChannel_ has no initial value in the class; this call gives it one and sets the ticks
    // before the button can be tapped.
    choose(ChatType::COUNTRY_CHAT);
    settle();
    fitTo(layout.height() + 8);
}

void ShareWarSelectWin::choose(int channel)
{
    chatChannel_ = channel;
    get("img_yes1").setVisible(channel == ChatType::COUNTRY_CHAT);
    get("img_yes2").setVisible(channel == ChatType::UNION_CHAT);
}
