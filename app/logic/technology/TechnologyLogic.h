#pragma once

#include "app/constant/StateDefine.h"
#include "app/logic/city/CityView.h"

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TechnologyView {
    int id = 0;
    int lv = 0;
    int state = 0;
    bool isUnlocked = false;
    std::int64_t remaining = 0;  // of the research, or of the seal
    std::string_view endTime;
};

// Research that a player has done, to rules that don't care whether the client or the host asks.
class ResearchView {
public:
    virtual ~ResearchView() = default;
    virtual std::vector<TechnologyView> technologies() const = 0;
    virtual int highestHeroLevel() const = 0;
};

// Technologies: which may be researched, and what they take.
namespace TechnologyLogic {

using GeneralLogic::Amount;

struct ResearchCheck {
    OperateState state = OperateState::NotCond;
    std::optional<std::int64_t> InstantCraft;  // gold that finishes it at once, shortfalls included
    std::map<int, Amount> ResourceCond;
    std::chrono::seconds ResearchTime{};
    std::chrono::seconds RealTime{};  // with all bonuses
    std::map<int, Amount> Preposition;
    std::string EndTime;              // of the research that holds the queue
    std::vector<double> Result;       // of the next level, in fours
};
ResearchCheck IsCanResearchTechnology(const CityView& city, const ResearchView& research, int technology);

struct UnlockCheck {
    OperateState state = OperateState::NotCond;
    std::map<int, Amount> Preposition;
};
UnlockCheck checkUnlockCond(const CityView& city, const ResearchView& research, const PairList* cond);

struct QueueCheck {
    OperateState state = OperateState::NotCond;
    std::string EndTime;
};
QueueCheck checkQueue(const ResearchView& research);

int GetTechnologyCate(int technology);

// The share that a learned level adds. Only its first effect counts, and only if it is a share.
double shareOf(int technology, int lv, int addid);

}
