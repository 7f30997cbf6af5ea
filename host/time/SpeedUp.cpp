/*
 * Shortens a running countdown by spending speed-up items. The handler finds the countdown, takes
 * the items, moves the end and replies with the new times.
 */
#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <algorithm>

namespace {

constexpr std::int64_t mostAtOnce = 9999;

void speedUp(Request& request, const tutorial::SpeedUpPB& wish)
{
    tutorial::SpeedUpPB answer = wish;
    const auto countdown = due::find(request, wish.timeinfo().timeid());
    // A countdown can be shortened only if its kind has something to call when the end changes.
    if (!countdown || !DueKind::of(countdown->kind).changed)
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    const int item = wish.speeditem().objectid();
    const auto saved = ObjectLT::speedUpTimes().find(item);
    // 0 and negative counts become 1, and the upper bound keeps the product below small.
    const std::int64_t count = std::clamp<std::int64_t>(wish.count(), 1, mostAtOnce);
    // An unknown item is refused before anything is paid.
    if (saved == ObjectLT::speedUpTimes().end() || !Goods{request}.pay(item, static_cast<double>(count)))
        request.refuse(answer, ErrDefine::Err_Not_Enough);

    // Never earlier than now: with 100 seconds left, two items of 60 seconds end it at once.
    const HostTime end = std::max(request.now, countdown->end - std::chrono::seconds{saved->second * count});
    *answer.mutable_timeinfo() = due::info(request.now, countdown->begin, end, countdown->timeID, countdown->kind);
    due::moveEnd(request, *countdown, end);
    request.reply(answer);
}

const Feature speedUpFeature{"", {{{CMD_TIMEUPDATE_MODULE, CTS_TIME_SPEED_UP}, handle(speedUp)}}};

} // namespace
