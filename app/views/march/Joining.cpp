/*
 * Decides whether the player may ride along in a friend's rally, and words the answer. joiningOf
 * tries the refusals in turn and gives back a text and whether he may come. The room it asks about
 * comes from roomIn, which takes the free capacity and, where the places are taken, adds the
 * smallest army that would go home for his. Nothing is changed or kept here: rally, castle and
 * barracks are read again with each call.
 */
#include "app/views/march/Joining.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

bool hasFreePlace(const WarMgr::War& war)
{
    return war.data->armylist_size() < war.data->maxarmycount();
}

// Where all places are taken, the smallest army goes home for a larger one. How many men it has; 0: nobody can bring more.
std::int64_t whoMakesRoom(const WarMgr::War& war)
{
    std::vector<std::int64_t> companions;
    // The leader's own army isn't among those that can be sent home.
    for (const auto& army : war.data->armylist())
        if (army.playerid() != war.data->atkdata().playerid())
            companions.push_back(army.troopcount());
    // With a limit of 50000 and 30000 idle soldiers he can bring 30000.
    const std::int64_t own =
        std::min<std::int64_t>(std::llround(BattleLogic::GetCurCityBattlePeopleLimit({})), barracksMgr().GetIdleTroopTotalCount());
    const auto smallest = MarchLogic::whoMakesRoom(companions, own);
    return smallest ? companions[*smallest] : 0;
}

} // namespace

bool mayLeaveHome()
{
    return cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap;
}

std::int64_t roomIn(const WarMgr::War& war)
{
    // With 10000 left and an army of 8000 that goes home it is 18000. If nobody gives way, free
    // capacity doesn't help without a place, and it is 0.
    const std::int64_t room = war.data->maxcapacity() - war.curTroopCount;
    if (hasFreePlace(war))
        return room;
    const std::int64_t smallest = whoMakesRoom(war);
    return smallest > 0 ? room + smallest : 0;
}

Joining joiningOf(const WarMgr::War& war)
{
    const auto& data = *war.data;
    const bool isIn = std::ranges::count(data.armylist(), playerMgr().GetPlayerid(), &tutorial::DeclareBattleArmyPB::playerid) > 0;
    const double way = BattleLogic::GetMoveTime({}, data.atkdata().point(), BattleQueue_Cate::BattleQueue_AllianceHelp);
    // Arriving in the very second of departure counts as too late.
    const bool isTooFar = way >= static_cast<double>(data.timeinfo().remaining());
    // The first reason that holds is the one he reads, so the order matters: who is in already
    // isn't told that it is full.
    const char* const refusal =
        war.isOut()        ? "rally_out"
        : isIn             ? "rally_in"
        : !mayLeaveHome()  ? "tip_join_alliance_battle"
        : roomIn(war) <= 0 ? "rally_full"
        : isTooFar         ? "rally_too_far"
                           : nullptr;
    const char* const state = refusal ? refusal : hasFreePlace(war) ? "rally_way" : "rally_full_but";
    return {textOf(state, {{"time", functionCommon::getTimeStringBySeconds(std::int64_t(way))},
                           {"count", functionCommon::convertkDecimalStyle(whoMakesRoom(war))}}),
            refusal == nullptr};
}
