#pragma once

#include "host/core/Request.h"
#include "proto/ArenaPB.pb.h"

// Fights that can be watched again, for two weeks.
namespace arenaRecords {

void keep(const Request& request, tutorial::PVEBattleRecordPB& record);  // gives it its key: whoever has that may watch

// In the player's own list of fights. `side` is his: 0 for who attacks.
void note(const Request& owner, const tutorial::PVEBattleRecordPB& record, int side, int change);

}
