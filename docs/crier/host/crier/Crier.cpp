/*
 * Answers CTS_HEAR_CRIER with one gold a day for each player, and keeps the day in a table of its
 * own.
 */
#include "app/constant/CrierCommands.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "proto/CrierPB.pb.h"

namespace {

void hear(Request& request, const tutorial::CrierPB&)
{
    const std::int64_t today = players::dayOf(request.now);
    if (request.db().query("SELECT 1 FROM crier WHERE player = ? AND day = ?", request.player, today).step())
        request.refuse(ErrDefine::Err_CanNot_Receive);
    // The player is the primary key, so a new day replaces the old row: after days 5 and 6 only 6
    // is left.
    request.db().run("INSERT OR REPLACE INTO crier (player, day) VALUES (?, ?)", request.player, today);
    Goods{request}.change(objectCateID::GOLD, 1);
    request.reply(tutorial::CrierPB{});
}
const Feature crier{"CREATE TABLE IF NOT EXISTS crier (player INTEGER PRIMARY KEY, day INTEGER);",
                    {{{CMD_EVENT_MODULE, CTS_HEAR_CRIER}, handle(hear)}}};

}  // namespace
