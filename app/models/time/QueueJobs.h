#pragma once

#include "app/component/Screens.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/time/TimeInfo.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace tutorial {
class BattleQueuePB;
}

// Something under way, as the manager knows it that owns it.
struct QueueJob {
    TimeInfoPtr timeInfo;
    ObjectId object{};          // the building, technology or piece of equipment
    int level = 0;              // its present level
    int state = 0;              // of a building (BlockState)
    std::vector<Gain> parts{};  // troops in training or healing, the materials of a piece of equipment
    int reelID = 0;             // its recipe
    std::shared_ptr<tutorial::BattleQueuePB> march{};
    std::int64_t targetPlayerID = 0;  // the ally whom troops defend
};

// Beside a manager's class, in its .cpp: where the jobs of one kind are found.
//
//     const QueueJobs buildings{QueueType::BuildingProQue, [] { return cityMgr().jobs(); }};
struct QueueJobs {
    using Collect = std::function<std::vector<QueueJob>()>;

    QueueJobs(QueueType kind, Collect collect);
    static const std::map<int, Collect>& all();  // by kind
};
