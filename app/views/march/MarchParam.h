#pragma once

#include "app/constant/WholeDefineMap.h"
#include "app/models/march/ArmyMgr.h"
#include "app/views/march/MarchTroopCell.h"
#include "engine/node/Node.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// The stage above the soldiers while they are chosen shows what waits for them. It takes the place of the line-ups.
class MarchStage : public engine::Node {
public:
    virtual void show(const std::vector<MarchTroop>& lines) = 0;
};

// Whither an army goes, and what binds it. As a wish it opens the choice of soldiers, or says why nobody may march there.
struct MarchParam {
    int mType = BattleQueue_Cate::BattleQueue_Battle;
    tutorial::MapPointPB point{};
    int defblockCate = 0;         // what stands there, where the map doesn't know it
    std::int64_t foes = 0;        // soldiers whom scouts have seen there, where the map doesn't tell them
    std::int64_t time = 0;        // how long a rally gathers, in seconds
    double moveTime = 0;          // the longest way in seconds; 0: any
    std::int64_t maxCount = 0;    // the most people; 0: as many as the castle sends
    std::int64_t declareID = 0;   // the rally that it joins
    std::int64_t playerID = 0;    // the friend whose city it reinforces
    int monsterid = 0;            // a monster of the city
    std::string btnTitle{};       // of the button that sends them
    // `launch` takes the army, in place of the march that mType names.
    std::function<void(const ArmyMgr::Troops&)> launch{};
    std::function<std::unique_ptr<MarchStage>()> stage{};
};
