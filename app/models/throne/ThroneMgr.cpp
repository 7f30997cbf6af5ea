/*
 * Sends the player's throne requests to the host and passes the answers on as view events or a
 * toast, keeping no throne data itself. Garrison answers come through the callback enrolled in the
 * constructor, whichever request led to them. Titles come in the replies to the list request and
 * to a conferral, both handled by tellTitles. Collecting taxes ends by asking for the title list
 * again.
 */
#include "app/models/throne/ThroneMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/ThroneEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "proto/AllianceThroneWarPB.pb.h"
#include "proto/WorldMapPB.pb.h"

#include <algorithm>

namespace {

void tellTitles(const tutorial::AllianceThroneWarPB& reply)
{
    event_throne_Title titles;
    for (const auto& title : reply.titledata().titlelist())
        titles.TitleList.emplace_back(title.key(), static_cast<int>(title.value()));
    titles.TaxCount = reply.taxcount();
    gViewEvent.dispatchEvent(titles);
}

}

ThroneMgr::ThroneMgr(Svrconn& svrconn)
{
    // It comes for a scout, too, who has no answer of his own.
    callbacks_ = svrconn.addcmdcbtable({{CMD_WORLD_MAP_MODULE, answerOf(CTS_GET_THRONE_ARMY_INFO), this, &ThroneMgr::tellGarrison}});
}

// Without the title buff the player has no title. Otherwise it is enough that one of the buff's
// properties has the value Kingdom.
bool ThroneMgr::checkThroneKingdom() const
{
    const Buff title = buffMgr().GetBuff(PropertyAdditionID::ThroneWarTitleBuff);
    return title && std::ranges::any_of(title->addproperty(), [](const auto& each) { return static_cast<int>(each.value()) == ThroneBuff::Kingdom; });
}

void ThroneMgr::ReqThroneArmyInfo(int throneID)
{
    tutorial::ThroneDataPB request;
    request.set_throneid(throneID);
    // No reply handler is given, because the answer reaches tellGarrison through the constructor's
    // callback table.
    CmdPB::ask(CMD_WORLD_MAP_MODULE, CTS_GET_THRONE_ARMY_INFO, request);
}

void ThroneMgr::reqThroneDetect(int throneId)
{
    tutorial::ThroneDataPB request;
    request.set_throneid(throneId);
    request.set_otherthroneid(throneId);
    setObjectId(request.mutable_cityid(), cityMgr().id());
    CmdPB::sendpbtable(CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_THRONE_ARMY_INFO, request);
}

// Differs from reqThroneDetect in leaving throneid unset, which reads as 0.
void ThroneMgr::reqGuardianDetect(int throneId)
{
    tutorial::ThroneDataPB request;
    request.set_otherthroneid(throneId);
    setObjectId(request.mutable_cityid(), cityMgr().id());
    CmdPB::sendpbtable(CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_THRONE_ARMY_INFO, request);
}

void ThroneMgr::tellGarrison(const tutorial::ThroneDataPB& reply)
{
    // Site 0 without an error means guardians, who have an event of their own. A failed reply may
    // carry site 0 as well, so the error is tested too and such a reply goes on to the handling
    // below.
    if (reply.throneid() == 0 && reply.err() == ErrDefine::Err_None)
        return gViewEvent.dispatchEvent(event_guardian_investigate{{reply.npctrooplsit().begin(), reply.npctrooplsit().end()}});
    event_throne_investigate garrison{.site = reply.throneid()};
    if (reply.err() != ErrDefine::Err_None) {
        // On an error the troop list stays empty and views are told to remove what they show for
        // this site.
        garrison.needRemove = true;
    } else if (!reply.npctrooplsit().empty()) {
        // Troops of the game itself form a single army under player id 0. They take precedence:
        // players' armies are read only if there are none.
        garrison.TroopListData.push_back({0, {reply.npctrooplsit().begin(), reply.npctrooplsit().end()}});
    } else {
        for (const auto& army : reply.thronearmydata())
            garrison.TroopListData.push_back({army.playerid(), {army.trooplist().begin(), army.trooplist().end()}});
    }
    gViewEvent.dispatchEvent(garrison);
    // Runs after the event and for each reply that gets here, also one with Err_None.
    ErrHandle::Handle(reply.err());
}

void ThroneMgr::reqMoveToOtherThrone(int throneId, std::int64_t armyId, int otherThroneId)
{
    tutorial::ThroneDataPB request;
    request.set_throneid(throneId);
    // The army is named by its id alone; the rest of the entry stays unset.
    request.add_thronearmydata()->set_armyid(armyId);
    request.set_otherthroneid(otherThroneId);
    CmdPB::ask<tutorial::ThroneDataPB>(CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE, request);
}

void ThroneMgr::ReqThroneWarTitleList()
{
    CmdPB::ask<tutorial::AllianceThroneWarPB>(CMD_WORLD_MAP_MODULE, CTS_REQUEST_THRONE_WAR_TITLE_LIST, tellTitles);
}

void ThroneMgr::ReqConferThroneWarTitle(std::int64_t playerId, int titleId)
{
    tutorial::AllianceThroneWarPB request;
    request.set_playerid(playerId);
    request.set_titleid(titleId);
    CmdPB::ask<tutorial::AllianceThroneWarPB>(CMD_THRONE_WAR_PLAYER_MODULE, CTS_CONFER_THRONE_WAR_TITLE, request, tellTitles);
}

void ThroneMgr::ReqThroneWarTax(std::int64_t playerId)
{
    tutorial::AllianceThroneWarPB request;
    request.set_playerid(playerId);
    // The handler keeps this, so the manager has to live until the reply comes.
    CmdPB::ask<tutorial::AllianceThroneWarPB>(
        CMD_THRONE_WAR_PLAYER_MODULE, CTS_THRONE_WAR_TAX, request, [this](const tutorial::AllianceThroneWarPB& reply) {
            Toast news{.type = InfoType::GetItem};
            for (const auto& part : reply.itemlist())
                news.gains.push_back({.objectid = int(part.key()), .count = part.value(), .liesInLetter = true});
            screens().showToast(news);
            // The tax reply isn't given to tellTitles, so the list is asked for again to bring the
            // views a current TaxCount.
            ReqThroneWarTitleList();
        });
}

ThroneMgr& throneMgr()
{
    return gModuleMgr.sharedMgr<ThroneMgr>();
}
