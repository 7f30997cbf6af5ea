/*
 * Runs the trials that are fought with troops: it keeps the host's chapters, sends armies off to
 * fight or sweep, and takes the results, which come as pushes and not as replies. After a defeat
 * the host may also push a comfort reward. That push is tied to the lost battle in beaten_, and
 * isFighting_ holds it back until offerComfort() is called after the battle. So the result has to
 * be taken before the comfort, and before a new list of chapters.
 */
#include "app/models/trials/TroopTrialsMgr.h"

#include "app/component/events/ActivityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityItem.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"

#include <algorithm>
#include <utility>

// Gives the start requests below plain functions to call; the manager is looked up at the call,
// not while the static objects are built.
struct TroopTrialsStart {
    static void begin() { troopTrialsMgr().getChapterList(); }
    static void askForComfort() { troopTrialsMgr().askForComfort(); }
    static void offerComfort() { troopTrialsMgr().offerComfort(); }
};

namespace {

const ModuleMgr::StartsWithGame<TroopTrialsMgr> troopTrials;
const CityItem::WonZones troopZones{[](int zone) { return troopTrialsMgr().CheckZoneIsCrossPVP(zone); }};
const StartRequest chapters{StartStep::Trials, TroopTrialsStart::begin};
const StartRequest comfort{StartStep::LostReward, TroopTrialsStart::askForComfort};
const StartRequest afterBattles{StartStep::Always, TroopTrialsStart::offerComfort};

}

TroopTrialsMgr::TroopTrialsMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_ZONEBATTLE, answerOf(CTS_REQUEST_ZONEDATA), this, &TroopTrialsMgr::takeChapters},
        {CMD_GAME_ZONEBATTLE, STC_SEND_ZONEBATTLE_RESULT, this, &TroopTrialsMgr::takeResult},
        {CMD_EVENT_MODULE, STC_SYN_LOSTREWARD, this, &TroopTrialsMgr::takeComfort},
    });
}

// The lost trial and its loser_ aren't cleared here: the same player may log in again and still be
// owed the comfort. askForComfort() drops them if somebody else has come.
void TroopTrialsMgr::Refresh()
{
    chapters_.Clear();
    lastResult_.Clear();
    lost_.Clear();
    beaten_.Clear();
    lastOfChapter_.clear();
    sweptZone_ = 0;
    isFighting_ = isComfortNew_ = isResultNew_ = false;
}

void TroopTrialsMgr::getChapterList() const
{
    CmdPB::ask(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA);
}

void TroopTrialsMgr::takeChapters(const tutorial::ChapterListPB& reply)
{
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    // Replaces the whole list, so pointers from getChapterDataByID() and GetPVEZoneIDInfoPVP() end
    // here.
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

bool TroopTrialsMgr::isZoneOpen(int zone) const
{
    const auto* const known = GetPVEZoneIDInfoPVP(zone);
    return known && known->open();
}

bool TroopTrialsMgr::CheckZoneIsCrossPVP(int zone) const
{
    const auto* const known = GetPVEZoneIDInfoPVP(zone);
    return known && known->cross();
}

// The first zone in the host's order that hasn't been won, whether it is open or not. 0 means that
// all are won, or that no list has come.
int TroopTrialsMgr::nextZone() const
{
    for (const auto& chapter : chapters_.chapterlist())
        for (const auto& zone : chapter.zonelist())
            if (!zone.cross())
                return zone.zoneid();
    return 0;
}

void TroopTrialsMgr::reqPveBattle(int zone, const Troops& troops, TrialKind kind)
{
    tutorial::ArmyPB wish;
    wish.mutable_trooplist()->Assign(troops.begin(), troops.end());
    wish.set_cate(BattleQueue_Cate::BattleQueue_PVE);
    wish.set_zoneid(zone);
    // The chapter is looked up in the host's list; for a zone that isn't in it, the field stays
    // unset.
    for (const auto& chapter : chapters_.chapterlist())
        for (const auto& known : chapter.zonelist())
            if (known.zoneid() == zone)
                wish.set_chapterid(chapter.chapterid());
    wish.set_issweep(kind == TrialKind::Sweep);
    // Only a real fight holds the comfort back; after a sweep there is no battle to watch first.
    isFighting_ = kind == TrialKind::Fight;
    // Kept for getSaodanBattleResult(), which repeats the sweep with an empty wish: the zone isn't
    // named again, and this stays the one that was swept.
    if (kind == TrialKind::Sweep)
        sweptZone_ = zone;
    fight(CTS_REQUEST_ZONE_BATTLE, wish, kind);
}

void TroopTrialsMgr::getSaodanBattleResult()
{
    fight(CTS_SWEEP_ZONE_AGAIN, {}, TrialKind::Sweep);
}

// The result comes by itself.
void TroopTrialsMgr::fight(int question, const tutorial::ArmyPB& wish, TrialKind kind)
{
    last_ = kind;
    // Goes out before the question, so that listeners hear of the march ahead of its result or
    // refusal.
    dispatchModuleEvent({TroopTrialsEvent::Marched});
    // The handler for success is empty, since takeResult() gets the outcome. A refusal must lower
    // isFighting_, as no battle will follow and the next comfort would otherwise be held back for
    // it.
    CmdPB::ask<tutorial::ArmyPB>(CMD_GAME_ZONEBATTLE, question, wish, {}, [this](const tutorial::ArmyPB& reply) {
        isFighting_ = false;
        ErrHandle::Handle(reply.err());
        dispatchModuleEvent({TroopTrialsEvent::Refused});
    });
}

void TroopTrialsMgr::takeResult(const tutorial::Mail& push)
{
    lastResult_ = push.battleresult();
    // Must be judged now, while chapters_ still shows the zone as not won. The record's id is kept
    // rather than a flag, so a later result doesn't wipe out which battle ended a chapter.
    if (endsChapter(lastResult_))
        lastOfChapter_ = lastResult_.battlerecordid();
    // Waits here for the comfort that may follow; a victory empties it, so that an older defeat
    // isn't taken for the cause.
    beaten_ = lastResult_.win() ? tutorial::MailBattleResultPB{} : lastResult_;
    isResultNew_ = true;
    dispatchModuleEvent({TroopTrialsEvent::Result});
}

// The chapters still stand as they did before the fight.
bool TroopTrialsMgr::endsChapter(const tutorial::MailBattleResultPB& result) const
{
    // True if the zone lies in a chapter that isn't won yet and all its other zones are. With
    // zones 1 and 2 won and 3 not, a victory in 3 ends the chapter, while winning 2 once more
    // doesn't, because 3 is still missing.
    return result.win() && std::ranges::any_of(chapters_.chapterlist(), [zone = result.definfo().id()](const auto& chapter) {
               const auto& zones = chapter.zonelist();
               const auto isHere = [zone](const auto& known) { return known.zoneid() == zone; };
               return !chapter.cross() && std::ranges::any_of(zones, isHere) &&
                      std::ranges::all_of(zones, [&](const auto& known) { return known.cross() || isHere(known); });
           });
}

void TroopTrialsMgr::getBattleReward(int chapter, int zone) const
{
    tutorial::SingleDataPB wish;
    // The chapter travels as the key and the zone as the value.
    wish.set_key(chapter);
    wish.set_value(zone);
    CmdPB::ask<tutorial::SingleDataPB>(CMD_GAME_ZONEBATTLE, CTS_CLAIM_CHAPTER_REWARD, wish);
}

void TroopTrialsMgr::getVitality() const
{
    CmdPB::ask<tutorial::SingleDataPB>(CMD_GAME_ZONEBATTLE, CTS_BUY_VITALITY, [this](const tutorial::SingleDataPB& reply) {
        // The reply carries its error code in `value`.
        if (ErrHandle::hasWorked(int(reply.value())))
            getChapterList();  // the next portion has another price
    });
}

void TroopTrialsMgr::askForComfort()
{
    // What is left from another player's login must not be shown as this one's defeat.
    if (loser_ != ownID())
        lostTrial_.Clear();
    CmdPB::ask<tutorial::PVPLostPB>(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD_DATA, [this](const tutorial::PVPLostPB& reply) {
        lost_ = reply;
        isComfortNew_ = true;
        offerComfort();
    });
}

// After a trial the player sees his battle first.
void TroopTrialsMgr::takeComfort(const tutorial::PVPLostPB& push)
{
    lost_ = push;
    // Takes the defeat out of beaten_, so it explains one comfort only; a further push without a
    // new defeat leaves lostTrial_ empty.
    lostTrial_ = std::exchange(beaten_, {});
    loser_ = ownID();
    isComfortNew_ = true;
    // Reads the flag and lowers it at once. After a fight the offer is left to offerComfort() on
    // the way home; otherwise it is made right away.
    if (!std::exchange(isFighting_, false))
        offerComfort();
}

// Again at each way home until it has been shown: the next battle may begin before its page could open.
void TroopTrialsMgr::offerComfort()
{
    // Whoever gets here is no longer in a battle, so a comfort that comes from now on needn't
    // wait. isComfortNew_ stays up on purpose, which is what repeats the offer; an empty reward is
    // never offered.
    isFighting_ = false;
    if (isComfortNew_ && !lost_.reward().empty())
        gViewEvent.dispatchEvent(enent_lostrewarddata_back{});
}

void TroopTrialsMgr::GetLostReward()
{
    // One handler for success and refusal: in both cases the reply replaces lost_, and its reward
    // decides whether offerComfort() still has something to offer.
    const auto take = [this](const tutorial::PVPLostPB& reply) {
        ErrHandle::Handle(reply.err());
        lost_ = reply;
    };
    CmdPB::ask<tutorial::PVPLostPB>(CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD, take, take);
}

TroopTrialsMgr& troopTrialsMgr()
{
    return gModuleMgr.sharedMgr<TroopTrialsMgr>();
}
