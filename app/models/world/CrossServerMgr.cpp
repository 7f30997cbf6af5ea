/*
 * Follows where the player's city stands among the kingdoms and which wars between them are on,
 * and sends his wishes to move. At the start the host is asked for the present kingdom, which
 * arrive() passes on, and for the list of wars. Each war gets a timer whose end asks for the list
 * again, so the lists renew themselves. The two kinds of move end differently: a switch is
 * finished by a notice from the host, a transfer by the reply to its request.
 */
#include "app/models/world/CrossServerMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/CrossServerCommands.h"
#include "app/constant/globalcmd.h"
#include "app/logic/world/Terrain.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/platform/sdkmodule.h"
#include "app/models/player/PlayerMgr.h"

#include <algorithm>

namespace {

const StartRequest warsOfKingdoms{StartStep::OtherServers, [] { crossServerMgr().RequestCrossServerList(); }};
const StartRequest whereAmI(StartStep::Always, [] {
    CmdPB::ask<tutorial::CrossServerInfoPB>(CMD_CROSS_SERVER_MODULE, CTS_REQUEST_THIS_SERVER_ID, [](const tutorial::CrossServerInfoPB& reply) {
        crossServerMgr().arrive(reply);
    });
});

}

CrossServerMgr::CrossServerMgr(Svrconn& svrconn)
{
    // The notice comes unasked, so its handler is registered here, before any switch can be
    // requested through this object.
    callbacks_ = svrconn.addcmdcbtable({{CMD_GAME_PLAYER_JOIN_SERVER, STS_ACTION_SERVER_SWITCH_STATE, this, &CrossServerMgr::SwitchStateNotify}});
}

void CrossServerMgr::Refresh()
{
    timers_.clear();
    crossServerTargetList_.clear();
    crossServerOtherList_.clear();
}

void CrossServerMgr::arrive(const tutorial::CrossServerInfoPB& kingdom)
{
    // A map number out of range is pulled to the nearest valid one: with 4 maps, 9 becomes 3.
    map_ = std::clamp(kingdom.map(), Terrain::firstMap, Terrain::maps - 1);
    playerMgr().SetKingdom(kingdom.svrid(), true);
}

bool CrossServerMgr::isGuest() const
{
    // The server he is connected to differs from his kingdom only while he is away from it.
    return serverMgr().GetCurrentServerID() != playerMgr().GetKingdom();
}

void CrossServerMgr::RequestCrossServerList()
{
    const auto take = [this](const std::shared_ptr<tutorial::CrossServerInfoListPB>& reply) {
        // Cleared once, before both lists are read, because taken() appends to the same timers_
        // for each. Clearing inside taken() would drop the first list's timers.
        timers_.clear();
        crossServerTargetList_ = taken(*reply->mutable_targetinfolist());
        crossServerOtherList_ = taken(*reply->mutable_otherinfolist());
        dispatchModuleEvent({});
    };
    CmdPB::ask<tutorial::CrossServerInfoListPB>(CMD_CROSS_SERVER_MODULE, CTS_REQUEST_CROSS_SERVER_LIST, take);
}

void CrossServerMgr::reqPlayerIsCross(std::int64_t player) const
{
    tutorial::CrossServerPlayerPB wish;
    wish.set_id(player);
    // The answer doesn't return to the caller but goes out as an event that carries the player's
    // number. He counts as crossed when the reply names the same id that was asked for.
    CmdPB::ask<tutorial::CrossServerPlayerPB>(
        CMD_CROSS_SERVER_MODULE, CTS_REQUEST_PLAYER_INFO_SERVER_ID, wish,
        [player](const tutorial::CrossServerPlayerPB& reply) { gViewEvent.dispatchEvent(event_is_cross_player{player, reply.id() == player}); });
}

std::vector<CrossServerMgr::War> CrossServerMgr::taken(google::protobuf::RepeatedPtrField<tutorial::CrossServerInfoPB>& list)
{
    std::vector<War> wars;
    for (auto& entry : list) {
        // The entry is moved out of the reply, so the reply's list is not to be read afterwards.
        // `war` refers into the vector and holds only until the next emplace_back, which is why
        // the timer gets a shared pointer.
        const War& war = wars.emplace_back(std::make_shared<tutorial::CrossServerInfoPB>(std::move(entry)));
        timers_.push_back(std::make_unique<TimerItem>());
        timers_.back()->addStopEventListener([this] { RequestCrossServerList(); });  // it begins, or it is over
        timers_.back()->start(TimeInfoPtr{war, war->mutable_timeinfo()});
    }
    return wars;
}

void CrossServerMgr::RequestCrossServer(int svrID)
{
    tutorial::CrossServerInfoPB request;
    request.set_svrid(svrID);
    screens().startWaiting();
    // No reply handler is given; what has to happen after a successful switch is done in
    // SwitchStateNotify.
    CmdPB::ask<tutorial::CrossServerInfoPB>(CMD_CROSS_SERVER_MODULE, CTS_CROSS_SERVER, request);
}

// The city stands in another kingdom now: the main screen loads everything anew.
void CrossServerMgr::SwitchStateNotify(CommandMessage& state)
{
    // Values are read one after another, so these two must be taken out before the result can be
    // reached.
    state.ReadUShort();  // the server
    state.ReadUShort();  // a step of the change that means nothing here
    // Any code but success is reported and ends here, leaving the chat lists as they are and the
    // event unsent.
    if (const int err = state.ReadUShort(); err != CrossServerErrDefine::ERROR_SWITCH_SRV_SUCC)
        return ErrHandle::Handle(err, "errcode=" + std::to_string(err));
    chatMgr().clearChatListFromUserDefault();  // they talk of other things there
    gViewEvent.dispatchEvent(event_cross_server_state_back{});
}

void CrossServerMgr::reqMoveServer(int svrID)
{
    tutorial::CrossServerInfoPB request;
    request.set_svrid(svrID);
    screens().startWaiting();
    CmdPB::ask<tutorial::CrossServerInfoPB>(CMD_CROSS_SERVER_MODULE, CTS_REQUEST_TRANSFERSERVER, request, [this] { movedServer(); });
}

// He keeps his number and is found among the roles of the new server.
void CrossServerMgr::movedServer() const
{
    ErrHandle::PopupTip({.title = textOf("tip_default_title"),
                         .content = textOf("move_sever_success", {{"name", playerMgr().GetPlayerid()}}),
                         .callback = sdkmodule::limitOpenidBtnCallback,
                         .needCloseCallback = true,
                         .hideCloseBtn = true});
}

CrossServerMgr& crossServerMgr()
{
    return gModuleMgr.sharedMgr<CrossServerMgr>();
}
