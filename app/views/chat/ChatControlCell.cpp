/*
 * Shows one talk in the list of chats and lets the player draw the row aside to reach its buttons.
 * setData() fills the row, partly through showTalk(), which serves other rows with the same nodes
 * too. A touch on the `slide` panel ends in open() or slide(); slide() animates, and setSlide()
 * moves the panel and remembers how far it stands aside.
 */
#include "app/views/chat/ChatControlCell.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/chat/ChatTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Input.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

// How far the panel moves aside, and below it the draw that must be exceeded to open it.
constexpr float actionsWidth = 200;
constexpr float swipe = 50;

}

void showTalk(Node& row, const ChatRow& talk)
{
    row.get<Label>("lab_tittle").setText(talk.chatTitle);
    const std::string whose = talk.chatType == ChatType::UNION_CHAT ? AllianceLogic::badgePicture(talk.icon) : PlayerLT::GetIcon(talk.icon);
    row.get<ItemIcon>("icon").setIconName(talk.chatType == ChatType::COUNTRY_CHAT ? "icon_crown" : whose);
    // A talk without messages has no newest one; an empty line stands in, so that faceOf() has
    // something to read.
    const tutorial::ChatDataPB line = talk.newest ? talk.newest->line : tutorial::ChatDataPB{};
    const int face = ChatTexts::faceOf(line);
    row.get<Label>("lab_content").setText(talk.newest && !face ? ChatTexts::previewOf(line) : "");
    row.get("lab_content").setVisible(face == 0);
    row.get("img_face").setVisible(face > 0);
    if (face)
        row.get<Image>("img_face").setPicture("icon_gif" + std::to_string(face));
}

ChatControlCell::ChatControlCell() : Row("talks_row")
{
    get<ItemIcon>("icon").closeTip();
    Node& panel = get("slide");
    panel.onTouch({.began = [](const engine::Touch&) { return true; },
                   .ended =
                       [this](const engine::Touch& touch) {
                           const Vec2 way = touch.point - touch.start;
                           // Made positive for a draw towards the opening side: from x 300 to 230
                           // gives 70 when read left to right, which is more than the 50 asked
                           // for.
                           const float aside = engine::isRightToLeft() ? way.x : -way.x;
                           // The order matters: a row that stands open closes on any touch, a
                           // mostly vertical draw doesn't open it, and a finger that wandered
                           // doesn't enter the talk.
                           if (isSlidOpen_)
                               slide(false);
                           else if (aside > swipe && std::abs(way.y) < std::abs(way.x))
                               slide(true);
                           else if (!touch.wandered())
                               open();
                       }});
    get<Button>("btn_hasRead").onTap([this] {
        chatMgr().clearUnReadCount(talk_.key);
        slide(false);
    });
    get<Button>("btn_delete").onTap([this] { chatMgr().deleteChatListFromUserDefault(talk_.key); });
}

void ChatControlCell::setData(const ChatRow& talk)
{
    // Compared before talk_ is replaced. A row that gets another talk jumps shut without
    // animation, while news in the same talk leaves it open.
    if (talk.key != talk_.key) {
        isSlidOpen_ = false;
        setSlide(0);
    }
    talk_ = talk;
    showTalk(*this, talk);
    const bool isPrivate = talk.chatType == ChatType::PERSONAL_CHAT;
    auto& lab_name = get<Label>("lab_name");
    lab_name.setVisible(!isPrivate && talk.newest);
    if (talk.newest)
        lab_name.setText(ChatTexts::leadOf(talk.newest->line));
    get<Label>("lab_time").setText(talk.newest ? functionCommon::momentText(talk.newest->line.sendtime()) : "");
    get("img_pin").setVisible(talk.isTop);
    get<Button>("btn_delete").setEnabled(isPrivate);
    BadgeLayer::show(get("badge_place"), chatMgr().getChatUnreadCountByPlayerID(talk.key), {.right = 0, .bottom = 0});
}

void ChatControlCell::open()
{
    functionCommon::openFor(TalkWish{talk_.chatType, talk_.key, talk_.chatTitle});
}

void ChatControlCell::slide(bool isOpen)
{
    isSlidOpen_ = isOpen;
    // Starts from where the panel is now, so turning back halfway makes no jump: from 120 to 0, a
    // part of 0.5 gives 60.
    const float from = aside_, to = isOpen ? actionsWidth : 0;
    animate(250ms, [this, from, to](float part) { setSlide(from + (to - from) * part); });
}

void ChatControlCell::setSlide(float aside)
{
    // Remembered as the start for the next slide(). Both edges shift by the same amount, so the
    // panel keeps its width.
    aside_ = aside;
    get("slide").setPlacement({.left = -aside, .right = aside, .top = 0, .bottom = 0});
}
