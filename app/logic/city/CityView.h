#pragma once

#include "app/constant/ObjectId.h"
#include "app/logic/general/GeneralLogic.h"

#include <cstdint>
#include <string_view>
#include <vector>

struct BuildingView {
    ObjectId id;
    int lv = 0;  // 0 until it stands for the first time
    int blockState = 0;
    int beforeBlockState = 0;  // Slow while it is slowed; `blockState` then tells something else
    double deBuff = 0;         // the share of its output that it loses while slowed
    std::int64_t remaining = 0;  // seconds of its work or repair
    std::int64_t slowRemaining = 0;  // seconds for which it stays slowed
    std::string_view endTime;
};

// A player's city to the rules, which don't care whether the client or the host asks.
class CityView : public GoodsView {
public:
    virtual const std::vector<BuildingView>& buildings() const = 0;  // until it is asked again
    virtual double storedIn(ObjectId building, int resource) const = 0;  // waits there to be collected

    // The whole addition, with the heroes who see to the city's works: 0.25 is 25 %.
    virtual double additionPercentage(int addid) const = 0;
    virtual bool hasBuff(int addid) const = 0;
    virtual double troopUpKeep() const = 0;  // food an hour

    virtual bool isZonePassed(int zone) const = 0;
    virtual bool isMonsterBeaten(int monster) const = 0;
};
