#pragma once

#include "proto/BattleRecord.pb.h"

#include <cstdint>
#include <vector>

// Troops of the city on the march: armies meet on a field of 200 lines and fight in rounds, all at the same time. No luck
// is in it, so the same armies always fight the same battle.
namespace RoundBattle {

struct Troops {
    int troop;
    int lv;
    std::int64_t count;
    std::int64_t lost = 0;  // written by the battle
};

struct Outcome {
    bool attackersWin = false;
    tutorial::BattleRecordPB record;  // for the replay
};
Outcome fight(std::vector<Troops>& attackers, std::vector<Troops>& defenders);

}
