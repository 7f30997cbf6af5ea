#pragma once

#include "proto/BattleRecord.pb.h"

#include <cstdint>
#include <vector>

// Troops of the city on the march: armies meet on a field of 200 lines and fight in rounds, all at the same time. No luck
// is in it, so the same armies always fight the same battle.
namespace RoundBattle {

// The extra property of soldiers who strike harder now and then: how much, and how often.
inline constexpr int criticalHit = 3016;

// Additions of research, leaders and titles, as shares: 0.25 is 25 %.
struct Strength {
    double attack = 0;
    double health = 0;
    double defence = 0;
};

struct Troops {
    int troop;
    int lv;
    std::int64_t count;
    std::int64_t lost = 0;  // written by the battle
    Strength more{};
};

struct Field {
    bool behindWall = false;  // the defenders stay on their line, beside their traps
    double losesHeart = 1;    // the share of its power after which a side gives up
};

struct Outcome {
    bool attackersWin = false;
    tutorial::BattleRecordPB record;  // for the replay; it names rows by kind and level, so no two of a side share both
};
Outcome fight(std::vector<Troops>& attackers, std::vector<Troops>& defenders, const Field& field = {});

double powerOf(const std::vector<Troops>& army);
double lostShare(const std::vector<Troops>& army);  // of that power

}
