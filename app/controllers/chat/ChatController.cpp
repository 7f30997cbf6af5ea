/*
 * Runs one talk, from the stored lines to the field where the player writes. The channel and the
 * partner give key_, under which ChatMgr finds the lines that refreshViewdata() shows. Notices of
 * four managers lead to that redraw. Text and faces both leave through say(), which doesn't touch
 * the list itself. isAtNewest_ remembers whether the foot was in sight, so that a change of height
 * can bring it back without disturbing a player who reads older lines.
 */
#include "app/controllers/chat/ChatController.h"

#include "app/component/DeviceTime.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/battle/HeroReplayLayer.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/chat/ChatExpressionView.h"
#include "app/views/chat/DialogCell.h"
#include "app/views/chat/InputFieldLayer.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"

namespace {

constexpr int restOfFaces = 5;

const ListedScreens chatScreen{[](ScreenList& list) {
    list.add<ChatController>("ChatController");
    list.add<ChatController>("ChatController_alliance", [] {
        return std::make_unique<ChatController>(ChatType::UNION_CHAT, functionCommon::KillSign(otherMgr().GetAllianceNameWithSign()));
    });
}};

std::string nameOf(std::int64_t player)
{
    return functionCommon::KillSign(otherMgr().GetPlayerData(player).player->playername());
}

// A private talk without a title takes the partner's name. Other talks may stay untitled, and the
// constructor then puts the general title.
const MakerOf<TalkWish, UIViewController> talks{[](const TalkWish& wish) {
    const bool isNameless = wish.chatType == ChatType::PERSONAL_CHAT && wish.title.empty();
    return std::make_unique<ChatController>(wish.chatType, isNameless ? nameOf(wish.partner) : wish.title, wish.partner);
}};

// Unknown types fall back to the kingdom's talk, so chatChannel_ is always one of three values.
int channelOf(int chatType)
{
    return chatType == ChatType::UNION_CHAT || chatType == ChatType::PERSONAL_CHAT ? chatType : int{ChatType::COUNTRY_CHAT};
}

// A private talk is kept under the partner's own id, the two shared ones under fixed keys.
std::int64_t keyOf(int channel, std::int64_t partner)
{
    if (channel == ChatType::PERSONAL_CHAT)
        return partner;
    return channel == ChatType::UNION_CHAT ? ConversationKey::Talk_Alliance : ConversationKey::Talk_Kingdom;
}

}

// key_ is computed from chatChannel_, which therefore has to stay declared before it in the class.
ChatController::ChatController(int chatType, const std::string& titleText, std::int64_t partner)
    : chatChannel_(channelOf(chatType)), partner_(partner), key_(keyOf(chatChannel_, partner))
{
    title = titleText.empty() ? textOf("chat_title") : titleText;
    addChild(loadLayout("talk"));
    bindNodes(*this, {{"list", list}});
    Node& column = get("column");
    InputFieldLayer::Param writing{
        .send = [this](const std::string& text) { say(text); },
        .about = "talk " + std::to_string(key_),
        .openFaces = [this] { openFaces(!faces->isVisible()); },
        .hasHorn = chatChannel_ == ChatType::COUNTRY_CHAT};
    input = &column.addChild(std::make_unique<InputFieldLayer>(std::move(writing)), 1);
    faces = &column.addChild(std::make_unique<ChatExpressionView>([this](int face) { showFace(face); }), 2);
    faces->setVisible(false);
    get("panel_outside").onTap([this] { restFaces(); });
}

void ChatController::showView(std::int64_t playerID, const std::string& title)
{
    functionCommon::openFor(TalkWish{ChatType::PERSONAL_CHAT, playerID, title});
}

void ChatController::viewDidLoad()
{
    redrawOn(chatMgr());
    redrawOn(otherMgr());
    redrawOn(commentMgr());
    redrawOn(allianceBaseMgr());
    // The screen must be running, or a chat that merely still exists would start the replay.
    keep(arenaMgr().addModuleEventListener([this](const ArenaEvent& event) {
        if (event.kind == ArenaEvent::Record && isRunning())
            enterHeroReplay();
    }));
    if (chatChannel_ == ChatType::PERSONAL_CHAT)
        keep(gViewEvent.addEventListener<event_change_pesonal_channel>([this](const event_change_pesonal_channel& event) {
            // Both change together: key_ chooses the lines that are shown, partner_ the one who
            // gets the answer. The other talk's newest line has another id, which makes the redraw
            // scroll to its foot.
            partner_ = key_ = event.playerID;
            refreshViewdata();
        }));
    if (chatChannel_ == ChatType::UNION_CHAT) {
        keep(tellsOfAlliancesEnd([] {
            functionCommon::popToMain();
            functionCommon::openListed("AllianceCreateController");
        }));
    }
    get("btn_redbag").setVisible(chatChannel_ != ChatType::PERSONAL_CHAT && serverMgr().GetCurrentServerID() == playerMgr().GetKingdom());
    if (get("btn_redbag").isVisible())
        list->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 66});  // no line stands behind it
    get<Button>("btn_redbag").onTap([] { functionCommon::openListed("RedbagControllers"); });
    // The list has no row object for a line that is out of sight, so null for the last one means
    // that the player has scrolled up.
    keep(list->movementEnded().connect([this] { isAtNewest_ = list->row(list->count() - 1) != nullptr; }));
    keep(engine::screen().resized().connect([this] {
        if (isAtNewest_)  // it stays in sight, as soon as the list has its new height
            resizing_ = engine::scheduler().after(std::chrono::milliseconds{100}, [this] { scrollToNewest(); });
    }));
    refreshViewdata();
    // The redraw clears the count only while the screen runs; opening the talk clears it in any
    // case.
    chatMgr().clearUnReadCount(key_);
}

void ChatController::refreshViewdata()
{
    // Only the topmost screen may write the title, or a covered chat would rename the one above
    // it.
    if (chatChannel_ == ChatType::PERSONAL_CHAT && gNavigationController->topViewController() == this && nameOf(partner_) != title)
        gNavigationController->SetTopTitle(nameOf(partner_));  // it has come, or is a new one
    ChatMgr::Talk talk = chatMgr().GetChat(key_);
    // Read before the talk is moved into the list.
    const std::int64_t newest = talk.empty() ? 0 : talk.back()->realid;
    get("lab_none").setVisible(talk.empty());
    get("lab_blocked").setVisible(chatChannel_ == ChatType::PERSONAL_CHAT && commentMgr().CheckInBlackList(partner_));
    // Asked before show() gives the list its new lines, as it is the old position that counts.
    const bool showsNewest = list->row(list->count() - 1) != nullptr;
    list->show<DialogCell>(std::move(talk));
    // std::exchange stores the new id and returns the old one: 41 against 42 scrolls. It has to
    // stand left of the "or", otherwise newest_ would miss updates while the foot is in sight. The
    // start value -1 differs from the 0 of an empty talk, so the first fill scrolls too.
    if (std::exchange(newest_, newest) != newest || showsNewest)  // lines grow when their names come
        scrollToNewest();
    if (isRunning())
        chatMgr().clearUnReadCount(key_);
}

// Once more when the list has its new height.
void ChatController::scrollToNewest()
{
    isAtNewest_ = true;
    const auto scroll = [this] {
        // Asked at each run, since the list may have been emptied before the delayed one.
        if (list->count() > 0)
            list->scrollToRow(list->count() - 1);
    };
    scroll();
    scrolling_ = engine::scheduler().after({}, scroll);
}

void ChatController::say(const std::string& text)
{
    chatMgr().SendChatMsg(chatChannel_, text, partner_);
}

void ChatController::showFace(int face)
{
    // A face sent at second 100 sets nextFace_ to 105: a second one at 104 gets the notice, at 105
    // it goes out.
    if (waitingTime() < nextFace_)
        return ErrHandle::PopupTip({.title = textOf("chat_cooling_title"), .content = textOf("chat_cooling_content")});
    // Faces travel as plain text, number 7 as "#7".
    say("#" + std::to_string(face));
    restFaces();
}

// After one was shown, and after a tap beside them. Their own button only folds them up.
void ChatController::restFaces()
{
    nextFace_ = waitingTime() + restOfFaces;
    openFaces(false);
}

// Keeps the faces, the panel that catches taps beside them, the input's button and the back key in
// step, so visibility shouldn't be changed elsewhere once the screen is built.
void ChatController::openFaces(bool isOpen)
{
    faces->setVisible(isOpen);
    get("panel_outside").setVisible(isOpen);
    input->setFacesOpen(isOpen);
    // The back key folds the faces up without starting the pause. Once they are closed, an empty
    // listener takes its place.
    backKey_ = isOpen ? gViewEvent.addBackSecondEventView([this] { openFaces(false); }) : engine::Listener{};
    // The faces change the room that the list has, which could push the newest line out of sight.
    if (isAtNewest_)
        scrollToNewest();
}
