/*
 * Keeps the stamina of heroes and troops, and the daily counters that limit or price how it is
 * refilled. The heroes' store grows by a timer that starts anew while the store is below a limit
 * set by the castle level; the troops' store is topped up by the first beginDay of a day.
 * Purchases, meals and that morning fill share the table stamina_day, read through doneToday and
 * written through note. Handlers therefore check doneToday first and call note once the thing is
 * granted.
 */
#include "host/trials/Stamina.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/vip/Vip.h"
#include "proto/ZoneChapter.pb.h"

#include <algorithm>

using namespace objectCateID;

namespace {

constexpr int staminaGrows = HostDueKind::StaminaGrows;

// What happens once a day or a few times, by its name: a purchase, a meal, the morning.
enum Daily : int { HeroPurchase = 100, TroopPurchase, Morning };  // meals have their own numbers

// The day is part of the condition, so a row left from an earlier day counts as 0 and no nightly
// reset is needed. Meals pass their Index as what, so an Index from 100 to 102 would collide with
// the values of Daily.
int doneToday(const Request& request, int what)
{
    return request.db()
        .value<int>("SELECT times FROM stamina_day WHERE player = ? AND what = ? AND day = ?", request.player, what, players::dayOf(request.now))
        .value_or(0);
}

void note(const Request& request, int what)
{
    // On a new day this starts again at 1, and the REPLACE below overwrites the old day's row.
    const int times = doneToday(request, what) + 1;
    request.db().run("INSERT OR REPLACE INTO stamina_day (player, what, day, times) VALUES (?, ?, ?, ?)", request.player, what,
                     players::dayOf(request.now), times);
}

int mostByItself(const Request& request)
{
    return WorldMapLT::GetPVEVitalityMaxNum(HostCity{request}.castleLevel());
}

// Starts the growth timer unless one is running or the store has reached its limit. The check for
// a running timer makes it harmless to call this after any change; without it several timers would
// grow the store at once.
void growOn(const Request& request)
{
    if (Goods{request}.ownedCount(PVE_HERO_VITALITY) < mostByItself(request) && !due::findKind(request, staminaGrows))
        due::begin(request, staminaGrows, std::chrono::seconds{WorldMapLT::GetPVEVitalityTimeVal()});
}

// One point after the other, also for who is away.
const DueKind growing(staminaGrows, [](Request& request, const Due&) {
    Goods goods{request};
    // Purchases and meals may have filled the store while the timer ran. Then nothing is added,
    // and growOn starts no new timer.
    if (goods.ownedCount(PVE_HERO_VITALITY) < mostByItself(request))
        goods.change(PVE_HERO_VITALITY, WorldMapLT::GetPVEVitalityNum());
    growOn(request);
});

// Spending heroes' stamina can bring the store below its limit, so a change made here also sets
// the timer going again.
const GoodsKind kind(PVE_HERO_VITALITY, [](Request& request, Goods& goods, ObjectId object, double count) {
    goods.changePlain(object, count);
    growOn(request);
});

// A higher castle holds more.
const BuildingRisen staminaRisen{[](Request& request, ObjectId, int) { growOn(request); }};

void tellGrowth(Request& request)
{
    // Without a running timer the answer is an empty TimeInfoPB.
    const auto next = due::findKind(request, staminaGrows);
    request.reply(next ? next->info(request.now) : tutorial::TimeInfoPB{});
}

// Shared by both purchases. The caller works out the price and the permission beforehand, so the
// price still belongs to the purchase being made and not to the one after it. The limit is checked
// before paying, and note comes after it, so a refused purchase is not counted.
void buy(Request& request, int what, int object, int amount, const stamina::Purchases& purchases, bool isAllowed)
{
    if (!isAllowed)
        request.refuse(ErrDefine::Err_Arena_ChallengeCount_Buy_LimitCount);
    if (!Goods{request}.pay(GOLD, purchases.price))
        request.refuse(ErrDefine::Err_Gold);
    note(request, what);
    Goods{request}.change(object, amount);
    request.reply(tutorial::TrialPurchasePB{});
}

void buyForHeroes(Request& request)
{
    const auto purchases = stamina::heroPurchases(request);
    // With a limit of 3 for the VIP level, purchases pass while made is 0, 1 or 2.
    buy(request, HeroPurchase, PVE_HERO_VITALITY, WorldMapLT::GetPVEVitalitySingleNum(), purchases,
        vip::isActive(request) && purchases.made < WorldMapLT::GetPVEVitalityBuyMax().value(vip::level(request)));
}

void buyForTroops(Request& request)
{
    // The morning fill must come before the stock is compared with the maximum, or yesterday's low
    // stock would allow a purchase today. The number of purchases raises the price but is no limit
    // here; a portion bought just below the maximum may go beyond it.
    stamina::beginDay(request);
    buy(request, TroopPurchase, Vitality, WorldMapLT::GetBuyValue().value_or(0), stamina::troopPurchases(request),
        Goods{request}.ownedCount(Vitality) < WholeDefine::MAX_Vitality);
}

int stateOf(const Request& request, const FreeVitalityWindow& meal)
{
    // Seconds since midnight by the clock of request.now. Both ends belong to the window: with
    // 43200 to 50400, second 43199 is too early, 50400 can still be claimed and 50401 is expired.
    const auto second = std::chrono::floor<std::chrono::seconds>(request.now - std::chrono::floor<std::chrono::days>(request.now)).count();
    if (doneToday(request, meal.Index))
        return RewardState::RewardState_Claimed;
    if (second < meal.beginSecond)
        return RewardState::RewardState_UncliamedTime;
    return second <= meal.endSecond ? RewardState::RewardState_Uncliamed : RewardState::RewardState_Expired;
}

tutorial::FreePVEHeroVitalityReward meals(const Request& request)
{
    tutorial::FreePVEHeroVitalityReward answer;
    for (const FreeVitalityWindow& meal : WorldMapLT::L_FreePVEHeroVitalityReward()) {
        auto& state = *answer.add_state();
        state.set_key(meal.Index);
        state.set_value(stateOf(request, meal));
    }
    return answer;
}

void eat(Request& request, const tutorial::FreePVEHeroVitalityReward& wish)
{
    const auto& all = WorldMapLT::L_FreePVEHeroVitalityReward();
    const auto meal = std::ranges::find(all, wish.index(), &FreeVitalityWindow::Index);
    // The end check must stand first, since an unknown index has no meal to look at. The refusal
    // carries the states of all meals, and the code below relies on refuse leaving the handler.
    if (meal == all.end() || stateOf(request, *meal) != RewardState::RewardState_Uncliamed) {
        auto answer = meals(request);
        answer.set_index(wish.index());
        request.refuse(answer, ErrDefine::Err_CanNot_Receive);
    }
    // Noted before the answer is built, so that meals already shows this one as claimed.
    note(request, meal->Index);
    Goods{request}.gain(meal->Reward);
    auto answer = meals(request);
    answer.set_index(wish.index());
    request.reply(answer);
}

void fill(Request& request)
{
    // This adds a whole store instead of topping one up, so it is meant for a player without a row
    // in stamina_day. The beginDay that follows writes such a row, which keeps the morning notice
    // from filling again.
    Goods{request}.change(PVE_HERO_VITALITY, mostByItself(request));
    stamina::beginDay(request);
}

// Whoever is older than the trials begins with a full store, too. The game asks for all that he owns after this.
const EntryNotice morning{[](Request& request) {
    // A row of any day will do, as rows are overwritten but not deleted here.
    auto row = request.db().query("SELECT 1 FROM stamina_day WHERE player = ?", request.player);
    const bool isKnown = row.step();
    if (isKnown)
        stamina::beginDay(request);
    else
        fill(request);
}};

const Feature staminaFeature{
    R"(
    CREATE TABLE IF NOT EXISTS stamina_day (
        player INTEGER NOT NULL,
        what INTEGER NOT NULL,
        day INTEGER NOT NULL,
        times INTEGER NOT NULL,
        PRIMARY KEY (player, what)) WITHOUT ROWID;
)",
    {{{CMD_GAME_ZONEBATTLE, CTS_BUY_PVEHERO_VITALITY}, handle<tutorial::TrialPurchasePB>(buyForHeroes)},
     {{CMD_GAME_ZONEBATTLE, CTS_BUY_VITALITY}, handle<tutorial::TrialPurchasePB>(buyForTroops)},
     {{CMD_GAME_ZONEBATTLE, CTS_GET_FREE_PVEHEROVITALITY}, handle(meals)},
     {{CMD_GAME_ZONEBATTLE, CTS_CLAIM_FREE_PVEHEROVITALITY_REWARD}, handle(eat)},
     {{CMD_GAME_ZONEBATTLE, CTS_PVEHEROVITALITY_TIMEINFO}, handle<tutorial::TimeInfoPB>(tellGrowth)}},
    fill};

} // namespace

stamina::Purchases stamina::heroPurchases(const Request& request)
{
    const int made = doneToday(request, HeroPurchase);
    // The price list is keyed by the number of the purchase, counted from 1: after two purchases
    // the next price is at key 3.
    return {made, int(WorldMapLT::GetPVEVitalityMoney().value(made + 1))};
}

// A portion of the troops costs a fifth of what one of the heroes does.
stamina::Purchases stamina::troopPurchases(const Request& request)
{
    const int made = doneToday(request, TroopPurchase);
    const PairList& prices = WorldMapLT::GetPVEVitalityMoney();
    // Past the end of the list the last key stays in force: with ten prices, the eleventh purchase
    // costs as much as the tenth. The division is one of whole numbers, so 104 becomes 20.
    return {made, int(prices.value(std::min(made + 1, int(prices.size())))) / 5};
}

void stamina::beginDay(Request& request)
{
    if (doneToday(request, Morning))
        return;
    note(request, Morning);
    Goods goods{request};
    // Tops up without taking anything away. If the maximum were 100, a stock of 30 would gain 70
    // and a stock of 120 would stay as it is.
    goods.change(Vitality, std::max(0.0, WholeDefine::MAX_Vitality - goods.ownedCount(Vitality)));
}
