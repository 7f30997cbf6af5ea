/*
 * Keeps the rewards that players are offered after a defeat until they fetch them. offer adds one
 * to the waiting count and pushes the news; tell shows what is waiting; fetch pays it and moves
 * the count from waiting to fetched. All three start from find, which drops the fetched count of
 * an earlier day, and keep then stamps the row with today.
 */
#include "host/trials/Consolation.h"

#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/player/Players.h"
#include "proto/MiracleEventPB.pb.h"

#include <algorithm>
#include <utility>

namespace {

struct LostRewardRow {
    int Limit;  // how many were fetched before, today
    PairList Reward;

    static LostRewardRow read(const TableRow& row) { return {row.integer("Limit"), row.pairs("Reward")}; }
};
const std::vector<LostRewardRow>& rewards()
{
    static const auto rows = readRows<LostRewardRow>("L_LostReward");
    return rows;
}

struct State {
    int fetched = 0;
    int waiting = 0;  // offered and not fetched yet; these stay for the next day
};

// A player without a row has nothing fetched and nothing waiting. On a new day fetched starts
// again at 0 while waiting stays.
State find(const Request& request)
{
    auto row = request.db().query("SELECT day, fetched, waiting FROM consolation WHERE player = ?", request.player);
    if (!row.step())
        return {};
    const bool isOfToday = row.get<std::int64_t>(0) == players::dayOf(request.now);
    return {.fetched = isOfToday ? row.get<int>(1) : 0, .waiting = row.get<int>(2)};
}

// Writes today's day, so the state must come from find in the same request; a stale fetched count
// would otherwise pass for today's.
void keep(const Request& request, const State& state)
{
    request.db().run("INSERT OR REPLACE INTO consolation (player, day, fetched, waiting) VALUES (?, ?, ?, ?)", request.player,
                     players::dayOf(request.now), state.fetched, state.waiting);
}

// Whoever left it lying after one defeat finds it with the next.
PairList rewardOf(const State& state)
{
    PairList reward;
    // With 1 fetched and 2 waiting, the rows with Limit 1 and 2 are added together.
    for (const LostRewardRow& row : rewards())
        if (row.Limit >= state.fetched && row.Limit < state.fetched + state.waiting)
            reward.add(row.Reward);
    return reward;
}

tutorial::PVPLostPB describe(const State& state)
{
    tutorial::PVPLostPB told;
    // The Limit of the last reward on offer: 1 fetched and 2 waiting give 2. With nothing waiting
    // it is just the fetched count.
    told.set_limit(state.fetched + std::max(state.waiting - 1, 0));
    addPairs(*told.mutable_reward(), rewardOf(state));
    return told;
}

void tell(Request& request)
{
    request.reply(describe(find(request)));
}

void fetch(Request& request)
{
    State state = find(request);
    const PairList reward = rewardOf(state);
    if (reward.empty())
        request.refuse(describe(state), ErrDefine::Err_CanNot_Receive);
    Goods{request}.gain(reward);
    // The reward was worked out before this line, since emptying waiting would leave nothing to
    // find. 1 fetched and 2 waiting become 3 and 0.
    state.fetched += std::exchange(state.waiting, 0);
    keep(request, state);
    request.reply(describe(state));
}

const Feature consolationFeature{R"(
    CREATE TABLE IF NOT EXISTS consolation (
        player INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        fetched INTEGER NOT NULL,
        waiting INTEGER NOT NULL);
)",
                                 {{{CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD_DATA}, handle<tutorial::PVPLostPB>(tell)},
                                  {{CMD_EVENT_MODULE, CTS_REQUEST_LOSTREWARD}, handle<tutorial::PVPLostPB>(fetch)}}};

} // namespace

// Told also when there is nothing left for today: whoever has lost waits to hear it.
void consolation::offer(Request& request)
{
    State state = find(request);
    // Rewards left over from earlier days use up today's places too: with three rows and 2 still
    // waiting, only one more can be added.
    if (state.fetched + state.waiting < int(rewards().size())) {
        ++state.waiting;
        keep(request, state);
    }
    request.push(CMD_EVENT_MODULE, STC_SYN_LOSTREWARD, describe(state));
}
