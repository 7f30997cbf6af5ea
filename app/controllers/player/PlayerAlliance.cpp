/*
 * Adds two entries to the acts that can be done with a player: a look at his alliance, and an
 * invitation to the player's own. Each entry brings a state function, which decides whether it is
 * shown, dimmed or usable, and an act to run.
 */
#include "app/controllers/alliance/AllianceInfoController.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/player/PlayerActs.h"

#include <algorithm>

namespace {

std::int64_t allianceOf(std::int64_t player)
{
    // The aid counts only while inalliance() holds; 0 stands for no alliance in the checks below.
    const PlayerRecordPtr record = otherMgr().GetPlayerData(player).player;
    return record->inalliance() ? record->aid() : 0;
}

PlayerAct::State ofMember(std::int64_t player)
{
    return allianceOf(player) != 0 ? PlayerAct::State::On : PlayerAct::State::Hidden;
}

// Only those who may invite see it, and nobody is asked twice.
PlayerAct::State mayInvite(std::int64_t player)
{
    if (allianceBaseMgr().GetAllianceID() == 0 || !allianceBaseMgr().CheckPositionAuthority(AllianceBaseMgr::Operation::Invite))
        return PlayerAct::State::Hidden;
    const AllianceBaseMgr::Alliance* const own = allianceBaseMgr().GetAllianceInfo();
    const bool isInvited = own && own->invitelist && std::ranges::find(*own->invitelist, player) != own->invitelist->end();
    const PlayerAct::State state = PlayerAct::others(player);
    // Only On is ever lowered to Off; Hidden stays Hidden. The act is dimmed while the own
    // alliance's data isn't there, when the player is on its invite list, or when he already
    // belongs to an alliance.
    return state == PlayerAct::State::On && (!own || isInvited || allianceOf(player) != 0) ? PlayerAct::State::Off : state;
}

const PlayerAct home{
    PlayerActOrder::Alliance,
    {.name = "btn_alliance",
     .title = "player_info_btn_alliance",
     .picture = "icon_shield_steel",
     .state = ofMember,
     .act = [](std::int64_t player) { gNavigationController->pushNew<AllianceInfoController>(AllianceInfoWish{.aid = allianceOf(player)}); },
     .inWindow = false}};
const PlayerAct invite{
    PlayerActOrder::Invite,
    {.name = "btn_invite",
     .title = "chat_info_invite",
     .state = mayInvite,
     .act = [](std::int64_t player) { allianceBaseMgr().InviteSomeOne(player); },
     .onPage = false}};

}
