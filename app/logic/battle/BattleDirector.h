#pragma once

#include "proto/BattleRecord.pb.h"

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

// Makes a play of a battle of troops: what every army does in each round, one thing after the other. It is timed so that all
// end a round together, that armies arrive together where they walk to the same line, and that those who stand on one line
// strike equally often there.
namespace BattleDirector {

struct Creature {
    int index;  // from 1
    int id;     // the kind of soldiers
    int troopLv;
    int camp;  // 0: the attacker's
    std::int64_t hp;  // how many there are
    int speed;        // lines in a round
    int range;
    int troopType;
    int line;
    int showNum;  // figures
    bool showHead;
};

// A word over an army: it strikes twice, it is pierced...
struct Effect {
    int type;  // P_Critcal and so on
    int target;
    std::int64_t damage;
};

struct Action {
    enum Type { Walk, Idle, Attack, End } type = End;
    int index = 0;
    int id = 0;
    int camp = 0;
    int line = 0;        // where it begins
    int value = 0;       // how far they walk; attackers upwards
    int targetLine = 0;  // of a blow
    int cate = 0;
    double time = 0;  // seconds
    std::vector<std::pair<int, std::int64_t>> targets{};  // and what they lose
    std::vector<Effect> result{};

    bool isBlowOnTheSpot(int where) const { return type == Attack && line == where && targetLine == where; }
};
using Actions = std::vector<Action>;  // of one army; the last one is the end
using Round = std::vector<Actions>;   // in the order of the armies

struct Script {
    std::vector<Creature> creatures;
    std::vector<Round> rounds;
    std::optional<int> winArmy;
};

Script playByData(const tutorial::BattleRecordPB& record);

}
