/*
 * Holds the host's latest word on zones, chapters and stamina, and answers questions about them
 * from memory. A list of zones goes through takeZones, which rebuilds the index by zone, holds the
 * list against the copy in before_ and then tells the listeners. That copy is taken in
 * SaveOldZoneDataPVE, so what counts as news depends on when that was last called. A purchase that
 * worked asks for the list again. Meals renew themselves: an answer sets the timer that asks the
 * next question.
 */
#include "app/models/trials/TrialsMgr.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/events/TrialsEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityItem.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <numeric>

// A friend of the manager, so that the start request below can reach the private firstRequests().
struct TrialsStart {
    static void send() { trialsMgr().firstRequests(); }
};

namespace {

const ModuleMgr::StartsWithGame<TrialsMgr> heroTrials;
const CityItem::WonZones heroZones{[](int zone) { return trialsMgr().CheckZoneIsCross(zone); }};
const StartRequest first{StartStep::Trials, TrialsStart::send};

// Where a round stands as long as the host's list has no open zone of that kind.
constexpr int firstNormalZone = 340000;
constexpr int firstEliteZone = 345000;

// Whether something differs in a pair of chapters that stand in the same place.
template <class Differs>
bool anyChapter(const tutorial::ChapterListPB& before, const tutorial::ChapterListPB& now, Differs differs)
{
    // Goes only as far as the shorter list: a chapter that was added at the end is no difference,
    // and an empty list differs from nothing.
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
        {CMD_GAME_ZONEBATTLE, answerOf(CTS_REQUEST_PVEHERO_ZONEDATA), this, &TrialsMgr::takeZones},
        {CMD_GAME_ZONEBATTLE, answerOf(CTS_GET_HEROFORMATIONS), this, &TrialsMgr::takeFormations},
        {CMD_GAME_ZONEBATTLE, answerOf(CTS_OTHER_HEORLIST_DATA), this, &TrialsMgr::takeTeam},
    });
}

// The fight and its report stay: this runs at every login, also at the one after a line that was cut in the middle of it.
void TrialsMgr::Refresh()
{
    // The index points into zones_, so it must not outlive the list that is cleared next.
    byZone_.clear();
    zones_.Clear();
    // With nothing to compare, the first list after a login brings no news.
    before_.Clear();
    isNewChapterOpen_ = isNewZoneCross_ = false;
    formations_.Clear();
    nextMeal_.end();
}

void TrialsMgr::ReqPVEZoneData() const
{
    CmdPB::ask(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEHERO_ZONEDATA);
}

// A refused answer leaves the old list and its index as they were. The index has to be rebuilt
// with each list that is taken, as its pointers lead into zones_.
void TrialsMgr::takeZones(const tutorial::ChapterListPB& reply)
{
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    zones_ = reply;
    byZone_.clear();
    for (const auto* chapters : {&zones_.chapterlist(), &zones_.elitechapterlist()})
        for (const auto& chapter : *chapters)
            for (const auto& zone : chapter.zonelist())
                byZone_[zone.zoneid()] = &zone;
    // Worked out afresh with each list: it stays true while before_ is older than the opening, and
    // falls back with the first list after before_ has been renewed.
    isNewChapterOpen_ = anyChapter(before_, zones_, [](const auto& old, const auto& now) { return old.open() != now.open(); });
    const bool isCross = anyChapter(before_, zones_, [](const auto& old, const auto& now) {
        for (int i = 0; i < std::min(old.zonelist_size(), now.zonelist_size()); ++i)
            if (old.zonelist(i).cross() != now.zonelist(i).cross())
                return true;
        return false;
    });
    // Unlike the flag for chapters, this one lasts. If a zone was won and a sweep then renews
    // before_, the next list shows no difference, yet the victory hasn't been shown;
    // resetNewZoneCross() ends it, or a login. The check of before_ keeps the first list from
    // passing old victories off as new.
    isNewZoneCross_ = before_.chapterlist_size() > 0 && (isCross || isNewZoneCross_);
    // Sent last, so that listeners who ask back find the new list and both flags.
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

// The pointer leads into zones_ and holds until the next list or login; don't keep it. Null for a
// zone that the host hasn't listed.
const tutorial::ChapterZonePB* TrialsMgr::GetPVEZoneIDInfo(int zone) const
{
    return engine::lookUp(byZone_, zone, nullptr);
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

// Having won isn't enough: the zone must have been won with exactly three stars.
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

// Walks the zones in the host's order and stops at the first closed one, so a later open zone
// wouldn't count. With 340000 won, 340001 open but not won and 340002 closed, the round is
// {340001, false}. If all are open it is the last of them.
TrialsMgr::Round TrialsMgr::GetPVERoundIndex(PVEZoneType kind) const
{
    // The normal chapters stand for the whole list here, for elite rounds too: without them
    // nothing has been told yet, and zone 0 says so.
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

// The chapter comes from the config, not from the host's list; a zone without a row there gives 0.
int TrialsMgr::GetPVEChapterIndex(PVEZoneType kind) const
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(GetPVERoundIndex(kind).zone);
    return row ? row->ChapterID : 0;
}

void TrialsMgr::ReqBuyPVEVitality() const
{
    buy(CTS_BUY_PVEHERO_VITALITY, {});
}

void TrialsMgr::ReqBuyPVEExploreNum(int zone) const
{
    tutorial::SingleDataPB wish;
    wish.set_key(zone);
    buy(CTS_BUY_PVEHERO_EXPLORENUM, wish);
}

void TrialsMgr::buy(int question, const tutorial::SingleDataPB& wish) const
{
    // The reply carries its error code in `value`. Nothing is changed here after a purchase; the
    // list that is asked for brings the new state.
    CmdPB::ask<tutorial::SingleDataPB>(CMD_GAME_ZONEBATTLE, question, wish, [this](const tutorial::SingleDataPB& reply) {
        if (ErrHandle::hasWorked(int(reply.value())))
            ReqPVEZoneData();  // the next one has another price
    });
}

void TrialsMgr::ReqGetPveVitalityTimeData()
{
    CmdPB::ask<TimeInfo>(CMD_GAME_ZONEBATTLE, CTS_PVEHEROVITALITY_TIMEINFO, [this](const std::shared_ptr<TimeInfo>& reply) {
        // The timer shares this record and counts its `remaining` down in place, so whoever reads
        // GetVitalityTimer() sees the time run without asking the host again.
        growth_ = reply;
        growthTimer_.start(growth_);
        gViewEvent.dispatchEvent(event_pve_vitality_timer_refresh{});
    });
}

void TrialsMgr::ReqGetPveVitalityData()
{
    const auto take = [this](const tutorial::FreePVEHeroVitalityReward& reply) {
        takeMeals(reply);
        gViewEvent.dispatchEvent(event_req_free_pve_vitality{reply.index()});
    };
    CmdPB::ask<tutorial::FreePVEHeroVitalityReward>(CMD_GAME_ZONEBATTLE, CTS_GET_FREE_PVEHEROVITALITY, take);
}

// The host has another answer whenever a meal begins or ends.
void TrialsMgr::takeMeals(const tutorial::FreePVEHeroVitalityReward& reply)
{
    // Finds the nearest begin or end of a meal. With a meal from 43200 to 50400 and the time at
    // 45000, the begin is 84600 seconds away (tomorrow's) and the end 5401, so the wait is 5401.
    // The end counts one second later because endSecond still belongs to the meal. A moment that
    // is just now counts as tomorrow's, or the wait would be 0 and the questions would chase each
    // other. Without meals it asks once a day.
    constexpr std::int64_t day = 86'400;
    meals_ = reply;
    const std::int64_t now = activityMgr().serverTime() % day;
    std::int64_t wait = day;
    for (const FreeVitalityWindow& meal : WorldMapLT::L_FreePVEHeroVitalityReward())
        for (const int second : {meal.beginSecond, meal.endSecond + 1})
            wait = std::min(wait, second > now ? second - now : second - now + day);
    nextMeal_ = engine::scheduler().after(std::chrono::seconds{wait}, [this] { ReqGetPveVitalityData(); });
}

void TrialsMgr::ReqGetPveVitalityReward(int meal)
{
    tutorial::FreePVEHeroVitalityReward wish;
    wish.set_index(meal);
    // A claim is answered with the whole state of the meals, so it is taken like the plain
    // question and sets the timer anew; only the event differs.
    const auto take = [this](const tutorial::FreePVEHeroVitalityReward& reply) {
        takeMeals(reply);
        gViewEvent.dispatchEvent(event_get_free_pve_vitality{reply.index()});
    };
    CmdPB::ask<tutorial::FreePVEHeroVitalityReward>(CMD_GAME_ZONEBATTLE, CTS_CLAIM_FREE_PVEHEROVITALITY_REWARD, wish, take);
}

// A meal that the host hasn't mentioned counts as one whose time hasn't come, which also holds
// before the first answer.
int TrialsMgr::getVitalityState(int meal) const
{
    const auto found = std::ranges::find(meals_.state(), meal, &tutorial::KeyValuePB::key);
    return found == meals_.state().end() ? int{RewardState::RewardState_UncliamedTime} : int(found->value());
}

// The first in the host's order whose state is still RewardState_UncliamedTime. When there is
// none, it is meal 1 again, as the round starts over.
int TrialsMgr::getPVEVitalityIndex() const
{
    const auto next = std::ranges::find(meals_.state(), RewardState::RewardState_UncliamedTime, &tutorial::KeyValuePB::value);
    return next == meals_.state().end() ? 1 : int(next->key());
}

TrialsMgr& trialsMgr()
{
    return gModuleMgr.sharedMgr<TrialsMgr>();
}
