#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimeInfo.h"
#include "engine/base/Enrol.h"

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace tutorial {
class AllianceHelpFeedbackPB;
}

struct QueueEvent {
    OperateType type;
    QueueType queueType;
    std::optional<std::int64_t> timeID;  // nothing when all queues of the kind may have changed
};

// Speeds up and cancels whatever takes time, and announces every queue that begins, changes or ends.
class TimeQueueMgr final : public ModuleEvent<QueueEvent> {
public:
    // Beside a manager's class, in its .cpp: the manager holds the queues of these kinds. It has
    // `void UpdateTimeQueue(const TimeInfoPtr&)` and, if cancelling is left to it, `void RemoveTimeQueue(std::int64_t timeID)`.
    template <class Manager>
    struct Owns {
        explicit Owns(const std::vector<QueueType>& kinds)
        {
            Owner owner;
            owner.update = [](const TimeInfoPtr& timeInfo) { gModuleMgr.sharedMgr<Manager>().UpdateTimeQueue(timeInfo); };
            if constexpr (requires(Manager& manager) { manager.RemoveTimeQueue(std::int64_t{}); })
                owner.remove = [](std::int64_t timeID) { gModuleMgr.sharedMgr<Manager>().RemoveTimeQueue(timeID); };
            for (const QueueType kind : kinds)
                engine::enrol(owners(), kind, owner, "owners of queues");
        }
    };

    explicit TimeQueueMgr(Svrconn& svrconn);
    void Refresh() {}

    void SpeedUp(std::int64_t timeID, int item, std::int64_t count);
    void CancelTimeQueue(std::int64_t timeID);
    void dispatchQueueEvent(OperateType type, QueueType queueType, std::optional<std::int64_t> timeID = {});

private:
    struct Owner {
        std::function<void(const TimeInfoPtr&)> update;
        std::function<void(std::int64_t)> remove;
    };
    static std::map<int, Owner>& owners();

    void removeQueue(std::int64_t timeID);
    void AllianceHelpNotify(const tutorial::AllianceHelpFeedbackPB& push);

    CommandCallbacks callbacks_;
};

TimeQueueMgr& timeQueueMgr();
