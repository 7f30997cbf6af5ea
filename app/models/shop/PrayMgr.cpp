#include "app/models/shop/PrayMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"

#include <algorithm>

namespace {

PrayMgr& prayMgr()
{
    return gModuleMgr.sharedMgr<PrayMgr>();
}

constexpr int mostGifts = 50;

const ModuleMgr::StartsWithGame<PrayMgr> starts;
const TimeQueueMgr::Owns<PrayMgr> owns{{QueueType::MoonBayProQue}};
const QueueLogic::Jobs praying{QueueType::MoonBayProQue, [] {
    const TimeInfoPtr time = prayMgr().getPrayTimeInfo();
    return isRunning(time) ? std::vector<QueueJob>{{.timeInfo = time}} : std::vector<QueueJob>{};
}};
const StartRequest first{StartStep::ChallengesAndBlessings, [] {
    prayMgr().sendBlessingGiftsList(1, mostGifts);
    prayMgr().getPrayList();
}};

// The temple's refusals say what is the matter; all others are told like everywhere.
std::string reasonOf(int err)
{
    switch (err) {
    case ErrDefine::Err_Pray_ID: return "pray_err_id";
    case ErrDefine::Err_Pray_Cond: return "pray_err_cond";
    case ErrDefine::Err_Pray_Queue_Full: return "pray_err_queue_full";
    case ErrDefine::Err_Pray_Time: return "pray_err_time";
    case ErrDefine::Err_Not_Hero: return "pray_err_hero";
    case ErrDefine::Err_CanNot_Receive: return "pray_err_receive";
    case ErrDefine::Err_Not_Claimed_Reward: return "pray_err_claimed_reward";
    default: return {};
    }
}

}

PrayMgr::PrayMgr(Svrconn& svrconn)
    : gifts_(svrconn, CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST, STC_REQUEST_BLESSING_GIFTS_LIST_BACK),
      coming_(gifts_.came().connect([this](bool) {
          shares_.assign(gifts_->giftslist().begin(), gifts_->giftslist().end());
          dispatchModuleEvent({PrayEvent::Gifts});
      })),
      callbacks_(svrconn.addcmdcbtable({
          {CMD_HERO_MODULE, STC_REQUEST_PRAY_BACK, this, &PrayMgr::RequestPrayRsp},
          {CMD_HERO_MODULE, STC_GET_PRAY_REWARD_BACK, this, &PrayMgr::getPrayRewardRsp},
          {CMD_HERO_MODULE, STC_GET_MOONBAY_PRAY_DATALIST_BACK, this, &PrayMgr::getPrayListRsp},
          {CMD_BLESSING_GIFTS_MODULE, STC_NEW_BLESSING_GIFTS, this, &PrayMgr::newBlessingGiftsRsp},
          {CMD_BLESSING_GIFTS_MODULE, STC_GET_BLESSING_GIFTS_REWARD_BACK, this, &PrayMgr::openedRsp},
      }))
{
}

void PrayMgr::Refresh()
{
    data_.reset();
    time_.reset();
    timer_.removeTime();
    shares_.clear();
}

void PrayMgr::getPrayList()
{
    CmdPB::sendpbtable(CMD_HERO_MODULE, CTS_GET_MOONBAY_PRAY_DATALIST);
}

void PrayMgr::RequestPray(ObjectId hero, int activityID)
{
    tutorial::PrayPB wish;
    setObjectId(wish.mutable_heroid(), hero);
    wish.mutable_prayid()->set_objectid(activityID);
    CmdPB::sendpbtable(CMD_HERO_MODULE, CTS_REQUEST_PRAY, wish);
}

void PrayMgr::getPrayReward()
{
    tutorial::PrayPB wish;
    if (const auto* const running = prayer())
        *wish.mutable_prayid() = running->prayid();
    CmdPB::sendpbtable(CMD_HERO_MODULE, CTS_GET_PRAY_REWARD, wish);
}

const tutorial::MoonBayPrayPB* PrayMgr::prayer() const
{
    return data_ && data_->praylist().pray_size() > 0 ? &data_->praylist().pray(0) : nullptr;
}

bool PrayMgr::isErr(int err)
{
    if (err == ErrDefine::Err_None)
        return false;
    const std::string reason = reasonOf(err);
    ErrHandle::Handle(err, reason.empty() ? std::string{} : textOf(reason));
    dispatchModuleEvent({PrayEvent::Refused});
    return true;
}

void PrayMgr::takePrayer(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    data_ = reply;
    const bool isThere = prayer() != nullptr;
    const TimeInfoPtr pushed = isThere ? TimeInfoPtr{reply, reply->mutable_praylist()->mutable_pray(0)->mutable_timeinfo()} : nullptr;
    follow(time_, pushed);
    if (isRunning(time_))
        timer_.start(time_);
    else
        timer_.removeTime();
}

void PrayMgr::RequestPrayRsp(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    screens().stopWaiting();
    if (isErr(reply->err()))
        return;
    takePrayer(reply);
    if (isRunning(time_))
        gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(OperateType::ADD, QueueType::MoonBayProQue, time_->timeid());
    dispatchModuleEvent({PrayEvent::Prayer});
}

void PrayMgr::getPrayRewardRsp(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    screens().stopWaiting();
    if (isErr(reply->err()))
        return;
    if (const auto* const done = prayer(); done && done->reward_size() > 0) {
        const HeroItem* const hero = gModuleMgr.sharedMgr<HeroMgr>().GetHeroItemByID(toObjectId(done->heroid()));
        screens().showToast({.type = InfoType::PrayExp,
                             .objectID = done->heroid().objectid(),
                             .value = done->reward(0).value(),
                             .name = hero ? hero->name() : std::string{}});
    }
    takePrayer(reply);
    dispatchModuleEvent({PrayEvent::Prayer});
}

void PrayMgr::getPrayListRsp(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    if (isErr(reply->err()))
        return;
    const std::int64_t before = time_ ? time_->timeid() : 0;
    takePrayer(reply);
    if (const std::int64_t timeID = time_ ? time_->timeid() : before)
        gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(isRunning(time_) ? OperateType::CHANGE : OperateType::REMOVE, QueueType::MoonBayProQue,
                                                                timeID);
    dispatchModuleEvent({PrayEvent::Prayer});
}

void PrayMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    follow(time_, timeInfo);
    if (isRunning(time_))
        timer_.start(time_);
    gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(isRunning(time_) ? OperateType::CHANGE : OperateType::REMOVE, QueueType::MoonBayProQue,
                                                            timeInfo->timeid());
}

void PrayMgr::sendBlessingGiftsList(int start, int stop)
{
    tutorial::BlessingGiftsListPB wish;
    wish.set_start(start);
    wish.set_stop(stop);
    gifts_.ask(wish);
}

void PrayMgr::sendGetShareReward(std::int64_t uniqueID)
{
    tutorial::BlessingGiftsPB wish;
    wish.set_uniqueid(uniqueID);
    CmdPB::sendpbtable(CMD_BLESSING_GIFTS_MODULE, CTS_GET_BLESSING_GIFTS_REWARD, wish);
}

void PrayMgr::openedRsp(const tutorial::BlessingGiftsPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    for (auto& gift : shares_)
        if (gift.uniqueid() == reply.uniqueid())
            gift = reply;
    dispatchModuleEvent({PrayEvent::Opened, reply.uniqueid()});
}

std::vector<tutorial::BlessingGiftsPB> PrayMgr::getShareList() const
{
    return {shares_.rbegin(), shares_.rend()};
}

int PrayMgr::giftsToTake() const
{
    const std::int64_t own = gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
    return int(std::ranges::count_if(shares_, [own](const auto& gift) {
        return std::ranges::none_of(gift.rewardlist(), [own](const auto& share) { return share.playerid() == own; });
    }));
}
