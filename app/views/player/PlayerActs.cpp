/*
 * Collects the acts that features enrol from their own files and hands them out sorted by their
 * order number.
 */
#include "app/views/player/PlayerActs.h"

#include "app/models/player/PlayerMgr.h"
#include "engine/base/Enrol.h"

#include <map>

namespace {

std::map<int, PlayerAct::Param>& acts()
{
    // Made at the first call, so it exists for acts in other files, whichever file is initialised
    // first.
    static std::map<int, PlayerAct::Param> all;
    return all;
}

bool isOwn(std::int64_t player)
{
    return player == playerMgr().GetPlayerid();
}

}

PlayerAct::PlayerAct(int order, Param param)
{
    engine::enrol(acts(), order, std::move(param), "acts with a player");
}

std::vector<PlayerAct::Param> PlayerAct::all()
{
    // The map is sorted by key, so the copies come out in order whatever the order of enrolment.
    std::vector<Param> found;
    for (const auto& [order, act] : acts())
        found.push_back(act);
    return found;
}

PlayerAct::State PlayerAct::others(std::int64_t player)
{
    return isOwn(player) ? State::Hidden : State::On;
}

PlayerAct::State PlayerAct::own(std::int64_t player)
{
    return isOwn(player) ? State::On : State::Hidden;
}
