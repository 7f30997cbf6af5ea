#include "app/models/trials/TrialsMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/TrialsEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <numeric>

struct TrialsStart {
    static void send() { gModuleMgr.sharedMgr<TrialsMgr>().firstRequests(); }
};

namespace {

const ModuleMgr::StartsWithGame<TrialsMgr> trials;
const StartRequest first{StartStep::Trials, TrialsStart::send};

constexpr int firstNormalZone = 340000;
constexpr int firstEliteZone = 345000;

// Whether something differs in a pair of chapters that stand in the same place.
template <class Differs>
bool anyChapter(const tutorial::ChapterListPB& before, const tutorial::ChapterListPB& now, Differs differs)
{
    const auto compare = [&](const auto& old, const auto& present) {
        for (int i = 0; i < std::min(old.size(), present.size()); ++i)
            if (differs(old[i], present[i]))
                return true;
        return false;
    };
    return compare(before.chapterlist(), now.chapterlist()) || compare(before.elitechapterlist(), now.elitechapterlist());
}

} // namespace

TrialsMgr::TrialsMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_PVEHERO_ZONEDATA_BACK, this, &TrialsMgr::ReqPVEZoneDataRsp},
        {CMD_GAME_ZONEBATTLE, STC_OTHER_HEORLIST_DATA_BACK, this, &TrialsMgr::heroesRsp},
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_BATTLERANDCODE_USE_HEROFORMATIONS_BACK, this, &TrialsMgr::ReqPVERandcodeRsp},
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_PVEZONE_BATTLE_END_BACK, this, &TrialsMgr::ReqPVEZoneBattleEndRsp},
        {CMD_GAME_ZONEBATTLE, STC_REQUEST_CLAIM_SWEEPREWARD_BACK, this, &TrialsMgr::ReqClaimSweepRewardRsp},
        {CMD_GAME_ZONEBATTLE, STC_GET_HEROFORMATIONS_BACK, this, &TrialsMgr::formationsRsp},
        {CMD_GAME_ZONEBATTLE, STC_SAVE_HEROFORMATIONS_BACK, this, &TrialsMgr::formationsRsp},
        {CMD_GAME_ZONEBATTLE, STC_BUY_PVEHERO_VITALITY_BACK, this, &TrialsMgr::purchaseRsp},
        {CMD_GAME_ZONEBATTLE, STC_BUY_PVEHERO_EXPLORENUM_BACK, this, &TrialsMgr::purchaseRsp},
        {CMD_GAME_ZONEBATTLE, STC_GET_FREE_PVEHEROVITALITY_BACK, this, &TrialsMgr::ReqGetPveVitalityDataRsp},
        {CMD_GAME_ZONEBATTLE, STC_CLAIM_FREE_PVEHEROVITALITY_REWARD_BACK, this, &TrialsMgr::ReqGetPveVitalityRewardRsp},
        {CMD_GAME_ZONEBATTLE, STC_PVEHEROVITALITY_TIMEINFO_BACK, this, &TrialsMgr::ReqGetPveVitalityTimeDataRsp},
    });
}

// The fight and its report stay: this runs at every login, also at the one after a line that was cut in the middle of it.
void TrialsMgr::Refresh()
{
    byZone_.clear();
    zones_.Clear();
    before_.Clear();
    isNewChapterOpen_ = isNewZoneCross_ = false;
    formations_.Clear();
    lostWith_.clear();
}

void TrialsMgr::ReqPVEZoneData() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEHERO_ZONEDATA);
}

void TrialsMgr::ReqPVEZoneDataRsp(const tutorial::ChapterListPB& reply)
{
    zones_ = reply;
    byZone_.clear();
    for (const auto* chapters : {&zones_.chapterlist(), &zones_.elitechapterlist()})
        for (const auto& chapter : *chapters)
            for (const auto& zone : chapter.zonelist())
                byZone_[zone.zoneid()] = &zone;
    isNewChapterOpen_ = anyChapter(before_, zones_, [](const auto& old, const auto& now) { return old.open() != now.open(); });
    const bool isCross = anyChapter(before_, zones_, [](const auto& old, const auto& now) {
        for (int i = 0; i < std::min(old.zonelist_size(), now.zonelist_size()); ++i)
            if (old.zonelist(i).cross() != now.zonelist(i).cross())
                return true;
        return false;
    });
    isNewZoneCross_ = before_.chapterlist_size() > 0 && (isCross || isNewZoneCross_);
    dispatchModuleEvent({TrialsEvent::Zones});
    gViewEvent.dispatchEvent(event_refresh_chapter_list{});
}

void TrialsMgr::SaveOldZoneDataPVE()
{
    before_ = zones_;
}

// Later lists are held against what is shown now, or the same victory would be news with each purchase.
void TrialsMgr::resetNewZoneCross()
{
    SaveOldZoneDataPVE();
    isNewZoneCross_ = false;
}

const tutorial::ChapterZonePB* TrialsMgr::GetPVEZoneIDInfo(int zone) const
{
    const auto found = byZone_.find(zone);
    return found == byZone_.end() ? nullptr : found->second;
}

const tutorial::ChapterPB* TrialsMgr::GetPVEChapterIDInfo(int chapter) const
{
    for (const auto* chapters : {&zones_.chapterlist(), &zones_.elitechapterlist()})
        for (const auto& each : *chapters)
            if (each.chapterid() == chapter)
                return &each;
    return nullptr;
}

bool TrialsMgr::CheckZoneIsOpen(int zone) const
{
    const auto* const known = GetPVEZoneIDInfo(zone);
    return known && known->open();
}

bool TrialsMgr::CheckZoneIsCross(int zone) const
{
    const auto* const known = GetPVEZoneIDInfo(zone);
    return known && known->cross();
}

bool TrialsMgr::CheckZoneCanSweep(int zone) const
{
    const auto* const known = GetPVEZoneIDInfo(zone);
    return known && known->cross() && known->starnum() == 3;
}

bool TrialsMgr::CheckChapterIsOpen(int chapter) const
{
    const auto* const known = GetPVEChapterIDInfo(chapter);
    return known && known->open();
}

bool TrialsMgr::CheckChapterIsCross(int chapter) const
{
    const auto* const known = GetPVEChapterIDInfo(chapter);
    return known && known->cross();
}

TrialsMgr::Round TrialsMgr::GetPVERoundIndex(PVEZoneType kind) const
{
    if (zones_.chapterlist().empty())
        return {0, false};
    const bool isElite = kind == PVEZoneType::EliteZone;
    Round round{isElite ? firstEliteZone : firstNormalZone, false};
    for (const auto& chapter : isElite ? zones_.elitechapterlist() : zones_.chapterlist())
        for (const auto& zone : chapter.zonelist()) {
            if (!zone.open())
                return round;
            round = {zone.zoneid(), zone.cross()};
        }
    return round;
}

int TrialsMgr::GetPVEChapterIndex(PVEZoneType kind) const
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(GetPVERoundIndex(kind).zone);
    return row ? row->ChapterID : 0;
}

void TrialsMgr::ReqBuyPVEVitality() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_BUY_PVEHERO_VITALITY);
}

void TrialsMgr::ReqBuyPVEExploreNum(int zone) const
{
    tutorial::SingleDataPB wish;
    wish.set_key(zone);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_BUY_PVEHERO_EXPLORENUM, wish);
}

void TrialsMgr::purchaseRsp(const tutorial::SingleDataPB& reply)
{
    screens().stopWaiting();
    if (reply.value() != ErrDefine::Err_None)
        return ErrHandle::Handle(int(reply.value()));
    ReqPVEZoneData();  // the next one has another price
}

void TrialsMgr::ReqGetPveVitalityTimeData() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_PVEHEROVITALITY_TIMEINFO);
}

void TrialsMgr::ReqGetPveVitalityTimeDataRsp(const std::shared_ptr<TimeInfo>& reply)
{
    growth_ = reply;
    growthTimer_.start(growth_);
    gViewEvent.dispatchEvent(event_pve_vitality_timer_refresh{});
}

void TrialsMgr::ReqGetPveVitalityData() const
{
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_GET_FREE_PVEHEROVITALITY);
}

void TrialsMgr::ReqGetPveVitalityReward(int meal) const
{
    tutorial::FreePVEHeroVitalityReward wish;
    wish.set_index(meal);
    CmdPB::sendpbtable(CMD_GAME_ZONEBATTLE, CTS_CLAIM_FREE_PVEHEROVITALITY_REWARD, wish);
}

void TrialsMgr::ReqGetPveVitalityDataRsp(const tutorial::FreePVEHeroVitalityReward& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    meals_ = reply;
    gViewEvent.dispatchEvent(event_req_free_pve_vitality{reply.index()});
}

void TrialsMgr::ReqGetPveVitalityRewardRsp(const tutorial::FreePVEHeroVitalityReward& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    meals_ = reply;
    gViewEvent.dispatchEvent(event_get_free_pve_vitality{reply.index()});
}

int TrialsMgr::getVitalityState(int meal) const
{
    const auto found = std::ranges::find(meals_.state(), meal, &tutorial::KeyValuePB::key);
    return found == meals_.state().end() ? int{RewardState::RewardState_UncliamedTime} : int(found->value());
}

int TrialsMgr::getPVEVitalityIndex() const
{
    const auto next = std::ranges::find(meals_.state(), RewardState::RewardState_UncliamedTime, &tutorial::KeyValuePB::value);
    return next == meals_.state().end() ? 1 : int(next->key());
}
