#include "app/models/trials/TrialsMgr.h"

#include "app/component/Screens.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/globalcmd.h"
#include "app/logic/trials/FightArmy.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <numeric>

namespace {

// The report of a fight that has been fought, kept until the host has answered: neither a cut line nor the end of the
// program may cost a victory.
std::string reportKey()
{
    return "TRIALS_PVE_REPORT_" + std::to_string(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
}

template <class Answer>
std::vector<ObjectId> idsOf(const Answer& list)
{
    std::vector<ObjectId> ids;
    for (const auto& id : list)
        ids.push_back(toObjectId(id));
    return ids;
}

tutorial::HeroFormationsPB formation(const std::vector<ObjectId>& heroes, int slot)
{
    tutorial::HeroFormationsPB formation;
    formation.set_index(slot);
    for (const ObjectId hero : heroes)
        setObjectId(formation.add_heroid(), hero);
    return formation;
}

}

void TrialsMgr::firstRequests()
{
    ReqPVEZoneData();
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_GET_HEROFORMATIONS);
    ReqGetPveVitalityData();
    report_ = engine::preferences().text(reportKey());
    if (!report_.empty())
        sendReport();
}

void TrialsMgr::ReqPVERandcode(int zone, const std::vector<ObjectId>& heroes, int slot)
{
    tutorial::RequestPVEBattlePB wish;
    wish.mutable_pvebattle()->set_zoneid(zone);
    if (const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone))
        wish.mutable_pvebattle()->set_chapterid(row->ChapterID);
    *wish.mutable_heroformations() = formation(heroes, slot);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_BATTLERANDCODE_USE_HEROFORMATIONS, wish);
}

void TrialsMgr::heroesRsp(const tutorial::HeroDetailListPB& reply)
{
    team_.assign(reply.herolist().begin(), reply.herolist().end());
}

void TrialsMgr::ReqPVERandcodeRsp(const tutorial::RequestPVEBattlePB& reply)
{
    if (reply.err() == ErrDefine::Err_None) {
        const auto& battle = reply.pvebattle();
        fight_ = {.zone = battle.zoneid(), .code = battle.verificationcode(), .heroes = team_};
        fight_.finds.assign(battle.rewardlist().begin(), battle.rewardlist().end());
        sortForStage(fight_.heroes);
        SaveOldZoneDataPVE();
    }
    dispatchModuleEvent({TrialsEvent::Begun, reply.err()});
}

void TrialsMgr::ReqPVEZoneBattleEnd(tutorial::PVEBattlePB report)
{
    if (fight_.code == 0)
        return;
    report.set_verificationcode(fight_.code);
    fight_.code = 0;
    keepReport(report.SerializeAsString());
    sendReport();
}

// An empty result is what tells the host of somebody who left.
void TrialsMgr::giveUp()
{
    tutorial::PVEBattlePB report;
    report.set_zoneid(fight_.zone);
    ReqPVEZoneBattleEnd(report);
}

// Without a login nobody would hear it; it then goes out with the first requests.
void TrialsMgr::sendReport() const
{
    if (gModuleMgr.getObject<GameTop>().getGameTopState() != "gaming")
        return;
    tutorial::PVEBattlePB report;
    report.ParseFromString(report_);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEZONE_BATTLE_END, report);
}

void TrialsMgr::keepReport(const std::string& report)
{
    report_ = report;
    if (report.empty())
        engine::preferences().remove(reportKey());
    else
        engine::preferences().set(reportKey(), report);
}

void TrialsMgr::ReqPVEZoneBattleEndRsp(const tutorial::PVEBattlePB& reply)
{
    if (report_.empty())
        return;  // answered already, and asked twice because of a cut line
    keepReport({});
    lastEnd_ = reply;
    if (reply.err() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.err());
    else if (!reply.iswin())
        lostWith_[reply.zoneid()] = strength();
    dispatchModuleEvent({TrialsEvent::Ended, reply.err()});
}

bool TrialsMgr::isTooHard(int zone) const
{
    const auto lost = lostWith_.find(zone);
    return lost != lostWith_.end() && strength() <= lost->second;
}

std::int64_t TrialsMgr::strength() const
{
    constexpr std::size_t team = 5;
    std::vector<std::int64_t> powers;
    for (const HeroItem* const hero : gModuleMgr.sharedMgr<HeroMgr>().GetSelfHeroItemListByType(HeroLine::Trials))
        powers.push_back(hero->power(HeroLine::Trials));
    std::ranges::sort(powers, std::greater{});
    powers.resize(std::min(powers.size(), team));
    return std::accumulate(powers.begin(), powers.end(), std::int64_t{});
}

void TrialsMgr::ReqClaimSweepReward(int zone, int times)
{
    SaveOldZoneDataPVE();
    tutorial::CalimRewardPB wish;
    wish.set_zoneid(zone);
    if (const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone))
        wish.set_chapterid(row->ChapterID);
    wish.set_sweepnum(times);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_CLAIM_SWEEPREWARD, wish);
}

void TrialsMgr::ReqClaimSweepRewardRsp(const tutorial::CalimRewardPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    lastSweep_ = reply;
    dispatchModuleEvent({TrialsEvent::Swept});
}

void TrialsMgr::ReqSaveHeroFormations(const std::vector<ObjectId>& heroes, int slot) const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_SAVE_HEROFORMATIONS, formation(heroes, slot));
}

void TrialsMgr::formationsRsp(const tutorial::HeroFormationsSaveConfigPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    formations_ = reply;
    dispatchModuleEvent({TrialsEvent::Formations});
}

std::vector<ObjectId> TrialsMgr::GetFormationsByIndex(int slot) const
{
    const auto& all = formations_.formationsdata();
    const auto found = std::ranges::find(all, slot, &tutorial::HeroFormationsPB::index);
    return found == all.end() ? std::vector<ObjectId>{} : idsOf(found->heroid());
}

int TrialsMgr::GetPVEChapterSelectShowHeroID() const
{
    constexpr int somebody = 10000;
    int strongest = somebody;
    std::int64_t most = 0;
    for (const ObjectId id : GetFormationsByIndex()) {
        const HeroItem* const hero = gModuleMgr.sharedMgr<HeroMgr>().GetHeroItemByID(id);
        const std::int64_t power = hero ? hero->power(HeroLine::Trials) : 0;
        if (power > most) {
            most = power;
            strongest = id.ObjectID;
        }
    }
    return strongest;
}
