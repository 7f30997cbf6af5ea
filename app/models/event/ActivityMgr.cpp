/*
 * Keeps what the host last said about contests, notices, diamonds and other activities, and
 * answers questions from it. Most replies sit in Exchange members, and tellOf turns their arrival
 * into an ActivityEvent, after which listeners read the getters; these give 0, null or an empty
 * list until a reply has come. The star offer and the first days are kept apart, in stars_ and
 * daysNow_. The start requests set this going, and time_ feeds serverTime, on which presentTime
 * and the end of a marquee rest.
 */
#include "app/models/event/ActivityMgr.h"

#include "app/component/DeviceTime.h"
#include "app/component/events/ActivityEvents.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "engine/base/Log.h"

namespace {

constexpr int starsOffer = 30;

const ModuleMgr::StartsWithGame<ActivityMgr> activitiesStart;
const StartRequest board(StartStep::Notices, [] {
    activityMgr().getNoticeData();
    activityMgr().ReqMarqueedata();
});
const StartRequest time{StartStep::ServerTime, [] { activityMgr().getSeverTimeData(); }};
const StartRequest days{StartStep::NewPlayerEvent, [] { activityMgr().getNewPlayerData(); }};
// Runs the whole of ask(), not the question about lanterns alone.
const StartRequest lanterns{StartStep::SeasonalEvent, [] { activityMgr().ask(); }};

}

ActivityMgr::ActivityMgr(Svrconn& svrconn)
    : ofLord_(svrconn, CMD_GAME_TASK, CTS_TASK_GET_SOLO_LIST),
      ofAlliance_(svrconn, CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_EVENT_LIST),
      notices_(svrconn, CMD_EVENT_MODULE, CTS_REQUEST_GMNOTICEDATA),
      time_(svrconn, CMD_EVENT_MODULE, CTS_REQUEST_SERVICETIME),
      lanterns_(svrconn, CMD_EVENT_MODULE, CTS_GET_RAMADAN_DATA),
      diamonds_(svrconn, CMD_GAME_TASK, CTS_REQUEST_DIAMOND_DATA),
      records_(svrconn, CMD_GAME_TASK, CTS_REQUEST_DIAMOND_RECORD_DATA)
{
    // Both lists report as Contests, so a listener can't tell from the event which of them came.
    tellOf(ofLord_, ActivityEvent::Contests);
    tellOf(ofAlliance_, ActivityEvent::Contests);
    tellOf(notices_, ActivityEvent::Notices);
    tellOf(time_, ActivityEvent::Time);
    tellOf(lanterns_, ActivityEvent::Lanterns);
    tellOf(diamonds_, ActivityEvent::Diamonds);
    tellOf(records_, ActivityEvent::Records);
    listeners_.push_back(gViewEvent.addEventListener<event_own_alliance>([this] {
        // The old list is dropped before asking, so contests of a former alliance don't linger
        // until the answer is there.
        ofAlliance_.forget();
        ofAlliance_.ask();
    }));
    listeners_.push_back(notices_.came().connect([](bool) { gViewEvent.dispatchEvent(event_refresh_announcement{}); }));
    listeners_.push_back(svrconn.addcmdcallback<tutorial::NewPlayerEventListPB>(
        CMD_EVENT_MODULE, STC_SYN_NEWPLAYEREVENT, [this](const std::shared_ptr<tutorial::NewPlayerEventListPB>& reply) { takeDays(reply); }));
    listeners_.push_back(
        svrconn.addcmdcallback<tutorial::SendDiamond>(CMD_GAME_TASK, STC_RECEIVE_DIAMOND_BACK, [this](const std::shared_ptr<tutorial::SendDiamond>&) {
            // The content of the message isn't used. It only sets off a new question for the
            // records, which arrive later with an event of their own.
            getSendDiamondRecordData();
            gViewEvent.dispatchEvent(event_receive_diamond_data{});
        }));
}

template <class Reply>
void ActivityMgr::tellOf(Exchange<Reply>& exchange, ActivityEvent::What what)
{
    listeners_.push_back(exchange.came().connect([this, what](bool) { dispatchModuleEvent({what}); }));
}

void ActivityMgr::Refresh()
{
    // time_ is left out, so serverTime() goes on answering. Clearing told_ lets notices run in the
    // marquee again.
    ofLord_.forget();
    ofAlliance_.forget();
    notices_.forget();
    lanterns_.forget();
    diamonds_.forget();
    records_.forget();
    daysNow_.reset();
    stars_.reset();
    told_.clear();
}

void ActivityMgr::ask()
{
    ofLord_.ask();
    ofAlliance_.ask();
    lanterns_.ask();
    diamonds_.ask();
    RequestCommentStarActivityData();
}

void ActivityMgr::RequestData(int soloType)
{
    (soloType == soloType::Solo_Alliance ? ofAlliance_ : ofLord_).ask();
}

int ActivityMgr::getSoloNum(int soloType) const
{
    // Before :: the name soloType finds the scope and not the parameter that hides it elsewhere.
    // Whatever isn't Solo_Alliance is answered from the list of lords.
    const auto& list = soloType == soloType::Solo_Alliance ? ofAlliance_ : ofLord_;
    return list ? list->activityeventlist_size() : 0;
}

const tutorial::ActivityEventPB* ActivityMgr::contest(int soloType, int position) const
{
    const auto& list = soloType == soloType::Solo_Alliance ? ofAlliance_ : ofLord_;
    // With three contests, position 3 reads index 2, while 0 and 4 give null. A list that hasn't
    // come counts 0, so it isn't read. The pointer leads into the stored reply, so fetch it anew
    // after each event and don't keep it.
    return 1 <= position && position <= getSoloNum(soloType) ? &list->activityeventlist(position - 1) : nullptr;
}

std::int64_t ActivityMgr::GetLastTime(int soloType, int position) const
{
    const auto* const event = contest(soloType, position);
    // left() takes off the time gone by since the reply came, so it has to be called on the same
    // Exchange that holds the contest.
    return event ? (soloType == soloType::Solo_Alliance ? ofAlliance_ : ofLord_).left(event->remainingtime()) : 0;
}

std::int64_t ActivityMgr::untilBegin(int soloType, int position) const
{
    const auto* const event = contest(soloType, position);
    return event ? (soloType == soloType::Solo_Alliance ? ofAlliance_ : ofLord_).left(event->untilbegin()) : 0;
}

bool ActivityMgr::GetIsThroneActivity(int position) const
{
    const auto* const event = contest(soloType::Solo_Alliance, position);
    return event && event->isthroneactivity();
}

void ActivityMgr::RequestCommentStarActivityData()
{
    tutorial::EventExistPB wish;
    wish.set_opid(starsOffer);
    // Passed twice below, for success and for failure, so that an error also clears an older
    // offer.
    const auto take = [this](const std::shared_ptr<tutorial::EventExistPB>& offer) {
        stars_ = offer->err() == ErrDefine::Err_None ? offer : nullptr;  // an error only says that nothing is offered
        dispatchModuleEvent({ActivityEvent::Contests});
    };
    CmdPB::ask<tutorial::EventExistPB>(CMD_EVENT_MODULE, CTS_REQUEST_COMMENT_STAR_DATA, wish, take, take);
}

void ActivityMgr::RequestCommentStarReward()
{
    tutorial::EventExistPB wish;
    wish.set_opid(starsOffer);
    CmdPB::sendpbtable(CMD_EVENT_MODULE, CTS_REQUEST_COMMENT_STAR_REWARD, wish);
    RequestCommentStarActivityData();  // it is over now
}

std::vector<Gain> ActivityMgr::GetCommentStarReward() const
{
    std::vector<Gain> gains;
    if (stars_)
        for (const auto& reward : stars_->reward())
            gains.push_back({int(reward.key()), reward.value()});
    return gains;
}

std::vector<tutorial::GMNoticeDataPB> ActivityMgr::GetNoticeDataList() const
{
    std::vector<tutorial::GMNoticeDataPB> shown;
    if (notices_)
        for (const auto& notice : notices_->gmnoticedata())
            if (notice.status() == 0)
                shown.push_back(notice);
    return shown;
}

void ActivityMgr::TestOne(int number)
{
    CmdPB::ask(
        CMD_GAME_INIT, CTS_SEND_TESTNUMBER, [number](CommandMessage& question) { question.WriteInt(number); },
        [this](CommandMessage& answer) { TestOneRsp(answer.ReadInt()); });
}

void ActivityMgr::TestOneRsp(int number)
{
    // The first test finds a gap: after 4, a 6 is more than 5 and is logged. lastNumber_ moves on
    // regardless, so the same gap isn't reported again with the next number.
    if (number > lastNumber_ + 1 || number != savedNumber_)
        engine::logWarning("the test number {} came back after {}, where {} was saved", number, lastNumber_, savedNumber_);
    lastNumber_ = number;
}

// Each notice runs once in a game, twice over.
void ActivityMgr::ReqMarqueedata()
{
    CmdPB::ask<tutorial::GMNoticeDataListPB>(CMD_EVENT_MODULE, CTS_REQUEST_MARQUEEDATA, [this](const tutorial::GMNoticeDataListPB& list) {
        // insert both tests and marks a notice, so an id that comes again is skipped until
        // Refresh. The closing test reads serverTime() anew at each call, while the end is worked
        // out once.
        for (const auto& notice : list.gmnoticedata())
            if (told_.insert(notice.notice_id()).second)
                gViewEvent.dispatchEvent(
                    event_marquee{textOf(notice.content()), textOf("notice_board"), marqueeType::GMNoticeType, 2,
                                  [this, end = functionCommon::convertToSecondByTimeStr(notice.endtime())] { return serverTime() >= end; }});
    });
}

std::int64_t ActivityMgr::serverTime() const
{
    constexpr std::int64_t longTime = 1'000'000'000;
    // left(longTime) shrinks as time passes, so longTime minus it is the time since the reply. If
    // begintime gives 5000 and 20 seconds have gone by, 5000 + 1,000,000,000 - 999,999,980 makes
    // 5020. longTime only has to be longer than a reply is ever kept.
    return time_ ? functionCommon::convertToSecondByTimeStr(time_->begintime()) + longTime - time_.left(longTime) : 0;
}

std::int64_t presentTime()
{
    const std::int64_t known = activityMgr().serverTime();
    // 0 stands for a time not known yet, so it is never handed on as the present.
    return known ? known : deviceTime();
}

ActivityMgr& activityMgr()
{
    return gModuleMgr.sharedMgr<ActivityMgr>();
}
