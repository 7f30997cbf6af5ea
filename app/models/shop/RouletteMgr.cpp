#include "app/models/shop/RouletteMgr.h"

#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<RouletteMgr> starts;
const StartRequest first{StartStep::ChallengesAndBlessings, [] { gModuleMgr.sharedMgr<RouletteMgr>().RequestRouletteList(); }};

}

RouletteMgr::RouletteMgr(Svrconn& svrconn)
    : roulette_(svrconn, CMD_ROULETTE_MODULE, CTS_REQUEST_ROULETTE_LIST, STC_REQUEST_ROULETTE_LIST_BACK),
      spin_(svrconn, CMD_ROULETTE_MODULE, CTS_BEGIN_RAND_ROULETTE, STC_BEGIN_RAND_ROULETTE_BACK),
      reward_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_ROULETTE_REWARD, STC_GET_ROULETTE_REWARD_BACK),
      wheels_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_WHEELS_LIST, STC_GET_WHEELS_LIST_BACK),
      all_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_WHEEL_ALL_REWARD, STC_GET_WHEEL_ALL_REWARD_BACK),
      reset_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_WHEEL_RESET, STC_GET_WHEEL_RESET_BACK),
      draw_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_SINGLE_WHEEL, STC_GET_SINGLE_WHEEL_BACK),
      turn_(svrconn, CMD_ROULETTE_MODULE, CTS_GET_WHEEL_REWARD, STC_GET_WHEEL_REWARD_BACK)
{
    for (auto* const exchange : {&roulette_, &spin_, &reward_})
        coming_.push_back(exchange->came().connect([this, exchange](bool isRefused) { takeRoulette(*exchange, isRefused); }));
    for (auto* const exchange : {&wheels_, &all_, &reset_})
        coming_.push_back(exchange->came().connect([this, exchange](bool isRefused) { takeWheels(*exchange, isRefused); }));
    coming_.push_back(draw_.came().connect([this](bool isRefused) { takeWheel(draw_, isRefused, false); }));
    coming_.push_back(turn_.came().connect([this](bool isRefused) { takeWheel(turn_, isRefused, true); }));
}

void RouletteMgr::Refresh()
{
    shown_.reset();
    wheel_.reset();
}

void RouletteMgr::RequestStartRoulette(int kind)
{
    tutorial::RoulettePB wish;
    wish.set_rewardtype(kind);
    spin_.ask(wish);
}

void RouletteMgr::takeRoulette(const Exchange<tutorial::RoulettePB>& exchange, bool isRefused)
{
    if (!isRefused)
        shown_ = *exchange;
    dispatchModuleEvent({isRefused ? RouletteEvent::Refused : RouletteEvent::Roulette});
}

std::optional<tutorial::KeyValuePB> RouletteMgr::getNeedResource(int kind) const
{
    if (!shown_)
        return std::nullopt;
    return kind == SpinKind::RouletteEx ? shown_->excost() : shown_->basecost();
}

bool RouletteMgr::checkGoblinSign() const
{
    if (!shown_)
        return false;
    const auto& cost = shown_->basecost();
    return shown_->rewardflag() || gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(int(cost.key())) >= cost.value();
}

void RouletteMgr::takeWheels(const Exchange<tutorial::WheelPB>& exchange, bool isRefused)
{
    if (isRefused)
        return dispatchModuleEvent({RouletteEvent::Refused});
    wheel_ = *exchange;
    closing_ = engine::scheduler().clock().now() + std::chrono::seconds{wheel_->remainingtime()};
    dispatchModuleEvent({RouletteEvent::Wheels});
}

std::int64_t RouletteMgr::getWheelRemainingTime() const
{
    const auto left = closing_ - engine::scheduler().clock().now();
    return wheel_ ? std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count()) : 0;
}

// The drawn or turned wheel takes its place among the others.
void RouletteMgr::takeWheel(const Exchange<tutorial::SingleWheelPB>& exchange, bool isRefused, bool isTurned)
{
    if (isRefused || !wheel_)
        return dispatchModuleEvent({RouletteEvent::Refused});
    wheel_->set_id(exchange->index());
    for (auto& wheel : *wheel_->mutable_wheellist())
        if (wheel.index() == exchange->index())
            wheel = *exchange;
    if (isTurned)
        return dispatchModuleEvent({RouletteEvent::Turned, std::size_t(std::max(exchange->rewardindex(), 1) - 1)});
    wheel_->set_point(wheel_->point() + exchange->point());
    dispatchModuleEvent({RouletteEvent::Wheels});
}

const tutorial::SingleWheelPB* RouletteMgr::getSingeWheelData() const
{
    return wheel_ ? WheelLogic::getWheelDataByID(*wheel_, wheel_->id()) : nullptr;
}

namespace WheelLogic {

int GetWheelID(int allwheelNum, int selectedIndex, int wheelnumber, int wheelIndex)
{
    if (selectedIndex == 0)
        return wheelIndex % allwheelNum + 1;
    const int middle = (wheelnumber + 1) / 2;
    const int place = (selectedIndex - 1 + wheelIndex - middle) % allwheelNum;
    return (place + allwheelNum) % allwheelNum + 1;
}

const tutorial::SingleWheelPB* getWheelDataByID(const tutorial::WheelPB& wheels, int wheelID)
{
    const auto found = std::ranges::find(wheels.wheellist(), wheelID, &tutorial::SingleWheelPB::index);
    return found == wheels.wheellist().end() ? nullptr : &*found;
}

std::vector<const tutorial::SingleWheelPB*> sortWheelInfo(const tutorial::WheelPB& wheels)
{
    std::vector<const tutorial::SingleWheelPB*> sorted;
    for (const auto& wheel : wheels.wheellist())
        sorted.push_back(&wheel);
    std::ranges::sort(sorted, std::greater{}, [](const auto* wheel) { return std::pair{wheel->point(), wheel->index()}; });
    return sorted;
}

}
