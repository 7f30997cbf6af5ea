/*
 * Fills the battle figures of a player's record from two sources: his counted deeds in Progress
 * and the dead in troop_book. They are worked out anew whenever the part is asked for, and the
 * totals are built from figures set just before.
 */
#include "host/player/Players.h"
#include "host/task/Deeds.h"

#include <algorithm>

// What a player has won and lost in his life stands on his page for all to read.
namespace {

std::int64_t soldiersLost(const Request& request)
{
    // A sum over no rows is NULL in SQL, so a player without a book gets 0 here.
    return request.db().value<std::int64_t>("SELECT sum(dead) FROM troop_book WHERE player = ?", request.player).value_or(0);
}

const PlayerPart numbers{[](const Request& request, tutorial::NotityPlayerPB& record) {
    const auto progress = request.known<Progress>();
    const auto count = [&](CountedDeed deed) {
        return progress->of({.targetClass = TaskClass::FINISH_COUNT, .goods = static_cast<int>(deed), .object = 0, .targetNum = 0});
    };
    record.set_attackwin(count(CountedDeed::attackWon));
    record.set_attacklost(count(CountedDeed::attackLost));
    record.set_defensewin(count(CountedDeed::defenceWon));
    record.set_defenselost(count(CountedDeed::defenceLost));
    // Both totals must be set before the ratio, which reads them back from the record.
    record.set_battlewin(record.attackwin() + record.defensewin());
    record.set_battlelost(record.attacklost() + record.defenselost());
    // Without a defeat the divisor is 1, so 7 victories and no defeat give 7 and not a division by
    // zero.
    record.set_battleratio(double(record.battlewin()) / double(std::max<std::int64_t>(record.battlelost(), 1)));
    record.set_troopskilled(progress->of({.targetClass = TaskClass::KILL_ARMY, .goods = 0, .object = 0, .targetNum = 0}));
    record.set_troopslost(soldiersLost(request));
    record.set_citydestroy(count(CountedDeed::cityTaken));
    record.set_citylost(count(CountedDeed::cityLost));
    record.set_killmonster(count(CountedDeed::mapMonsterDefeated));
}};

}
