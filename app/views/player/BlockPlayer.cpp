/*
 * Offers to put another player on the blacklist. The act enrols itself with a state and a deed;
 * the deed opens a question, and the list is changed when that window calls back.
 */
#include "app/config/Text.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/player/PlayerActs.h"

namespace {

PlayerAct::State mayBlock(std::int64_t player)
{
    const bool isBlocked = gModuleMgr.sharedMgr<CommentMgr>().CheckInBlackList(player);
    // Somebody already on the list gets a disabled button. For oneself others() gives Hidden, and
    // that holds whatever the list says.
    return isBlocked && PlayerAct::others(player) == PlayerAct::State::On ? PlayerAct::State::Off : PlayerAct::others(player);
}

void block(std::int64_t player)
{
    const std::string name = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerData(player).player->playername();
    // The id is captured by value, as the callback runs after block() has returned.
    functionCommon::addWidgetToCurWindow(std::make_unique<SimpleWindow>(
        SimpleWindow::Param{.title = textOf("btn_tittle_notity"),
                            .content = textOf("notity_shield_palyer", {{"name", name}}),
                            .lBtnCallback = [player] { gModuleMgr.sharedMgr<CommentMgr>().AddBlackList(player); }}));
}

const PlayerAct act{PlayerActOrder::Block, {.name = "btn_shield", .title = "chat_info_shield", .state = mayBlock, .act = block, .onPage = false}};

}
