#include "app/models/alliance/AllianceBaseMgr.h"

#include "app/component/Screens.h"
#include "app/config/TableRow.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Neighbours.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "proto/AllianceBasePB.pb.h"

#include <algorithm>
#include <map>

namespace {

std::int64_t ownAlliance()
{
    const PlayerRecordPtr own = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerDataEx(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    return own ? own->aid() : 0;
}

struct TellsNeighbours {
    TellsNeighbours()
    {
        neighbours.allianceID = ownAlliance;
        // Friends whom nobody plays don't lend a hand with buildings.
        neighbours.isHelpRequested = [](std::int64_t) { return ownAlliance() != 0; };
    }
} const tellsNeighbours;

}

AllianceBaseMgr::AllianceBaseMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_ALLIANCE, STC_ALLIANCE_APPLY_BACK, this, &AllianceBaseMgr::changed},
        {CMD_GAME_ALLIANCE, STC_ALLIANCE_QUIT_BACK, this, &AllianceBaseMgr::changed},
    });
}

std::int64_t AllianceBaseMgr::GetAllianceID() const
{
    return ownAlliance();
}

std::vector<AllianceBaseMgr::Alliance> AllianceBaseMgr::alliances() const
{
    const std::int64_t kingdom = gModuleMgr.sharedMgr<PlayerMgr>().GetKingdom() * people::playersOfServer;
    std::map<int, std::vector<std::pair<int, std::int64_t>>> members;  // by their posts, the highest first
    readTable("L_People", [&](const TableRow& row) {
        members[row.integer("Alliance")].push_back({-row.integer("Post"), kingdom + people::firstLord + row.integer("Index")});
    });
    std::vector<Alliance> all;
    readTable("L_PeopleAlliance", [&](const TableRow& row) {
        const int index = row.integer("Index");
        Alliance alliance{kingdom + people::firstAlliance + index, row.text("Name"), row.text("Sign"), row.integer("Introduction"), {}};
        std::ranges::sort(members[index]);
        for (const auto& [post, member] : members[index])
            alliance.members.push_back(member);
        all.push_back(std::move(alliance));
    });
    return all;
}

void AllianceBaseMgr::join(std::int64_t aid)
{
    tutorial::AllianceBasePB request;
    request.set_aid(aid);
    CmdPB::sendpbtable(CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPLY, request);
}

void AllianceBaseMgr::quit()
{
    CmdPB::sendpbtable(CMD_GAME_ALLIANCE, CTS_ALLIANCE_QUIT, tutorial::AllianceBasePB{});
}

void AllianceBaseMgr::changed(const tutorial::AllianceBasePB& reply)
{
    screens().stopWaiting();
    if (reply.result() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.result());
}
