/*
 * Holds the current prayer with its timer and the gifts of friends, and turns the host's replies
 * into events for the screens and the time queue. Accepted prayer replies pass through
 * takePrayer(), which replaces the data and the time together before any event goes out, so
 * listeners read the new state. Gift replies touch only the gift list. Both are requested at the
 * game's start.
 */
#include "app/models/shop/PrayMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/QueueJobs.h"
#include "app/models/time/TimeQueueMgr.h"

#include <algorithm>
#include <cmath>

namespace {

// Used at the start and again when the host reports a new gift, so both ask for the same range.
constexpr int mostGifts = 50;

const ModuleMgr::StartsWithGame<PrayMgr> prayersStart;
const TimeQueueMgr::Owns<PrayMgr> owns{{QueueType::MoonBayProQue}};
// Offers one job while the prayer's time runs, and none otherwise.
const QueueJobs praying(QueueType::MoonBayProQue, [] {
    const TimeInfoPtr time = prayMgr().getPrayTimeInfo();
    return isRunning(time) ? std::vector<QueueJob>{{.timeInfo = time}} : std::vector<QueueJob>{};
});
const StartRequest firstPrayers(StartStep::ChallengesAndBlessings, [] {
    prayMgr().sendBlessingGiftsList(1, mostGifts);
    prayMgr().getPrayList();
});

}

PrayMgr::PrayMgr(Svrconn& svrconn)
{
    // The first entry receives the answer to getPrayList(), which passes no callback itself. The
    // second takes nothing from the message and just fetches the gifts again.
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_HERO_MODULE, answerOf(CTS_GET_MOONBAY_PRAY_DATALIST), this, &PrayMgr::updatePrayer},
        {CMD_BLESSING_GIFTS_MODULE, STC_NEW_BLESSING_GIFTS, [this](CommandMessage&) { sendBlessingGiftsList(1, mostGifts); }},
    });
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
    CmdPB::ask(CMD_HERO_MODULE, CTS_GET_MOONBAY_PRAY_DATALIST);
}

void PrayMgr::RequestPray(ObjectId hero, int activityID)
{
    tutorial::PrayPB wish;
    setObjectId(wish.mutable_heroid(), hero);
    wish.mutable_prayid()->set_objectid(activityID);
    const auto begin = [this](const std::shared_ptr<tutorial::MoonBayDataListPB>& reply) {
        // Must come first: the queue event below needs the running state and the ID of the new
        // time.
        takePrayer(reply);
        if (isRunning(time_))
            timeQueueMgr().dispatchQueueEvent(OperateType::ADD, QueueType::MoonBayProQue, time_->timeid());
        screens().playSound(Sound::PRAY);
        dispatchModuleEvent({PrayEvent::Prayer});
    };
    CmdPB::ask<tutorial::MoonBayDataListPB>(CMD_HERO_MODULE, CTS_REQUEST_PRAY, wish, begin, [this](const tutorial::MoonBayDataListPB& reply) {
        refused(reply);
    });
}

void PrayMgr::getPrayReward()
{
    tutorial::PrayPB wish;
    // Without a prayer the request still goes out, with no ID in it.
    if (const auto* const running = prayer())
        *wish.mutable_prayid() = running->prayid();
    const auto end = [this](const std::shared_ptr<tutorial::MoonBayDataListPB>& reply) {
        // The toast must be made before takePrayer(), because `done` points into the data that the
        // reply replaces.
        if (const auto* const done = prayer(); done && done->reward_size() > 0) {
            const HeroItem* const hero = heroMgr().GetHeroItemByID(toObjectId(done->heroid()));
            screens().showToast({.type = InfoType::PrayExp,
                                 .objectID = done->heroid().objectid(),
                                 .value = experienceOf(done->reward(0).value()),
                                 .name = hero ? hero->name() : std::string{}});
        }
        takePrayer(reply);
        dispatchModuleEvent({PrayEvent::Prayer});
    };
    CmdPB::ask<tutorial::MoonBayDataListPB>(CMD_HERO_MODULE, CTS_GET_PRAY_REWARD, wish, end, [this](const tutorial::MoonBayDataListPB& reply) {
        refused(reply);
    });
}

std::int64_t PrayMgr::experienceOf(double exp)
{
    // A reward of 100 with an addition of 0.25 comes to 125, rounded to the nearest whole number.
    return std::llround(exp * (1 + buffMgr().GetAdditionPercentage(PropertyAdditionID::HeroExpAdd)));
}

const tutorial::MoonBayPrayPB* PrayMgr::prayer() const
{
    // The pointer leads into data_, so it mustn't be kept across takePrayer() or Refresh().
    return data_ && data_->praylist().pray_size() > 0 ? &data_->praylist().pray(0) : nullptr;
}

// Leaves data and time untouched. Listeners still get an event, so that a screen can react to the
// refusal.
void PrayMgr::refused(const tutorial::MoonBayDataListPB& reply)
{
    ErrHandle::Handle(
        reply.err(),
        {{ErrDefine::Err_Pray_ID, "pray_err_id"},
         {ErrDefine::Err_Pray_Cond, "pray_err_cond"},
         {ErrDefine::Err_Pray_Queue_Full, "pray_err_queue_full"},
         {ErrDefine::Err_Pray_Time, "pray_err_time"},
         {ErrDefine::Err_Not_Hero, "pray_err_hero"},
         {ErrDefine::Err_CanNot_Receive, "pray_err_receive"},
         {ErrDefine::Err_Not_Claimed_Reward, "pray_err_claimed_reward"}});
    dispatchModuleEvent({PrayEvent::Refused});
}

void PrayMgr::takePrayer(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    data_ = reply;
    const bool isThere = prayer() != nullptr;
    // The time lies inside the reply, so the pointer holds the reply as its owner and stays valid
    // after data_ is replaced. The check comes first because an empty list has no element 0.
    const TimeInfoPtr pushed = isThere ? TimeInfoPtr{reply, reply->mutable_praylist()->mutable_pray(0)->mutable_timeinfo()} : nullptr;
    follow(time_, pushed);
    if (isRunning(time_))
        timer_.start(time_);
    else
        timer_.removeTime();
}

void PrayMgr::updatePrayer(const std::shared_ptr<tutorial::MoonBayDataListPB>& reply)
{
    if (reply->err() != ErrDefine::Err_None)
        return refused(*reply);
    // Remembered because takePrayer() may leave no time at all, and the REMOVE event must still
    // name the one that ended. With no time before or after, the ID is 0 and no event is sent.
    const std::int64_t before = time_ ? time_->timeid() : 0;
    takePrayer(reply);
    if (const std::int64_t timeID = time_ ? time_->timeid() : before)
        timeQueueMgr().dispatchQueueEvent(isRunning(time_) ? OperateType::CHANGE : OperateType::REMOVE, QueueType::MoonBayProQue, timeID);
    dispatchModuleEvent({PrayEvent::Prayer});
}

// `timeInfo` mustn't be null: its ID names the queue entry even when the prayer has ended.
void PrayMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    follow(time_, timeInfo);
    if (isRunning(time_))
        timer_.start(time_);
    timeQueueMgr().dispatchQueueEvent(isRunning(time_) ? OperateType::CHANGE : OperateType::REMOVE, QueueType::MoonBayProQue, timeInfo->timeid());
}

void PrayMgr::sendBlessingGiftsList(int start, int stop)
{
    tutorial::BlessingGiftsListPB wish;
    wish.set_start(start);
    wish.set_stop(stop);
    CmdPB::ask<tutorial::BlessingGiftsListPB>(
        CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST, wish, [this](const tutorial::BlessingGiftsListPB& gifts) {
            // Replaces the whole list, so gifts outside the requested range are gone from it.
            shares_.assign(gifts.giftslist().begin(), gifts.giftslist().end());
            dispatchModuleEvent({PrayEvent::Gifts});
        });
}

void PrayMgr::sendGetShareReward(std::int64_t uniqueID)
{
    tutorial::BlessingGiftsPB wish;
    wish.set_uniqueid(uniqueID);
    const auto take = [this](const tutorial::BlessingGiftsPB& opened) {
        // The opened gift takes the place of its older copy, found by its unique ID. If it is no
        // longer in the list nothing is added, but the event is sent all the same.
        for (auto& gift : shares_)
            if (gift.uniqueid() == opened.uniqueid())
                gift = opened;
        dispatchModuleEvent({PrayEvent::Opened, opened.uniqueid()});
    };
    CmdPB::ask<tutorial::BlessingGiftsPB>(CMD_BLESSING_GIFTS_MODULE, CTS_GET_BLESSING_GIFTS_REWARD, wish, take);
}

std::vector<tutorial::BlessingGiftsPB> PrayMgr::getShareList() const
{
    // A copy in reverse, so changes to it don't reach shares_.
    return {shares_.rbegin(), shares_.rend()};
}

int PrayMgr::giftsToTake() const
{
    const std::int64_t own = playerMgr().GetPlayerid();
    return int(std::ranges::count_if(shares_, [own](const auto& gift) {
        // A gift counts while no share in it bears the player's ID, so one that nobody has opened
        // counts too.
        return std::ranges::none_of(gift.rewardlist(), [own](const auto& share) { return share.playerid() == own; });
    }));
}

PrayMgr& prayMgr()
{
    return gModuleMgr.sharedMgr<PrayMgr>();
}
