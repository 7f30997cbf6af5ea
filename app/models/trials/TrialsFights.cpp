#include "app/models/trials/TrialsMgr.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/globalcmd.h"
#include "app/logic/trials/FightArmy.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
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
    return "TRIALS_PVE_REPORT_" + playerMgr().keptAs();
}

// How strong the heroes were who lost there: otherwise each day would begin with yesterday's lost fight.
std::string lossKey(int zone)
{
    return "TRIALS_PVE_LOST_" + std::to_string(zone) + "_" + playerMgr().keptAs();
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

// How far newcomers get in their first fights can be read in the log.
static void markFirstFights(int zone, std::string_view step)
{
    if (constexpr int first = 340000, marked = 3; zone >= first && zone < first + marked)
        dataAnalysisMgr().FinishPVETrial(std::to_string(zone) + std::string{step});
}

void TrialsMgr::firstRequests()
{
    ReqPVEZoneData();
    CmdPB::ask(CMD_GAME_ZONEBATTLE, CTS_GET_HEROFORMATIONS);
    ReqGetPveVitalityData();
    if (fight_.code == 0)
        report_ = engine::preferences().text(reportKey());
    sendReport();
}

void TrialsMgr::ReqPVERandcode(int zone, const std::vector<ObjectId>& heroes, int slot)
{
    sendReport();  // the last one, if the host couldn't take it: the next fight ends it
    tutorial::RequestPVEBattlePB wish;
    wish.mutable_pvebattle()->set_zoneid(zone);
    if (const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone))
        wish.mutable_pvebattle()->set_chapterid(row->ChapterID);
    *wish.mutable_heroformations() = formation(heroes, slot);
    const auto begin = [this](const tutorial::RequestPVEBattlePB& reply) {
        const auto& battle = reply.pvebattle();
        markFirstFights(battle.zoneid(), "_PVEZONE_RANDCODE_BACK");
        fight_ = {.zone = battle.zoneid(), .code = battle.verificationcode(), .heroes = team_};
        fight_.finds.assign(battle.rewardlist().begin(), battle.rewardlist().end());
        sortForStage(fight_.heroes);
        // Should this program break off, the next one gives the fight up.
        engine::preferences().set(reportKey(), withoutResult().SerializeAsString());
        SaveOldZoneDataPVE();
        dispatchModuleEvent({TrialsEvent::Begun});
    };
    CmdPB::ask<tutorial::RequestPVEBattlePB>(
        CMD_GAME_ZONEBATTLE, CTS_REQUEST_BATTLERANDCODE_USE_HEROFORMATIONS, wish, begin,
        [this](const tutorial::RequestPVEBattlePB& reply) { dispatchModuleEvent({TrialsEvent::Begun, reply.err()}); });
}

// Comes just before the fight's code.
void TrialsMgr::takeTeam(const tutorial::HeroDetailListPB& push)
{
    team_.assign(push.herolist().begin(), push.herolist().end());
}

void TrialsMgr::ReqPVEZoneBattleEnd(tutorial::PVEBattlePB report)
{
    markFirstFights(report.zoneid(), "_ReqPVEZoneBattleEnd_0");
    if (fight_.code == 0)
        return;
    report.set_verificationcode(fight_.code);
    fight_.code = 0;
    keepReport(report.SerializeAsString());
    sendReport();
}

void TrialsMgr::giveUp()
{
    ReqPVEZoneBattleEnd(withoutResult());
}

// What tells the host of somebody who left.
tutorial::PVEBattlePB TrialsMgr::withoutResult() const
{
    tutorial::PVEBattlePB report;
    report.set_zoneid(fight_.zone);
    report.set_verificationcode(fight_.code);
    return report;
}

// Without a login nobody would hear it; it then goes out with the first requests.
void TrialsMgr::sendReport()
{
    if (report_.empty() || gModuleMgr.getObject<GameTop>().getGameTopState() != "gaming")
        return;
    tutorial::PVEBattlePB report;
    report.ParseFromString(report_);
    const auto end = [this](const tutorial::PVEBattlePB& reply) { ended(reply); };
    CmdPB::ask<tutorial::PVEBattlePB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEZONE_BATTLE_END, report, end, end);
}

void TrialsMgr::keepReport(const std::string& report)
{
    report_ = report;
    if (report.empty())
        engine::preferences().remove(reportKey());
    else
        engine::preferences().set(reportKey(), report);
}

void TrialsMgr::ended(const tutorial::PVEBattlePB& reply)
{
    if (report_.empty())
        return;  // answered already, and asked twice because of a cut line
    // A fault of the host is no answer: it hears the report again at the next login, or before the next fight.
    if (reply.err() == ErrDefine::Err_Fault) {
        ErrHandle::Handle(reply.err());
        return dispatchModuleEvent({TrialsEvent::Ended, reply.err()});
    }
    tutorial::PVEBattlePB report;
    report.ParseFromString(report_);
    keepReport({});
    if (reply.err() == ErrDefine::Err_None && !reply.iswin())
        engine::preferences().set(lossKey(reply.zoneid()), strength());
    if (report.resultmd5().empty())
        return;  // who has left knows how it ended
    lastEnd_ = reply;
    ErrHandle::Handle(reply.err());
    dispatchModuleEvent({TrialsEvent::Ended, reply.err()});
}

bool TrialsMgr::isTooHard(int zone) const
{
    return strength() <= engine::preferences().integer(lossKey(zone), -1);
}

std::int64_t TrialsMgr::strength() const
{
    constexpr std::size_t team = 5;
    std::vector<std::int64_t> powers;
    for (const HeroItem* const hero : heroMgr().GetSelfHeroItemListByType(HeroLine::Trials))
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
    CmdPB::ask<tutorial::CalimRewardPB>(CMD_GAME_ZONEBATTLE, CTS_REQUEST_CLAIM_SWEEPREWARD, wish, [this](const tutorial::CalimRewardPB& reply) {
        lastSweep_ = reply;
        dispatchModuleEvent({TrialsEvent::Swept});
    });
}

void TrialsMgr::ReqSaveHeroFormations(const std::vector<ObjectId>& heroes, int slot)
{
    CmdPB::ask<tutorial::HeroFormationsSaveConfigPB>(CMD_GAME_ZONEBATTLE, CTS_SAVE_HEROFORMATIONS, formation(heroes, slot),
                                                     [this](const tutorial::HeroFormationsSaveConfigPB& reply) { takeFormations(reply); });
}

void TrialsMgr::takeFormations(const tutorial::HeroFormationsSaveConfigPB& reply)
{
    if (!ErrHandle::hasWorked(reply.err()))
        return;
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
        const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
        const std::int64_t power = hero ? hero->power(HeroLine::Trials) : 0;
        if (power > most) {
            most = power;
            strongest = id.ObjectID;
        }
    }
    return strongest;
}
