/*
 * Turns a wheel for a player and hands out its prizes in two separate steps. A spin takes the
 * price, draws one cell or ten by the weights of the current odds row, and stores them in the
 * player's row of the roulette table. Taking the prizes empties that list and gives the rewards.
 * No new spin is accepted while the list still holds cells, so spin and take must alternate. Each
 * request loads the state afresh, and all three handlers answer with the same record of cells,
 * costs and waiting prizes.
 */
#include "host/shop/Roulette.h"

#include "app/config/Certain.h"
#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/chat/Chat.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "proto/RoulettePB.pb.h"

#include <array>
#include <sstream>

// What it has drawn is kept until the player takes it.
namespace {

using tutorial::RoulettePB;
using namespace roulette;

constexpr int spinsOfTen = 10;
constexpr int rankOfRenown = 2;  // 1 is the best: the kingdom hears of such prizes
constexpr std::array cardsFurtherOn{0, 4, 9, 13};  // cells that a player of gold sees besides his own

struct CellRow {
    int Index;  // from 1
    PairList Reward;
    int Rank;

    static CellRow read(const TableRow& row) { return {row.integer("Index"), row.pairs("Reward"), row.integer("Rank")}; }
};

const Table<CellRow>& cells()
{
    static const Table<CellRow> table{"L_RouletteCell", &CellRow::Index};
    return table;
}

struct OddsRow {
    PairList BaseReward, ExReward;

    static OddsRow read(const TableRow& row) { return {row.pairs("BaseReward"), row.pairs("ExReward")}; }
};

// In an odds row the key is a cell's number and the value its weight. The two vectors are filled
// side by side because chance::drawn answers with a position among the weights, which has to be
// turned back into a cell number.
int draw(std::int64_t turn, bool isForGold)
{
    std::vector<int> drawn;
    std::vector<double> weights;
    for (const Pair& cell : odds(turn, isForGold)) {
        drawn.push_back(cell.key);
        weights.push_back(cell.value);
    }
    return drawn[chance::drawn(weights)];
}

// The defaults are what a player without a stored row gets: no turns, nothing waiting, the light
// on the first cell.
struct RouletteState {
    std::int64_t turns = 0;
    int kind = SpinKind::RouletteBase;
    std::vector<int> waiting;  // cells that were drawn and not taken yet
    int cell = 1;              // where the light stands
};

RouletteState stateOf(const Request& request)
{
    RouletteState state;
    auto row = request.db().query("SELECT turns, kind, waiting, cell FROM roulette WHERE player = ?", request.player);
    if (!row.step())
        return state;
    state.turns = row.get<std::int64_t>(0);
    state.kind = row.get<int>(1);
    std::istringstream waiting{row.get<std::string>(2)};
    // Numbers are read until none is left, so an empty text gives an empty list and the space that
    // keep() leaves at the end does no harm.
    for (int cell = 0; waiting >> cell;)
        state.waiting.push_back(cell);
    state.cell = row.get<int>(3);
    return state;
}

void keep(const Request& request, const RouletteState& state)
{
    std::string waiting;
    for (const int cell : state.waiting)
        waiting += std::to_string(cell) + " ";
    // The whole row is replaced, so every column must be written here, even one that hasn't
    // changed.
    request.db().run("INSERT OR REPLACE INTO roulette (player, turns, kind, waiting, cell) VALUES (?, ?, ?, ?, ?)", request.player, state.turns,
                     state.kind, waiting, state.cell);
}

void fill(tutorial::KeyValuePB& pair, int key, double value)
{
    pair.set_key(key);
    pair.set_value(static_cast<std::int64_t>(value));
}

// Shows just the first pair of a reward, which therefore must not be empty. take() gives all
// pairs.
void fillReward(tutorial::KeyValuePB& pair, int cell)
{
    const Pair& reward = prizeOf(cell).front();
    fill(pair, reward.key, reward.value);
}

RoulettePB rouletteRecord(const RouletteState& state)
{
    RoulettePB answer;
    for (const CellRow& row : cells().rows()) {
        auto& cell = *answer.add_roulettelist();
        cell.set_index(row.Index);
        cell.set_rank(row.Rank);
        fillReward(*cell.mutable_reward(), row.Index);
    }
    fill(*answer.mutable_basecost(), objectCateID::CHIP_COIN, coinsASpin);
    fill(*answer.mutable_excost(), objectCateID::GOLD, goldASpin);
    answer.set_index(state.cell);
    answer.set_rewardtype(state.kind);
    answer.set_rewardflag(!state.waiting.empty());
    for (const int cell : state.waiting)
        fillReward(*answer.add_rewardlist(), cell);
    // The further cells are shown only between a spin for gold and the taking of its prize.
    if (state.kind == SpinKind::RouletteEx && !state.waiting.empty()) {
        const int count = static_cast<int>(cells().rows().size());
        // Cells count from 1, so the sum is done from 0 and wraps round. With 18 cells and the
        // light on 16, the offsets 0, 4, 9 and 13 give cells 16, 2, 7 and 11.
        for (const int further : cardsFurtherOn)
            fillReward(*answer.add_exrewardlist(), (state.cell - 1 + further) % count + 1);
    }
    return answer;
}

void tellRoulette(Request& request)
{
    request.reply(rouletteRecord(stateOf(request)));
}

void spin(Request& request, const RoulettePB& wish)
{
    RouletteState state = stateOf(request);
    const int kind = wish.rewardtype();
    // Because the list must be empty here, the one stored kind holds for all waiting cells. The
    // range check relies on the kinds lying next to each other.
    if (!state.waiting.empty() || kind < SpinKind::RouletteBase || kind > SpinKind::RouletteTen)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    const bool isForGold = kind == SpinKind::RouletteEx;
    const int spins = kind == SpinKind::RouletteTen ? spinsOfTen : 1;
    if (isForGold && !Goods{request}.pay(objectCateID::GOLD, goldASpin))
        request.refuse(ErrDefine::Err_Gold);
    if (!isForGold && !Goods{request}.pay(objectCateID::CHIP_COIN, coinsASpin * spins))
        request.refuse(ErrDefine::Err_Not_Enough);
    state.kind = kind;
    // Each draw moves on by one turn, also within a spin of ten: from turn 7 the draws use turns 7
    // to 16, and 17 is stored. Spins for gold and for coins share this counter.
    for (int i = 0; i < spins; ++i)
        state.waiting.push_back(draw(state.turns++, isForGold));
    state.cell = state.waiting.back();
    keep(request, state);
    request.reply(rouletteRecord(state));
}

void take(Request& request)
{
    RouletteState state = stateOf(request);
    if (state.waiting.empty())
        request.refuse(ErrDefine::Err_CanNot_Receive);
    // The cards have shown the prize already.
    Goods goods{request, state.kind == SpinKind::RouletteEx ? 0 : SystemCate::WheelSys};
    // The exchange empties the state while the loop walks over the old list, so keep() below
    // stores that nothing is waiting and the same prizes can't be taken twice.
    for (const int cell : std::exchange(state.waiting, {})) {
        const CellRow& row = certain(cells().find(cell));
        goods.gain(row.Reward);
        // Ranks 1 and 2 are announced, 3 and beyond are not. The message names only the first pair
        // of the reward.
        if (row.Rank <= rankOfRenown)
            chat::announce(request, ChatType::SYSTEM_MESSAGE_CHAT, ChatCate::Roulette_NoColor,
                           {std::to_string(row.Reward.front().key), std::to_string(std::llround(row.Reward.front().value))});
    }
    keep(request, state);
    request.reply(rouletteRecord(state));
}

const Feature rouletteFeature{R"(
    CREATE TABLE IF NOT EXISTS roulette (
        player INTEGER PRIMARY KEY,
        turns INTEGER NOT NULL,
        kind INTEGER NOT NULL,
        waiting TEXT NOT NULL,
        cell INTEGER NOT NULL);
)",
                              {{{CMD_ROULETTE_MODULE, CTS_REQUEST_ROULETTE_LIST}, handle<RoulettePB>(tellRoulette)},
                               {{CMD_ROULETTE_MODULE, CTS_BEGIN_RAND_ROULETTE}, handle(spin)},
                               {{CMD_ROULETTE_MODULE, CTS_GET_ROULETTE_REWARD}, handle<RoulettePB>(take)}}};

}

const PairList& roulette::odds(std::int64_t turn, bool isForGold)
{
    // Read once, at the first call, and kept, so the returned references stay valid. The table
    // needs at least one row for the remainder below: with 5 rows, turn 7 uses the third.
    static const auto all = readRows<OddsRow>("L_Roulette");
    const OddsRow& row = all[static_cast<std::size_t>(turn) % all.size()];
    return isForGold ? row.ExReward : row.BaseReward;
}

const PairList& roulette::prizeOf(int cell)
{
    return certain(cells().find(cell)).Reward;
}
