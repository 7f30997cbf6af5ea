/*
 * Shows the list of talks and a field in which a player can be looked up by number. The button and
 * the return key both lead to search(), which refuses unusable input on the spot or stores the
 * number in searched_ and sends a request. The answer comes later as an event, and a conversation
 * opens if it matches searched_. refreshViewdata() fills the list anew from chatMgr().
 */
#include "app/controllers/chat/MainChatController.h"

#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/chat/ChatController.h"
#include "app/controllers/chat/ChatManageLayer.h"
#include "app/logic/chat/ChatRules.h"
#include "app/logic/player/People.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/WrittenTexts.h"
#include "app/views/chat/ChatControlCell.h"
#include "app/views/player/ChangeNameWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <charconv>

namespace {

const ListedScreens mainChat{[](ScreenList& list) { list.add<MainChatController>("MainChatController"); }};

}

MainChatController::MainChatController()
{
    title = textOf("chat_title");
    setHorizon("place_talk");
    addChild(loadLayout("talks"));
    bindNodes(*this, {{"list", list}, {"edit", edit}, {"lab_no_player", lab_no_player}});
    edit->setFilter(functionCommon::KillSign);
}

void MainChatController::viewDidLoad()
{
    redrawOn(chatMgr());
    redrawOn(otherMgr());
    gNavigationController->addButton("sign_format_list_bulleted", [] { gNavigationController->pushNew<ChatManageLayer>(); });
    keep(edit->changed().connect([this] { showHint("chat_search_hint", false); }));
    get<Button>("btn_certain").onTap([this] { search(); });
    keep(edit->returned().connect([this] { search(); }));
    // The event may tell of a player who wasn't searched for here, so its ID must match searched_.
    // Clearing searched_ before the result is handled keeps a second answer to the same search
    // from opening the conversation again.
    keep(gViewEvent.addEventListener<event_search_playerinfo_success>([this](const event_search_playerinfo_success& event) {
        if (event.playerID != searched_)
            return;
        searched_ = 0;
        if (event.err == ErrDefine::Err_Not_Found_Player)
            return showHint("search_no_playher", true);
        if (event.err != ErrDefine::Err_None)
            return ErrHandle::Handle(event.err);
        edit->setText("");
        ChatController::showView(event.playerID, otherMgr().GetPlayerData(event.playerID).player->playername());
    }));
    refreshViewdata();
    if (cityMgr().GetBuildCastleLv() >= ChatRules::speakingCastle)  // nobody needs a name to listen
        ForciblyChangeNameWindow::askNewcomer();
}

void MainChatController::refreshViewdata()
{
    list->show<ChatControlCell>(chatMgr().getCreatChatCellList());
}

void MainChatController::showHint(std::string_view key, bool isWrong)
{
    lab_no_player->setText(textOf(key));
    applyStyle(*lab_no_player, isWrong ? "label.missing" : "label.small");
    lab_no_player->setFontSize(18);
}

void MainChatController::search()
{
    const functionCommon::Trimmed number = functionCommon::trimStr(edit->text());
    const auto refuse = [](std::string_view why) { ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf(why)}); };
    std::int64_t player = 0;
    const char* const end = number.text.data() + number.text.size();
    // The read stops at the first character that isn't a digit: for "12a" player becomes 12, but
    // read.ptr stands on the a instead of end, and the input is refused below. A number too large
    // for 64 bits sets read.ec.
    const auto read = std::from_chars(number.text.data(), end, player);
    // Empty or blank input would fail the read as well; it is caught first to get its own message.
    if (number.text.find_first_not_of(' ') == std::string::npos)
        return refuse("content_nil");
    if (!number.acceptable || read.ec != std::errc{} || read.ptr != end) {
        showHint("chat_search_talk", true);  // who wants to say something finds where
        return refuse("content_wrong_style");
    }
    if (player == playerMgr().GetPlayerid())
        return showHint("search_chat_self", true);
    if (!people::isLord(player))
        return showHint("search_no_playher", true);
    // Set before the request, so the answer can be matched however soon it comes. A new search
    // overwrites the old number, and a late answer to the earlier one is then ignored.
    searched_ = player;
    otherMgr().reqPlayerByID(player);
}
