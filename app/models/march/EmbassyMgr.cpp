/*
 * Holds the reinforcements that the server reports for a city, both those of friends and the own
 * ones sent elsewhere, and answers questions about them for the current city. A reply replaces the
 * rows of the city that it names, and only then are this module's listeners and those of the march
 * queue told. Own and foreign rows lie in one list and are told apart by the sender's playerID, so
 * the queries filter that list anew on each call.
 */
#include "app/models/march/EmbassyMgr.h"

#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/troop/BarracksMgr.h"

#include <algorithm>

namespace {

EmbassyMgr& embassies()
{
    return embassyMgr();
}

const StartRequest guests{StartStep::Embassy, [] { embassies().RequestEmbassyList(); }};
const BarracksMgr::Guests eaters{[] { return embassies().GetReinforceTroopUpKeep(); }};

bool isOwn(const EmbassyMgr::Reinforcement& row)
{
    return row.playerID == playerMgr().GetPlayerid();
}

}

EmbassyMgr::EmbassyMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({{CMD_CITY_MODULE, answerOf(CTS_REQUEST_EMBASSY_LIST), this, &EmbassyMgr::take}});
}

void EmbassyMgr::RequestEmbassyList()
{
    CmdPB::ask(CMD_CITY_MODULE, CTS_REQUEST_EMBASSY_LIST);
}

void EmbassyMgr::take(const tutorial::CityDataPB& reply)
{
    // On an error nothing is stored and no event goes out, so the rows from the last good reply
    // stay.
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(
            reply.err(), textOf(reply.err() == ErrDefine::Err_Building_Paralysis ? "tip_errdefine_3019" : "tip_embassy_capacity_not_enough"));
    const ObjectId city = toObjectId(reply.cityid());
    Reinforcements& rows = embassys_[city];
    // A reply is the whole list for its city, not a change to it. Without the clear, rows would
    // pile up with each request.
    rows.clear();
    for (const auto& detail : reply.embassydata().embassydetaillist()) {
        Reinforcement row{
            .playerID = detail.playerid(),
            .targetPlayerID = detail.targetplayerid(),
            .isArrived = detail.isarrived(),
            .troopDataList = {detail.troopdatalist().begin(), detail.troopdatalist().end()},
            .count = 0,
            .populCount = 0,
            .timeInfo = std::make_shared<TimeInfo>(detail.timeinfo())};
        // Soldiers and room are summed apart: 100 men who take 2 each and 50 who take 3 give count
        // 150 and populCount 350.
        for (const auto& troop : row.troopDataList) {
            row.count += troop.count();
            row.populCount += troop.count() * TroopLT::GetTroopPopul(troop.troopid(), troop.lv());
        }
        rows.push_back(std::move(row));
    }
    dispatchModuleEvent({OperateType::CHANGE, city});
    timeQueueMgr().dispatchQueueEvent(OperateType::CHANGE, QueueType::MarchQue);
}

const EmbassyMgr::Reinforcements& EmbassyMgr::current() const
{
    // The queries return or walk a reference, so a city without a reply needs an empty list that
    // outlives the call.
    static const Reinforcements none;
    const auto found = embassys_.find(cityMgr().id());
    return found == embassys_.end() ? none : found->second;
}

EmbassyMgr::Reinforcements EmbassyMgr::GetEmbassyData() const
{
    Reinforcements rows = current();
    std::erase_if(rows, isOwn);
    return rows;
}

EmbassyMgr::Reinforcements EmbassyMgr::GetHelpdefenseData() const
{
    Reinforcements rows = current();
    std::erase_if(rows, [](const Reinforcement& row) { return !isOwn(row) || !row.isArrived; });
    return rows;
}

const EmbassyMgr::Reinforcement* EmbassyMgr::GetSupportDatabyTarget(std::int64_t player) const
{
    // Own troops still on their way count here too, unlike in GetHelpdefenseData. The pointer
    // leads into embassys_, so don't keep it past the next reply or Refresh.
    const auto found = std::ranges::find_if(current(), [player](const Reinforcement& row) { return isOwn(row) && row.targetPlayerID == player; });
    return found == current().end() ? nullptr : &*found;
}

double EmbassyMgr::GetReinforceTroopUpKeep() const
{
    double food = 0;
    // Only guests who have arrived eat here; a kind without a known upkeep adds 0.
    for (const Reinforcement& row : current())
        if (!isOwn(row) && row.isArrived)
            for (const auto& troop : row.troopDataList)
                food += static_cast<double>(troop.count()) * TroopLT::GetUpKeep(troop.troopid(), troop.lv()).value_or(0);
    return food;
}

std::vector<QueueJob> EmbassyMgr::jobs() const
{
    std::vector<QueueJob> jobs;
    // The jobs share the rows' timeInfo, so it lives on even after a reply has replaced the rows.
    for (const Reinforcement& row : GetHelpdefenseData())
        jobs.push_back({.timeInfo = row.timeInfo, .targetPlayerID = row.targetPlayerID});
    return jobs;
}

EmbassyMgr& embassyMgr()
{
    return gModuleMgr.sharedMgr<EmbassyMgr>();
}
