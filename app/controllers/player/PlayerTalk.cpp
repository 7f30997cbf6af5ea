/*
 * Offers three things to do with a player: chatting, writing in his guest book, and blocking him.
 * Each is a constant made of texts and callbacks, and the callbacks get the player's number when
 * called, so nothing here is tied to one player.
 */
#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/chat/ChatController.h"
#include "app/controllers/chat/PlayerReviewController.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/player/PlayerActs.h"

namespace {

CommentMgr& comments()
{
    return commentMgr();
}

// The blacklist turns On into Off and nothing else: any other state is returned as it is, without
// asking the list.
PlayerAct::State mayBlock(std::int64_t player)
{
    const PlayerAct::State state = PlayerAct::others(player);
    return state == PlayerAct::State::On && comments().CheckInBlackList(player) ? PlayerAct::State::Off : state;
}

void block(std::int64_t player)
{
    const std::string name = otherMgr().GetPlayerData(player).player->playername();
    // The callback runs after this function has returned, so it holds the number by value. Until
    // then the blacklist stays unchanged.
    openWindow<SimpleWindow>(
        {.title = textOf("btn_tittle_notity"), .content = textOf("notity_shield_palyer", {{"name", name}}), .lBtnCallback = [player] {
             comments().AddBlackList(player);
         }});
}

const PlayerAct talk{
    PlayerActOrder::Chat,
    {.name = "btn_chat", .title = "chat_info_chat", .picture = "icon_feather", .state = PlayerAct::others, .act = [](std::int64_t player) {
         ChatController::showView(player);
     }}};
// The state ignores the player, so the guest book is On even where PlayerAct::others would say
// otherwise.
const PlayerAct guestBook{
    PlayerActOrder::GuestBook,
    {.name = "btn_review",
     .title = "player_info_btn_review",
     .picture = "icon_book",
     .state = [](std::int64_t) { return PlayerAct::State::On; },
     .act = [](std::int64_t player) { gNavigationController->pushNew<PlayerReviewController>(player); },
     .inWindow = false,
     .count = [] { return comments().getNewComment(); }}};
const PlayerAct shield{PlayerActOrder::Block, {.name = "btn_shield", .title = "chat_info_shield", .state = mayBlock, .act = block, .onPage = false}};

}
