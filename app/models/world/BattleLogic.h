#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "proto/ArmyPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

// Marches that the player's armies can make from his city: how far, how many, against whom.
namespace BattleLogic {

// Seconds to a place; the fastest of the leaders sets the pace. Carts (BattleQueue_Business) have one of their own.
double GetMoveTime(std::span<const ObjectId> heroes, const tutorial::MapPointPB& point, int battleCate);
bool CheckMoveTime(const tutorial::MapPointPB& point, int battleCate = 0);  // false when it is too far

// May an army set out? If not, the player reads why. `blockCate` names what stands there while its tile isn't known.
struct Verdict {
    bool allowed = true;
    std::string reason{};
};
Verdict CheckCanBattle(const tutorial::MapPointPB& point, int battleCate, int blockCate = 0);
bool CheckAlliance(const tutorial::MapPointPB& point);         // false: they are friends
bool CheckOtherProtection(const tutorial::MapPointPB& point);  // true: a peace banner flies there
bool CheckMyProtection(const tutorial::MapPointPB& point, int battleCate, int blockCate = 0);

std::int64_t GetInvestigateSilver(const tutorial::MapPointPB& point);

// Places in one army; a soldier takes as many as his population.
double GetCurCityBattlePeopleLimit(std::span<const ObjectId> heroes = {});
double GetArmyLoadLimit(ObjectId hero, const tutorial::ArmyTroopPB& troop);

std::vector<ObjectId> GetCurCityIdleHeroList();  // commanders who could lead, the best first

struct IdleTroop {
    int troopID;
    int lv;
    std::int64_t count;
    int popul;
};
std::vector<IdleTroop> GetCutCityIdleTroop();  // the highest kind first
std::int64_t soldiersAtHome();
std::int64_t soldiersOfMonster(int monster, double progress);  // of the map: how many are left of them

// Would all who are at home beat these (kind, level, count), without leaders?
bool Wins(const ResultList& enemies);
// And with numbers to spare, so that most of them come back?
bool WinsEasily(const ResultList& enemies);

}
