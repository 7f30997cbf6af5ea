/*
 * Answers what a player asks of the arena outside a fight: his standing, another fight for gold,
 * an end to his rest, new goods in the shop and the list of prizes. Most handlers fetch the
 * fighter with enrolled and reply with baseData, so that the screen gets the whole state again.
 * The nightly prize runs as a due that starts its own successor and sends the reward by mail.
 */
#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/arena/Ladder.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/mail/PostOffice.h"
#include "host/shop/Shops.h"

#include <algorithm>

using arena::Fighter;

// What the arena gives and takes: fights, rest, goods, and the prizes of each night.
namespace {

// In Arena_Money. renewShop takes it and baseData shows it, so both must use this one constant.
constexpr int renewalPrice = 50;

struct RankRewardRow {
    int Min, Max;
    PairList Reward;

    static RankRewardRow read(const TableRow& row) { return {row.integer("Min"), row.integer("Max"), row.pairs("Reward")}; }
};
const std::vector<RankRewardRow>& rankRewards()
{
    // The table is read at the first call and kept from then on.
    static const auto rows = readRows<RankRewardRow>("L_ArenaRankReward");
    return rows;
}

void askBaseData(Request& request)
{
    const Fighter fighter = arena::enrolled(request);
    request.reply(arena::baseData(request, fighter));
}

void buyFight(Request& request)
{
    Fighter fighter = arena::enrolled(request);
    const ArenaBaseDataRow& rule = arena::rules(request);
    // The limit is tested before any gold is taken. The lines after a refusal rely on refuse not
    // returning: otherwise the fight would be counted unpaid.
    if (fighter.bought >= rule.BuyChallengeLimitCount)
        request.refuse(arena::baseData(request, fighter), ErrDefine::Err_Arena_ChallengeCount_Buy_LimitCount);
    if (!Goods{request}.pay(objectCateID::GOLD, rule.BuyChallengeCountNeedMoney))
        request.refuse(arena::baseData(request, fighter), ErrDefine::Err_Gold);
    ++fighter.bought;
    arena::keep(request, fighter);
    request.reply(arena::baseData(request, fighter));
}

void restAtOnce(Request& request)
{
    const auto rest = due::findKind(request, HostDueKind::ArenaRest);
    // Nothing is paid where no rest is running; the player then simply gets the same empty answer.
    if (rest && !Goods{request}.pay(objectCateID::GOLD, arena::rules(request).ClearCoolTimeCost))
        request.refuse(ErrDefine::Err_Gold);
    if (rest)
        due::drop(request, rest->timeID);
    request.reply(tutorial::TimeInfoPB{});
}
// A rest that ends by itself is told with the same empty time that restAtOnce replies with.
const DueKind rested(HostDueKind::ArenaRest, [](Request& request, const Due&) {
    request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, STC_ARENA_COOLDOWN_TIME, tutorial::TimeInfoPB{});
});

void renewShop(Request& request)
{
    const Fighter fighter = arena::enrolled(request);
    if (!Goods{request}.pay(objectCateID::Arena_Money, renewalPrice))
        request.refuse(arena::baseData(request, fighter), ErrDefine::Err_Not_Enough);
    // Stands after the payment, so a player who can't pay keeps the goods he was shown.
    shops::restock(request, objectCateID::SHOP_ARENA);
    request.reply(arena::baseData(request, fighter));
}

void askRewards(Request& request, const tutorial::RankRewardListPB&)
{
    tutorial::RankRewardListPB list;
    list.set_rank(arena::enrolled(request).rank);
    for (const RankRewardRow& row : rankRewards()) {
        auto& reward = *list.add_rankreward();
        reward.mutable_mrangepb()->set_min(row.Min);
        reward.mutable_mrangepb()->set_max(row.Max);
        addPairs(*reward.mutable_reward(), row.Reward);
    }
    request.reply(list);
}

const DueKind prize(HostDueKind::ArenaPrize, [](Request& request, const Due&) {
    // The next night's prize is begun first, so that the early return below can't break the chain.
    // It also goes on for players who have no place in the arena.
    due::begin(request, HostDueKind::ArenaPrize, arena::untilMidnight(request));
    // Unlike the handlers, this only looks: nobody is enrolled by the passing of a night.
    const auto fighter = arena::find(request);
    if (fighter)  // a new day's fights
        request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, answerOf(CTS_ARENA_DATA_REQUEST), arena::baseData(request, *fighter));
    const auto& rows = rankRewards();
    const auto row =
        std::ranges::find_if(rows, [&](const RankRewardRow& each) { return fighter && each.Min <= fighter->rank && fighter->rank <= each.Max; });
    if (row == rows.end())
        return;
    tutorial::Mail letter;
    letter.mutable_rankinfo()->set_ranking(fighter->rank);
    // The reward goes into the letter twice, once beside the rank and once as its items.
    addPairs(*letter.mutable_rankinfo()->mutable_reward(), row->Reward);
    addPairs(*letter.mutable_item(), row->Reward);
    mail::send(request, request.player, MessageType::MAIL_ARENA_DAILY_RANKREWARD, letter);
});

const Feature arenaFeature{
    "",
    {{{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_DATA_REQUEST}, handle<tutorial::ArenaPlayerBaseData>(askBaseData)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ADD_ARENA_COUNT}, handle<tutorial::ArenaPlayerBaseData>(buyFight)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_COOL_CLEAR}, handle<tutorial::TimeInfoPB>(restAtOnce)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_REQUEST_REFRESHSHOP}, handle<tutorial::ArenaPlayerBaseData>(renewShop)},
     {{CMD_GAME_ARENA_MODULE, CTS_ARENA_REWARDINFO_REQUEST}, handle(askRewards)}}};

} // namespace

// Gathers the fighter's state with what is derived at this moment: the fights left, a running rest
// and the time until midnight. The cooldown is set only while he rests. Callers who changed the
// fighter must pass the changed one, since his purchases and teams are taken from the argument.
tutorial::ArenaPlayerBaseData arena::baseData(const Request& request, const Fighter& fighter)
{
    tutorial::ArenaPlayerBaseData data;
    data.set_challengecount(arena::fightsLeft(request, fighter));
    // Carries how many fights he has bought, not the limit, which stays in the rules.
    data.set_buychallengecountlimitcount(fighter.bought);
    if (const auto rest = due::findKind(request, HostDueKind::ArenaRest))
        *data.mutable_cooldowntimeinfo() = rest->info(request.now);
    *data.mutable_refreshshoptimeinfo() = due::info(request.now, request.now, request.now + arena::untilMidnight(request));
    auto& price = *data.add_refreshcond();
    price.set_key(objectCateID::Arena_Money);
    price.set_value(renewalPrice);
    *data.mutable_heroformations() = fighter.teams;
    return data;
}
