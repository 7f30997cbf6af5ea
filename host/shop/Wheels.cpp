/*
 * While the calendar has an occasion for it, a player pays gold to have a wheel drawn, then pays
 * for single prizes on it or for all that are left at once. Requests that change something load
 * his one row with stateOf, alter the copy and write it back whole with keep. The row names its
 * occasion, so one from an earlier occasion counts as blank. A new draw or putBack clears the
 * wheel's won prizes, while the points go on growing through the occasion.
 */
#include "host/shop/Wheels.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "proto/RoulettePB.pb.h"

namespace {

using tutorial::SingleWheelPB;
using tutorial::WheelPB;
using namespace wheels;

struct WheelState {
    int wheel = 0;  // none
    int won = 0;    // a bit for each prize
    std::int64_t points = 0;
};

// A player without a row for this occasion gets the defaults: no wheel, nothing won, and points
// from 0 again.
WheelState stateOf(const Request& request, const Occasion& visit)
{
    auto row = request.db().query("SELECT wheel, won, points FROM wheel WHERE player = ? AND occasion = ?", request.player, visit.id);
    return row.step() ? WheelState{.wheel = row.get<int>(0), .won = row.get<int>(1), .points = row.get<std::int64_t>(2)} : WheelState{};
}

// The primary key is the player alone, so this also overwrites what was left from an earlier
// occasion.
void keep(const Request& request, const Occasion& visit, const WheelState& state)
{
    request.db().run("INSERT OR REPLACE INTO wheel (player, occasion, wheel, won, points) VALUES (?, ?, ?, ?, ?)", request.player, visit.id,
                     state.wheel, state.won, state.points);
}

// With won = 5, binary 101, the places 0 and 2 are won and place 1 is not.
bool isWon(const WheelState& state, std::size_t place)
{
    return (state.won >> place & 1) != 0;
}

int prizesLeft(const WheelRow& row, const WheelState& state)
{
    int left = 0;
    for (std::size_t i = 0; i < row.Reward.size(); ++i)
        left += !isWon(state, i);
    return left;
}

// As much of the whole price as there is left of the prizes.
int costOfAll(const WheelRow& row, const WheelState& state)
{
    // Multiplied before it is divided, as whole numbers lose their fraction: with AllCost 95 and 3
    // of 10 prizes left it is 285 / 10 = 28, while 95 / 10 * 3 would give 27.
    return row.AllCost * prizesLeft(row, state) / static_cast<int>(row.Reward.size());
}

void fillGold(tutorial::KeyValuePB& price, int gold)
{
    price.set_key(objectCateID::GOLD);
    price.set_value(gold);
}

SingleWheelPB wheelRecord(const WheelRow& row, const WheelState& state)
{
    // The won bits belong to the wheel in hand. Any other wheel is shown untouched and at its full
    // price.
    const WheelState own = state.wheel == row.WheelID ? state : WheelState{};
    SingleWheelPB wheel;
    wheel.set_index(row.WheelID);
    wheel.set_point(row.Point);
    fillGold(*wheel.mutable_cost(), row.Cost);
    fillGold(*wheel.mutable_allcost(), costOfAll(row, own));
    for (std::size_t i = 0; i < row.Reward.size(); ++i) {
        auto& prize = *wheel.add_wheelrewardlist();
        prize.mutable_reward()->set_key(row.Reward[i].key);
        prize.mutable_reward()->set_value(static_cast<std::int64_t>(row.Reward[i].value));
        prize.set_rewardflag(isWon(own, i));
    }
    return wheel;
}

// Without an occasion the answer is an empty message, not a refusal.
WheelPB wheelRecord(const Request& request)
{
    WheelPB answer;
    const auto visit = calendar::current(Season::GoblinWheel, request.now);
    if (!visit)
        return answer;
    const WheelState state = stateOf(request, *visit);
    answer.set_id(state.wheel);
    answer.set_point(state.points);
    answer.set_remainingtime(visit->info(request.now).remaining());
    fillGold(*answer.mutable_wheelcost(), drawCost);
    for (const WheelRow& row : all().rows())
        *answer.add_wheellist() = wheelRecord(row, state);
    return answer;
}

// For requests that change something: here a missing occasion is refused. The dereference relies
// on refuse not coming back.
Occasion visitNow(const Request& request)
{
    const auto visit = calendar::current(Season::GoblinWheel, request.now);
    if (!visit)
        request.refuse(ErrDefine::Err_Shop_Close);
    return *visit;
}

void drawWheel(Request& request)
{
    const Occasion visit = visitNow(request);
    WheelState state = stateOf(request, visit);
    std::vector<double> weights;
    // The wheel in hand weighs 0, so that the gold brings another one. The rest weigh less the
    // more points they give: 4 points weigh 0.25 against 1 for a single point. Point must not be
    // 0, or the weight would be infinite.
    for (const WheelRow& row : all().rows())
        weights.push_back(row.WheelID == state.wheel ? 0 : 1.0 / row.Point);
    if (!Goods{request}.pay(objectCateID::GOLD, drawCost))
        request.refuse(ErrDefine::Err_Gold);
    const WheelRow& row = all().rows()[chance::drawn(weights)];
    // The won bits start at 0, since the old ones meant places on another wheel. Prizes not yet
    // won there are given up.
    state = {row.WheelID, 0, state.points + row.Point};
    keep(request, visit, state);
    request.reply(wheelRecord(row, state));
}

// Wheel 0 isn't in the table, whose ids start from 1, so a player without a wheel is refused just
// like one who has emptied his. The row returned lives in the static table and outlasts the
// request.
const WheelRow& wheelWithPrizes(const Request& request, const WheelState& state)
{
    const WheelRow* const row = all().find(state.wheel);
    if (!row || prizesLeft(*row, state) == 0)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    return *row;
}

void turnWheel(Request& request)
{
    const Occasion visit = visitNow(request);
    WheelState state = stateOf(request, visit);
    const WheelRow& row = wheelWithPrizes(request, state);
    Goods goods{request, SystemCate::WheelSys};
    if (!goods.pay(objectCateID::GOLD, row.Cost))
        request.refuse(ErrDefine::Err_Gold);
    std::vector<double> weights;
    // Won prizes weigh 0. wheelWithPrizes has made sure that at least one place is still to be
    // won.
    for (std::size_t i = 0; i < row.Reward.size(); ++i)
        weights.push_back(isWon(state, i) ? 0 : row.Reward[i].rate);
    const std::size_t place = chance::drawn(weights);
    state.won |= 1 << place;
    keep(request, visit, state);
    goods.change(row.Reward[place].key, row.Reward[place].value);
    SingleWheelPB answer = wheelRecord(row, state);
    // The client's index counts from 1: place 3 is sent as 4.
    answer.set_rewardindex(static_cast<int>(place) + 1);
    request.reply(answer);
}

void takeAll(Request& request)
{
    const Occasion visit = visitNow(request);
    WheelState state = stateOf(request, visit);
    const WheelRow& row = wheelWithPrizes(request, state);
    Goods goods{request, SystemCate::WheelSys};
    // The price has to be taken before the loop marks the prizes, as costOfAll would then find
    // none left and give 0.
    if (!goods.pay(objectCateID::GOLD, costOfAll(row, state)))
        request.refuse(ErrDefine::Err_Gold);
    // Each place is tested before its own bit is set. With ten prizes won ends at 1023, whatever
    // it was before.
    for (std::size_t i = 0; i < row.Reward.size(); ++i) {
        if (!isWon(state, i))
            goods.change(row.Reward[i].key, row.Reward[i].value);
        state.won |= 1 << i;
    }
    keep(request, visit, state);
    request.reply(wheelRecord(request));
}

void putBack(Request& request)
{
    const Occasion visit = visitNow(request);
    // Wheel 0 matches no row, so the next draw leaves none out: even the wheel just put back may
    // come again.
    keep(request, visit, {0, 0, stateOf(request, visit).points});
    request.reply(wheelRecord(request));
}

// One row for each player, not for each occasion; stateOf compares the occasion, and keep replaces
// the row.
const Feature wheelFeature{
    R"(
    CREATE TABLE IF NOT EXISTS wheel (
        player INTEGER PRIMARY KEY,
        occasion INTEGER NOT NULL,
        wheel INTEGER NOT NULL,
        won INTEGER NOT NULL,
        points INTEGER NOT NULL);
)",
    {{{CMD_ROULETTE_MODULE, CTS_GET_WHEELS_LIST}, handle(wheelRecord)},
     {{CMD_ROULETTE_MODULE, CTS_GET_SINGLE_WHEEL}, handle<SingleWheelPB>(drawWheel)},
     {{CMD_ROULETTE_MODULE, CTS_GET_WHEEL_REWARD}, handle<SingleWheelPB>(turnWheel)},
     {{CMD_ROULETTE_MODULE, CTS_GET_WHEEL_ALL_REWARD}, handle<WheelPB>(takeAll)},
     {{CMD_ROULETTE_MODULE, CTS_GET_WHEEL_RESET}, handle<WheelPB>(putBack)}}};

}

// The values go by position, so their order must stay that of the fields in WheelRow.
wheels::WheelRow wheels::WheelRow::read(const TableRow& row)
{
    return {row.integer("WheelID"), row.integer("Point"), row.integer("Cost"), row.integer("AllCost"), row.results("Reward")};
}

// Built at the first call and kept until the program ends, so references to its rows may be held.
const Table<wheels::WheelRow>& wheels::all()
{
    static const Table<WheelRow> table{"L_Wheel", &WheelRow::WheelID};
    return table;
}
