/*
 * Joins the host's list of first days with the rows of TaskLT, and reads the lantern and diamond
 * replies for the player's own share. takeDays stores each list, whether it was asked for or came
 * unasked; stagesOf matches it to the rows, and the counts of waiting gifts build on that. Lantern
 * and diamond getters read the last reply in their Exchange and give 0 or nothing before it has
 * come.
 */
#include "app/models/event/ActivityMgr.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"

#include <algorithm>

// What events hold for this player alone: his first days, digs in Lantern Days, diamonds for friends.

void ActivityMgr::getNewPlayerData()
{
    // Without the host's time serverTime() would be 0, and getEventEndTime would have nothing to
    // subtract from the end.
    getSeverTimeData();  // their end is told as a date
    CmdPB::ask<tutorial::NewPlayerEventListPB>(
        CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA, [this](const std::shared_ptr<tutorial::NewPlayerEventListPB>& news) { takeDays(news); });
}

void ActivityMgr::takeDays(const std::shared_ptr<tutorial::NewPlayerEventListPB>& news)
{
    daysNow_ = news;
    dispatchModuleEvent({ActivityEvent::FirstDays});
}

void ActivityMgr::getNewPlayerRewardData(int id)
{
    tutorial::NewPlayerEventListPB wish;
    wish.set_id(id);
    CmdPB::ask<tutorial::NewPlayerEventListPB>(CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_REWARD, wish);
}

std::int64_t ActivityMgr::getEventListValueByType(int kind) const
{
    // The first stage of the kind speaks for all of them.
    if (daysNow_)
        for (const auto& stage : daysNow_->eventlist())
            if (stage.type() == kind)
                return stage.value();
    return 0;
}

std::vector<ActivityMgr::Stage> ActivityMgr::stagesOf(int kind) const
{
    std::vector<Stage> stages;
    if (!daysNow_)
        return stages;
    // The result follows the order of the table's rows, and a row for which the host sent no stage
    // is left out.
    for (const NewEventRow* const row : TaskLT::NewEvent(kind))
        for (const auto& stage : daysNow_->eventlist())
            if (stage.id() == row->ID)
                stages.push_back({row, row->isReached(stage.value()), stage.receive()});
    return stages;
}

std::int64_t ActivityMgr::getEventEndTime(int kind) const
{
    if (!daysNow_)
        return 0;
    // The first stage of the kind gives the end for all. An end of 9000 leaves 600 at 8400, and at
    // 9100 the result is held at 0.
    const auto stage = std::ranges::find(daysNow_->eventlist(), kind, &tutorial::NewPlayerEventPB::type);
    return stage == daysNow_->eventlist().end()
               ? 0
               : std::max<std::int64_t>(0, functionCommon::convertToSecondByTimeStr(stage->endtime()) - serverTime());
}

int ActivityMgr::waitingIn(int kind) const
{
    // Gifts for logging in count whatever their end, other kinds only while they run, and
    // achievements not at all.
    const bool isOver = kind != NewActivityType::NewEvent_Login && getEventEndTime(kind) <= 0;
    if (isOver || kind == NewActivityType::NewEvent_Achievement)
        return 0;
    return int(std::ranges::count_if(stagesOf(kind), [](const Stage& stage) { return stage.isReached && !stage.isFetched; }));
}

int ActivityMgr::GetNewEventGetRewardNum() const
{
    int waiting = 0;
    // Counts kinds and not gifts: three gifts waiting in one kind and one in another make 2. A new
    // kind is covered only if its number lies between these two.
    for (int kind = NewActivityType::NewEvent_Login; kind <= NewActivityType::NewEvent_Achievement; ++kind)
        waiting += waitingIn(kind) > 0;
    return waiting;
}

bool ActivityMgr::hasFirstDays() const
{
    // Login stages count here even when they aren't reached yet, unlike in waitingIn.
    return getEventEndTime(NewActivityType::NewEvent_Pow) > 0 ||
           std::ranges::any_of(stagesOf(NewActivityType::NewEvent_Login), [](const Stage& stage) { return !stage.isFetched; });
}

void ActivityMgr::GetRanadanReward()
{
    CmdPB::ask<tutorial::RamadanEventListPB>(CMD_EVENT_MODULE, CTS_GET_RAMADAN_REWARD);
}

std::int64_t ActivityMgr::GetRanadantime() const
{
    return lanterns_ && lanterns_->has_timeinfo() ? lanterns_.left(lanterns_->timeinfo().remaining()) : 0;
}

std::optional<tutorial::MapPointPB> ActivityMgr::GetRanadanPos() const
{
    // A time above 0 already means that lanterns_ holds a reply, so point() can be read.
    return GetRanadantime() > 0 && GetRanadanNum() > 0 ? std::optional{lanterns_->point()} : std::nullopt;
}

std::vector<int> ActivityMgr::GetRanadanList() const
{
    std::vector<int> digs;
    if (lanterns_)
        for (const auto& level : lanterns_->list())
            digs.push_back(int(level.num()));
    return digs;
}

std::string ActivityMgr::GetRanadanBandE(bool isEnd) const
{
    if (!lanterns_)
        return {};
    const std::string& time = isEnd ? lanterns_->timeinfo().endtime() : lanterns_->timeinfo().begintime();
    // Keeps what stands before the first space. Without a space, find gives npos and the whole
    // text stays.
    return time.substr(0, time.find(' '));
}

void ActivityMgr::getSendDiamondData(std::int64_t playerID, int item, std::int64_t count, int shopID)
{
    tutorial::SendDiamond wish;
    wish.set_playerid(playerID);
    wish.set_itemid(item);
    wish.set_count(count);
    wish.set_buyid(shopID);
    // Serves success and failure alike. The end of the event isn't handed to ErrHandle, but
    // listeners still find its err in Given.
    const auto tell = [this](const tutorial::SendDiamond& reply) {
        if (reply.err() != ErrDefine::Err_DiamondRank_TimeEnd)
            ErrHandle::Handle(reply.err());
        dispatchModuleEvent({ActivityEvent::Given, reply.err()});
    };
    CmdPB::ask<tutorial::SendDiamond>(CMD_GAME_TASK, CTS_SEND_DIAMOND, wish, tell, tell);
}

std::vector<tutorial::DiamondRecordDayPB> ActivityMgr::getSendRecordInfo() const
{
    return records_ ? std::vector<tutorial::DiamondRecordDayPB>{records_->sendrecord().begin(), records_->sendrecord().end()}
                    : std::vector<tutorial::DiamondRecordDayPB>{};
}
