/*
 * Runs a wheel of prizes while its season is open. A player's wheel is renewed after eight hours
 * or for gold, and each spin is paid in coins or gold, draws a place by odds() and feeds a pot
 * that his whole zone shares. load() is the way to a player's state and writes as well, since it
 * replaces a wheel that is too old. The spins add up to a ranking score, and a due begun with the
 * first spin sends the prize for it. Everything stored carries the occasion's id, so each occasion
 * starts anew.
 */
#include "host/event/LuckyDraw.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/event/EventRules.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/rank/Rankings.h"
#include "proto/RoulettePB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <sstream>

using namespace std::chrono_literals;

namespace {

using namespace luckyDraw;
using tutorial::LuckyDrawPB;

constexpr auto renewal = 8h;
constexpr std::int64_t firstPot = 500;
constexpr int drawsShown = 30;
constexpr std::array spinsAtOnce{1, 3, 10};

// A fresh state has until at zero, which is long past, so load() treats a player without a row
// like one whose wheel has run out.
struct State {
    std::vector<int> wheel;  // rows, in the order of the places
    int spins = 0;
    HostTime until{};        // then there are other prizes
};

void keep(const Request& request, const Occasion& now, const State& state)
{
    // Rows 7, 3 and 12 become "7 3 12 ", which load() reads back number by number. The order has
    // to survive, because a prize is reported by its place.
    std::string wheel;
    for (const int row : state.wheel)
        wheel += std::to_string(row) + " ";
    request.db().run("INSERT OR REPLACE INTO lucky_draw (player, occasion, wheel, spins, until) VALUES (?, ?, ?, ?, ?)", request.player, now.id,
                     wheel, state.spins, state.until.count());
}

State load(const Request& request, const Occasion& now)
{
    State state;
    auto row = request.db().query("SELECT wheel, spins, until FROM lucky_draw WHERE player = ? AND occasion = ?", request.player, now.id);
    if (row.step()) {
        std::istringstream wheel{row.get<std::string>(0)};
        for (int place; wheel >> place;)
            state.wheel.push_back(place);
        state.spins = row.get<int>(1);
        state.until = row.get<HostTime>(2);
    }
    // Only the wheel and its time are replaced; the spins stay, as they count for the whole
    // occasion. The new wheel is stored at once, so that the next request sees the same one.
    if (state.until <= request.now) {
        state.wheel = newWheel();
        state.until = request.now + renewal;
        keep(request, now, state);
    }
    return state;
}

// Nobody has spun in this zone yet if there is no row, and the pot then holds its first 500.
std::int64_t potOf(const Request& request, const Occasion& now)
{
    return request.db()
        .value<std::int64_t>("SELECT gold FROM lucky_pot WHERE occasion = ? AND kingdom = ?", now.id, accounts::zoneOf(request.db(), request.player))
        .value_or(firstPot);
}

void setPot(const Request& request, const Occasion& now, std::int64_t gold)
{
    request.db().run("INSERT OR REPLACE INTO lucky_pot (occasion, kingdom, gold) VALUES (?, ?, ?)", now.id,
                     accounts::zoneOf(request.db(), request.player), gold);
}

LuckyDrawPB record(const Request& request, const Occasion& now, const State& state)
{
    LuckyDrawPB answer;
    // The prizes go out in the order of the wheel, so that the places which spin() reports fit
    // them.
    for (const int place : state.wheel) {
        const Pair& reward = certain(prizes().find(place)).Reward;
        auto& prize = *answer.add_drawlist();
        prize.set_key(reward.key);
        prize.set_value(std::llround(reward.value));
    }
    answer.set_totleprize(potOf(request, now));
    answer.set_count(state.spins);
    // Rounded up, so 1.2 seconds are sent as 2 and a countdown doesn't reach 0 before the wheel
    // may change.
    answer.set_refreshtime(std::chrono::ceil<std::chrono::seconds>(state.until - request.now).count());
    answer.set_refreshcoin(renewalGold);
    answer.set_remainingtime(std::chrono::ceil<std::chrono::seconds>(now.end - request.now).count());
    answer.set_onecostgold(spinGold);
    answer.set_onecostcoin(spinCoins);
    return answer;
}

// For requests that need an open season. refuse() must not come back, since the next step reads
// the occasion. present() doesn't use this but answers with no time remaining.
Occasion openNow(const Request& request)
{
    const auto now = calendar::current(Season::LuckyDraw, request.now);
    if (!now)
        request.refuse(ErrDefine::Err_Shop_Close);
    return *now;
}

LuckyDrawPB present(const Request& request)
{
    const auto now = calendar::current(Season::LuckyDraw, request.now);
    LuckyDrawPB closed;
    closed.set_remainingtime(0);
    return now ? record(request, *now, load(request, *now)) : closed;
}

void spin(Request& request, const LuckyDrawPB& wish)
{
    const Occasion now = openNow(request);
    const int times = wish.drawtype();
    if (std::ranges::count(spinsAtOnce, times) == 0)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    Goods goods{request, SystemCate::LuckyDrawSys};
    // Coins are tried first and gold only if they don't suffice. Each try asks for the price of
    // all the spins, so three spins cost three times the coins or three times the gold.
    if (!goods.pay(objectCateID::HAPPY_COIN, spinCoins * times) && !goods.pay(objectCateID::GOLD, spinGold * times))
        request.refuse(ErrDefine::Err_Gold);

    State state = load(request, now);
    // Must be tested before the loop raises the number. It holds for the first request of an
    // occasion only, so each player has one due for his prize.
    if (state.spins == 0)
        due::begin(request, due_kinds::LuckyDrawEnds, now.end - request.now, now.id);
    LuckyDrawPB won;
    for (int i = 0; i < times; ++i) {
        // The odds stand in the order of the wheel, so the number drawn is a place in it, counted
        // from 0.
        const std::size_t place = chance::drawn(odds(state.wheel));
        const PrizeRow& prize = certain(prizes().find(state.wheel[place]));
        // Read anew for each spin, because the one before has changed it. Every spin pays into the
        // pot first, even the one that then wins it.
        std::int64_t inPot = potOf(request, now) + potPerSpin;
        std::int64_t count = std::llround(prize.Reward.value);
        if (prize.ID == pot) {
            // The winner gets half, rounded down, and the rest stays: of 501 he takes 250 and
            // leaves 251.
            count = inPot / 2;
            inPot -= count;
        }
        setPot(request, now, inPot);
        // The number runs on from request to request: if every tenth were doubled, somebody with 8
        // spins who takes three more would have the second of them doubled. The pot is already
        // stored by now, so doubling costs it nothing.
        if (++state.spins % EventRules::doubledSpin == 0)
            count *= 2;
        goods.change(prize.Reward.key, static_cast<double>(count));
        auto& entry = *won.add_prizeresult();
        // Places are sent counted from 1.
        entry.set_id(static_cast<int>(place) + 1);
        entry.mutable_result()->set_key(prize.Reward.key);
        entry.mutable_result()->set_value(count);
    }
    keep(request, now, state);
    rankings::set(request, RankingListType::RL_LuckyDraw_Count, state.spins, now.id);
    // One row for each request, not for each spin. The prizes are stored as a serialized message,
    // which addRecords() parses again.
    request.db().run("INSERT INTO lucky_record (occasion, player, spins, won) VALUES (?, ?, ?, ?)", now.id, request.player, times,
                     won.SerializeAsString());
    // Built after the loop, so it shows the new pot and the new number of spins.
    LuckyDrawPB answer = record(request, now, state);
    *answer.mutable_prizeresult() = won.prizeresult();
    request.reply(answer);
}

void renew(Request& request)
{
    const Occasion now = openNow(request);
    if (!Goods{request}.pay(objectCateID::GOLD, renewalGold))
        request.refuse(ErrDefine::Err_Gold);
    State state = load(request, now);
    // Replaces the wheel even if load() has just made a new one, and the eight hours start again.
    // The spins are kept.
    state.wheel = newWheel();
    state.until = request.now + renewal;
    keep(request, now, state);
    request.reply(record(request, now, state));
}

// The last ones, the oldest of them first.
void addRecords(engine::Statement row, google::protobuf::RepeatedPtrField<tutorial::LuckyDrawRecordPB>& list)
{
    while (row.step()) {
        auto& entry = *list.Add();
        entry.set_playerid(row.get<PlayerId>(0));
        entry.set_drawtype(row.get<int>(1));
        LuckyDrawPB won;
        won.ParseFromString(row.get<std::string>(2));
        for (const auto& prize : won.prizeresult())
            *entry.add_result() = prize.result();
    }
    // The queries sort downwards so that their limit keeps the newest rows, which is why the list
    // has to be turned round here.
    std::reverse(list.begin(), list.end());
}

// Two lists, each with its own limit of 30: the player's own draws and those of his whole zone,
// his among them.
void tellDraws(Request& request)
{
    const Occasion now = openNow(request);
    LuckyDrawPB answer;
    addRecords(request.db().query("SELECT player, spins, won FROM lucky_record WHERE occasion = ? AND player = ? ORDER BY id DESC LIMIT ?", now.id,
                                  request.player, drawsShown),
               *answer.mutable_record());
    addRecords(request.db().query("SELECT player, spins, won FROM lucky_record WHERE occasion = ? AND "
                                  "player IN (SELECT id FROM player WHERE zone = ?) ORDER BY id DESC LIMIT ?",
                                  now.id, accounts::zoneOf(request.db(), request.player), drawsShown),
               *answer.mutable_recordall());
    request.reply(answer);
}

// The subject of the due is the occasion's id from spin(), so the rank belongs to the occasion in
// which he spun.
void payLucky(Request& request, const Due& due)
{
    rankings::sendPrize(request, RankingListType::RL_LuckyDraw_Count, rankings::rankOf(request, RankingListType::RL_LuckyDraw_Count, due.subject),
                        MessageType::MAIL_LUCKY_DRAW_COUNT_REWARD);
    request.push(CMD_BLESSING_GIFTS_MODULE, answerOf(CTS_REQUEST_LUCKY_DRAW), present(request));
}
const LordsTakePart luckyLords{RankingListType::RL_LuckyDraw_Count, 20};
const DueKind luckyDrawEnds{due_kinds::LuckyDrawEnds, payLucky};

// The primary keys let INSERT OR REPLACE keep one wheel for each player and one pot for each zone
// in an occasion. The draws have a rising id instead, by which the newest are found.
const Feature luckyDrawFeature{
    R"(
    CREATE TABLE IF NOT EXISTS lucky_draw (
        player INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        wheel TEXT NOT NULL,
        spins INTEGER NOT NULL,
        until INTEGER NOT NULL,
        PRIMARY KEY (player, occasion)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS lucky_pot (
        occasion INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        PRIMARY KEY (occasion, kingdom)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS lucky_record (
        id INTEGER PRIMARY KEY,
        occasion INTEGER NOT NULL,
        player INTEGER NOT NULL,
        spins INTEGER NOT NULL,
        won BLOB NOT NULL);
    CREATE INDEX IF NOT EXISTS lucky_record_occasion ON lucky_record(occasion);
)",
    {{{CMD_ROULETTE_MODULE, CTS_REQUEST_LUCKY_DRAW}, handle(present).answeredIn(CMD_BLESSING_GIFTS_MODULE)},
     {{CMD_ROULETTE_MODULE, CTS_LUCKY_DRAW}, handle(spin).answeredIn(CMD_BLESSING_GIFTS_MODULE)},
     {{CMD_ROULETTE_MODULE, CTS_REFRESH_LUCKY_DRAW}, handle<LuckyDrawPB>(renew).answeredIn(CMD_BLESSING_GIFTS_MODULE)},
     {{CMD_ROULETTE_MODULE, CTS_GET_LUCKY_DRAW_RECORD}, handle<LuckyDrawPB>(tellDraws).answeredIn(CMD_BLESSING_GIFTS_MODULE)}}};

}

// The table is built at the first call and kept from then on, so the references and pointers to
// its rows that others hold stay good.
const Table<luckyDraw::PrizeRow>& luckyDraw::prizes()
{
    static const Table<PrizeRow> table{"L_LuckyDraw", &PrizeRow::ID};
    return table;
}

std::vector<int> luckyDraw::newWheel()
{
    std::vector<int> others;
    for (const PrizeRow& row : prizes().rows())
        if (row.ID != pot)
            others.push_back(row.ID);
    // The pot always has the first place. The others are drawn without putting them back, so no
    // row appears twice.
    std::vector<int> wheel{pot};
    while (wheel.size() < EventRules::placesOfWheel) {
        // With 12 rows left the number runs from 0 to 11. The table needs enough rows besides the
        // pot to fill the wheel, because an empty list would leave nothing to draw from.
        const auto next = others.begin() + chance::between(0, static_cast<int>(others.size()) - 1);
        wheel.push_back(*next);
        others.erase(next);
    }
    return wheel;
}

// Each prize is as rare as in the whole table, and the commonest of the ten takes the rest: else a wheel of rare ones would be
// worth waiting for.
std::vector<double> luckyDraw::odds(const std::vector<int>& wheel)
{
    double rest = 0;
    for (const PrizeRow& row : prizes().rows())
        rest += row.Weight;
    std::vector<double> weights;
    // What remains is the weight of the rows that aren't on the wheel. With weights of 50, 30, 15
    // and 5 in the table and the last three on the wheel, 50 remain, and the 30 becomes 80. The
    // sum is still 100, so the rarest keeps its 5 in 100.
    for (const int place : wheel)
        rest -= weights.emplace_back(certain(prizes().find(place)).Weight);
    *std::ranges::max_element(weights) += rest;
    return weights;
}
