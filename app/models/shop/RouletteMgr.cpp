/*
 * Keeps the host's last word on two games, the roulette and the wheels, and asks for the moves in
 * them. Roulette questions run through askRoulette and those about the whole set of wheels through
 * askWheels; both replace the state they hold. askWheel instead patches a single wheel into the
 * list that is there already, so it needs that list first. Each answer ends in a module event, and
 * a refusal leaves the state as it was.
 */
#include "app/models/shop/RouletteMgr.h"

#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<RouletteMgr> rouletteStarts;
const StartRequest firstRoulette{StartStep::ChallengesAndBlessings, [] { rouletteMgr().RequestRouletteList(); }};

}

void RouletteMgr::Refresh()
{
    shown_.reset();
    // closing_ keeps its old value, which does no harm: getWheelRemainingTime gives 0 as long as
    // wheel_ is empty.
    wheel_.reset();
}

void RouletteMgr::refused(int err)
{
    ErrHandle::Handle(err);
    dispatchModuleEvent({RouletteEvent::Refused});
}

void RouletteMgr::RequestRouletteList()
{
    askRoulette(CTS_REQUEST_ROULETTE_LIST);
}

void RouletteMgr::RequestStartRoulette(int kind)
{
    askRoulette(CTS_BEGIN_RAND_ROULETTE, kind);
}

void RouletteMgr::RequestGetReward()
{
    askRoulette(CTS_GET_ROULETTE_REWARD);
}

void RouletteMgr::askRoulette(int question, int kind)
{
    tutorial::RoulettePB wish;
    wish.set_rewardtype(kind);
    const auto show = [this](const tutorial::RoulettePB& roulette) {
        // Stored before the event goes out, since listeners read it through getRouletteData().
        shown_ = roulette;
        dispatchModuleEvent({RouletteEvent::Roulette});
    };
    CmdPB::ask<tutorial::RoulettePB>(CMD_ROULETTE_MODULE, question, wish, show, [this](const tutorial::RoulettePB& reply) { refused(reply.err()); });
}

std::optional<tutorial::KeyValuePB> RouletteMgr::getNeedResource(int kind) const
{
    if (!shown_)
        return std::nullopt;
    // Any kind other than RouletteEx gets the base cost.
    return kind == SpinKind::RouletteEx ? shown_->excost() : shown_->basecost();
}

bool RouletteMgr::checkGoblinSign() const
{
    if (!shown_)
        return false;
    const auto& cost = shown_->basecost();
    // With a cost of 3, holding 3 is enough; holding 2 gives true only if a reward waits.
    return shown_->rewardflag() || playerMgr().GetGoodsCount(int(cost.key())) >= cost.value();
}

void RouletteMgr::ReqGetWheelList()
{
    askWheels(CTS_GET_WHEELS_LIST);
}

void RouletteMgr::ReqCleanWheel()
{
    askWheels(CTS_GET_WHEEL_ALL_REWARD);
}

void RouletteMgr::ReqResetWheel()
{
    askWheels(CTS_GET_WHEEL_RESET);
}

void RouletteMgr::askWheels(int question)
{
    const auto show = [this](const tutorial::WheelPB& wheels) {
        wheel_ = wheels;
        // The host sends the seconds that remain. Turned into a moment on the scheduler's clock,
        // they run down without further questions: 90 received at 1000 s close at 1090 s.
        closing_ = engine::scheduler().clock().now() + std::chrono::seconds{wheels.remainingtime()};
        dispatchModuleEvent({RouletteEvent::Wheels});
    };
    CmdPB::ask<tutorial::WheelPB>(CMD_ROULETTE_MODULE, question, show, [this](const tutorial::WheelPB& reply) { refused(reply.err()); });
}

std::int64_t RouletteMgr::getWheelRemainingTime() const
{
    const auto left = closing_ - engine::scheduler().clock().now();
    // Rounds up, so 0.2 s left still counts as 1, and a moment gone by gives 0 rather than a
    // negative number.
    return wheel_ ? std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count()) : 0;
}

void RouletteMgr::ReqGetSingleWheel()
{
    askWheel(CTS_GET_SINGLE_WHEEL);
}

void RouletteMgr::ReqGetWheelReward()
{
    askWheel(CTS_GET_WHEEL_REWARD);
}

// The drawn or turned wheel takes its place among the others.
void RouletteMgr::askWheel(int question)
{
    const auto show = [this, question](const tutorial::SingleWheelPB& chosen) {
        // Refresh may have dropped the list while the question was under way. There is no place
        // for the wheel then, but the event still goes out so that nobody waits for it.
        if (!wheel_)
            return dispatchModuleEvent({RouletteEvent::Refused});
        // The answered wheel becomes the selected one, which getSingeWheelData looks up by this
        // id. If no wheel in the list has that index, the loop changes nothing and the lookup
        // finds nothing.
        wheel_->set_id(chosen.index());
        for (auto& wheel : *wheel_->mutable_wheellist())
            if (wheel.index() == chosen.index())
                wheel = chosen;
        // rewardindex counts from 1 and `place` from 0, so 3 becomes 2. A 0 is raised to 1 first,
        // because -1 as std::size_t would be a huge place.
        if (question == CTS_GET_WHEEL_REWARD)
            return dispatchModuleEvent({RouletteEvent::Turned, std::size_t(std::max(chosen.rewardindex(), 1) - 1)});
        wheel_->set_point(wheel_->point() + chosen.point());
        dispatchModuleEvent({RouletteEvent::Wheels});
    };
    CmdPB::ask<tutorial::SingleWheelPB>(CMD_ROULETTE_MODULE, question, show, [this](const tutorial::SingleWheelPB& reply) { refused(reply.err()); });
}

const tutorial::SingleWheelPB* RouletteMgr::getSingeWheelData() const
{
    return wheel_ ? WheelLogic::getWheelDataByID(*wheel_, wheel_->id()) : nullptr;
}

namespace WheelLogic {

// allwheelNum must not be 0, as it is the divisor throughout.
int GetWheelID(int allwheelNum, int selectedIndex, int wheelnumber, int wheelIndex)
{
    // Without a selection the slots run through the wheels from the first and begin again: of 8
    // wheels, slot 9 shows wheel 2.
    if (selectedIndex == 0)
        return wheelIndex % allwheelNum + 1;
    const int middle = (wheelnumber + 1) / 2;
    const int place = (selectedIndex - 1 + wheelIndex - middle) % allwheelNum;
    // % keeps the sign of its left side, so places before the first wheel come out negative.
    // Adding the number of wheels wraps them round: of 8 wheels, place -3 becomes 5, which is
    // wheel 6.
    return (place + allwheelNum) % allwheelNum + 1;
}

// The pointer reaches into `wheels` and is void once that message is replaced or dropped.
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
    // Equal points are settled by the higher index, which keeps the order the same from call to
    // call: wheels 1, 2 and 3 with 20, 50 and 50 points come out as 3, 2, 1.
    std::ranges::sort(sorted, std::greater{}, [](const auto* wheel) { return std::pair{wheel->point(), wheel->index()}; });
    return sorted;
}

}

RouletteMgr& rouletteMgr()
{
    return gModuleMgr.sharedMgr<RouletteMgr>();
}
