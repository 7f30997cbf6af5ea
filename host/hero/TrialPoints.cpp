/*
 * Keeps one player's count of trial points and answers requests to show or buy them. No timer adds
 * the points that come back: loadPoints works them out from the time passed whenever somebody
 * asks, and only keep writes the result down. Whoever changes the count therefore loads, alters
 * and keeps, in that order. Purchases, spending and gains through Goods end in tellPoints, which
 * reads the stored row again for the client.
 */
#include "host/hero/TrialPoints.h"

#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/vip/Vip.h"
#include "proto/SkillPB.pb.h"

#include <algorithm>
#include <cmath>

namespace {

struct Points {
    std::int64_t count = 0;
    HostTime since{};         // the next one has been on its way since then
    std::int64_t bought = 0;  // today: the price begins anew every day
    std::int64_t day = 0;
    HostTime lastBought{};
};

std::int64_t limitOf(const Request& request)
{
    return HeroLT::GetPveHeroLimitPointAddVip(vip::level(request), vip::isActive(request));
}

Points loadPoints(const Request& request)
{
    const std::int64_t limit = limitOf(request);
    // A player without a row starts with a full count, and nothing is written until the first
    // change.
    Points points{.count = limit, .since = request.now};
    if (auto row = request.db().query("SELECT count, since, bought, day, lastBought FROM trial_points WHERE player = ?", request.player); row.step())
        points = {.count = row.get<std::int64_t>(0),
                  .since = row.get<HostTime>(1),
                  .bought = row.get<std::int64_t>(2),
                  .day = row.get<std::int64_t>(3),
                  .lastBought = row.get<HostTime>(4)};
    // The day itself isn't updated in `points`; keep stamps the row with today. A row must pass
    // through here before it is kept, or yesterday's purchases would count as today's.
    if (points.day != players::dayOf(request.now))
        points.bought = 0;
    const HostTime span = HeroLT::GetPveHeroPointRefreshTime();
    // Only whole spans count, and no more than there is room for. The inner max matters when gains
    // have lifted the count above the limit: the room would be negative and take points away. With
    // a span of 10 minutes, a limit of 10, 7 points and 25 minutes gone, this is min(2, 3) = 2.
    const std::int64_t back = std::min((request.now - points.since) / span, std::max<std::int64_t>(0, limit - points.count));
    points.count += back;
    // The started span isn't lost: in the example above `since` moves on by 20 minutes and 5 stay
    // credited. At the limit it follows the present, so the wait for the next point begins when
    // one is spent, not while the count was full.
    points.since = points.count >= limit ? request.now : points.since + back * span;
    return points;
}

void keep(const Request& request, const Points& points)
{
    request.db().run("INSERT OR REPLACE INTO trial_points (player, count, since, bought, day, lastBought) VALUES (?, ?, ?, ?, ?, ?)", request.player,
                     points.count, points.since.count(), points.bought, players::dayOf(request.now), points.lastBought.count());
}

tutorial::RecoverSkillPointPB recordOf(const Request& request, const Points& points)
{
    tutorial::RecoverSkillPointPB record;
    record.set_buysum(points.bought);
    record.set_curpoint(points.count);
    record.set_lastbuytime(std::chrono::floor<std::chrono::seconds>(points.lastBought).count());
    const HostTime span = HeroLT::GetPveHeroPointRefreshTime();
    *record.mutable_recovertimeinfo() = due::info(request.now, points.since, points.since + span);
    // At the limit nothing is on its way, although the info above has just been worked out for a
    // whole span. So this has to come after it.
    if (points.count >= limitOf(request))
        record.mutable_recovertimeinfo()->set_remaining(0);
    return record;
}

tutorial::RecoverSkillPointPB present(const Request& request)
{
    return recordOf(request, loadPoints(request));
}

void tellPoints(Request& request)
{
    request.push(CMD_HERO_MODULE, answerOf(CTS_REQUEST_PVESKILLPOINT_DATA), present(request));
}

void change(Request& request, std::int64_t count)
{
    Points points = loadPoints(request);
    // No cap here, which is what lets gains go beyond the limit; loadPoints then adds nothing
    // until the count has fallen below it.
    points.count += count;
    keep(request, points);
    Goods{request}.tellAfterwards(tellPoints);
}

void buy(Request& request)
{
    Points points = loadPoints(request);
    // The price depends on how many purchases were made today, so the first asks for that of
    // number 1. No return follows the refusal: the lines below count on refuse to end the request.
    if (!Goods{request}.pay(objectCateID::GOLD, HeroLT::GetPveHeroPointBuyMoney(static_cast<int>(points.bought) + 1)))
        request.refuse(recordOf(request, points), ErrDefine::Err_Gold);
    points.count += HeroLT::GetPveHeroPointBuyNum();
    // Counts purchases, not points, as the next price is looked up by it.
    ++points.bought;
    points.lastBought = request.now;
    keep(request, points);
    Goods{request}.tellAfterwards(tellPoints);
    request.reply(recordOf(request, points));
}

void gainPoints(Request& request, Goods& goods, ObjectId object, double count)
{
    // Halves are rounded away from zero, so 2.5 gives 3. A negative count takes points, and then
    // only the new total is told, without news of a reward.
    change(request, std::llround(count));
    if (count <= 0)
        return;
    tutorial::UpdadeSkillPointPB news;
    auto* const gain = news.add_reward();
    gain->set_key(object.ObjectID);
    gain->set_value(std::llround(count));
    news.set_systemcate(goods.source());
    request.push(CMD_HERO_MODULE, STC_UPDATE_PVESKILLPOINT_TOCLIENT, news);
}
const GoodsKind pointGoods{objectCateID::PVE_HERO_SKILL_POINT, gainPoints};

const Feature trialPointFeature{
    R"(
    CREATE TABLE IF NOT EXISTS trial_points (
        player INTEGER PRIMARY KEY,
        count INTEGER NOT NULL,
        since INTEGER NOT NULL,
        bought INTEGER NOT NULL,
        day INTEGER NOT NULL,
        lastBought INTEGER NOT NULL);
)",
    {{{CMD_HERO_MODULE, CTS_REQUEST_PVESKILLPOINT_DATA}, handle(present)},
     {{CMD_HERO_MODULE, CTS_BUY_PVESKILLPOINT}, handle<tutorial::RecoverSkillPointPB>(buy)}}};

} // namespace

namespace trialPoints {

std::int64_t owned(const Request& request)
{
    // Includes points that have come back since the row was last written.
    return loadPoints(request).count;
}

void use(Request& request, std::int64_t count)
{
    change(request, -count);
}

void gain(Request& request, std::int64_t count)
{
    change(request, count);
}

}
