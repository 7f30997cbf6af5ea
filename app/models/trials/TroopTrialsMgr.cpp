#include "app/models/trials/TroopTrialsMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/ActivityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"

#include <utility>

struct TroopTrialsStart {
    static void begin() { gModuleMgr.sharedMgr<TroopTrialsMgr>().getChapterList(); }
    static void askForComfort() { CmdPB::sendpbtable(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD_DATA); }
    static void offerComfort() { gModuleMgr.sharedMgr<TroopTrialsMgr>().offerComfort(); }
};

namespace {

const ModuleMgr::StartsWithGame<TroopTrialsMgr> trials;
const StartRequest chapters{StartStep::Trials, TroopTrialsStart::begin};
const StartRequest comfort{StartStep::LostReward, TroopTrialsStart::askForComfort};
const StartRequest afterBattles{StartStep::Always, TroopTrialsStart::offerComfort};

}

TroopTrialsMgr::TroopTrialsMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_ZONEDATA_BACK, this, &TroopTrialsMgr::chaptersRsp},
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_ZONE_BATTLE_BACK, this, &TroopTrialsMgr::refusedRsp},
        {CMD_GAME_ZONEBATTLE, STC_SWEEP_ZONE_AGAIN_BACK, this, &TroopTrialsMgr::refusedRsp},
        {CMD_GAME_ZONEBATTLE, STC_SEND_ZONEBATTLE_RESULT, this, &TroopTrialsMgr::resultRsp},
        {CMD_GAME_ZONEBATTLE, STC_CLAIM_CHAPTER_REWARD_BACK, this, &TroopTrialsMgr::chestRsp},
        {CMD_GAME_ZONEBATTLE, STC_BUY_VITALITY_BACK, this, &TroopTrialsMgr::purchaseRsp},
        {CMD_EVENT_MODULE, STC_REQUEST_LOSTREWARD_DATA_BACK, this, &TroopTrialsMgr::lostDataRsp},
        {CMD_EVENT_MODULE, STC_SYN_LOSTREWARD, this, &TroopTrialsMgr::lostPush},
        {CMD_EVENT_MODULE, STC_REQUEST_LOSTREWARD_BACK, this, &TroopTrialsMgr::lostFetchedRsp},
    });
}

void TroopTrialsMgr::Refresh()
{
    chapters_.Clear();
    lastResult_.Clear();
    lost_.Clear();
    lostZone_ = beatenIn_ = 0;
    isFighting_ = isComfortNew_ = false;
}

void TroopTrialsMgr::getChapterList() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA);
}

void TroopTrialsMgr::chaptersRsp(const tutorial::ChapterListPB& reply)
{
    chapters_ = reply;
    dispatchModuleEvent({TroopTrialsEvent::Chapters});
    gViewEvent.dispatchEvent(event_refresh_chapter_list{});
}

const tutorial::ChapterPB* TroopTrialsMgr::getChapterDataByID(int chapter) const
{
    for (const auto& known : chapters_.chapterlist())
        if (known.chapterid() == chapter)
            return &known;
    return nullptr;
}

bool TroopTrialsMgr::checkChapterIsOpenByID(int chapter) const
{
    const auto* const known = getChapterDataByID(chapter);
    return known && known->open();
}

const tutorial::ChapterZonePB* TroopTrialsMgr::GetPVEZoneIDInfoPVP(int zone) const
{
    for (const auto& chapter : chapters_.chapterlist())
        for (const auto& known : chapter.zonelist())
            if (known.zoneid() == zone)
                return &known;
    return nullptr;
}

bool TroopTrialsMgr::CheckZoneIsCrossPVP(int zone) const
{
    const auto* const known = GetPVEZoneIDInfoPVP(zone);
    return known && known->cross();
}

int TroopTrialsMgr::nextZone() const
{
    for (const auto& chapter : chapters_.chapterlist())
        for (const auto& zone : chapter.zonelist())
            if (!zone.cross())
                return zone.zoneid();
    return 0;
}

void TroopTrialsMgr::reqPveBattle(int zone, const Troops& troops, bool isSweep)
{
    tutorial::ArmyPB wish;
    wish.mutable_trooplist()->Assign(troops.begin(), troops.end());
    wish.set_cate(BattleQueue_Cate::BattleQueue_PVE);
    wish.set_zoneid(zone);
    for (const auto& chapter : chapters_.chapterlist())
        for (const auto& known : chapter.zonelist())
            if (known.zoneid() == zone)
                wish.set_chapterid(chapter.chapterid());
    wish.set_issweep(isSweep);
    isSweep_ = isSweep;
    isFighting_ = !isSweep;
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE, wish);
}

void TroopTrialsMgr::getSaodanBattleResult()
{
    isSweep_ = true;
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_SWEEP_ZONE_AGAIN);
}

void TroopTrialsMgr::refusedRsp(const tutorial::ArmyPB& reply)
{
    if (reply.err() == 0)
        return;  // the result is on its way
    isFighting_ = false;
    screens().stopWaiting();
    ErrHandle::Handle(reply.err());
    dispatchModuleEvent({TroopTrialsEvent::Refused});
}

void TroopTrialsMgr::resultRsp(const tutorial::Mail& push)
{
    lastResult_ = push.battleresult();
    beatenIn_ = lastResult_.win() ? 0 : int(lastResult_.definfo().id());
    screens().stopWaiting();
    dispatchModuleEvent({TroopTrialsEvent::Result});
}

void TroopTrialsMgr::getBattleReward(int chapter, int zone) const
{
    tutorial::SingleDataPB wish;
    wish.set_key(chapter);
    wish.set_value(zone);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_CLAIM_CHAPTER_REWARD, wish);
}

void TroopTrialsMgr::getVitality() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_BUY_VITALITY);
}

void TroopTrialsMgr::purchaseRsp(const tutorial::SingleDataPB& reply)
{
    screens().stopWaiting();
    if (reply.value() != 0)
        return ErrHandle::Handle(int(reply.value()));
    getChapterList();  // the next portion has another price
}

void TroopTrialsMgr::lostDataRsp(const tutorial::PVPLostPB& reply)
{
    lost_ = reply;
    isComfortNew_ = true;
    offerComfort();
}

// After a trial the player sees his battle first.
void TroopTrialsMgr::lostPush(const tutorial::PVPLostPB& push)
{
    lost_ = push;
    lostZone_ = std::exchange(beatenIn_, 0);
    isComfortNew_ = true;
    if (!std::exchange(isFighting_, false))
        offerComfort();
}

void TroopTrialsMgr::offerComfort()
{
    isFighting_ = false;
    if (std::exchange(isComfortNew_, false) && !lost_.reward().empty())
        gViewEvent.dispatchEvent(enent_lostrewarddata_back{});
}

void TroopTrialsMgr::GetLostReward() const
{
    CmdPB::sendpbtable(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD);
}

void TroopTrialsMgr::lostFetchedRsp(const tutorial::PVPLostPB& reply)
{
    if (reply.err() != 0)
        ErrHandle::Handle(reply.err());
    lost_ = reply;
}
