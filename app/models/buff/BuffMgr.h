#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/logic/general/Additions.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/BuffPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace tutorial {
class SingleDataPB;
}

struct BuffEvent {
    OperateType type;
    int addPropertyID;
};

using Buff = std::shared_ptr<tutorial::BuffPropertyPB>;

// The player's buffs, and the sum of everything that raises an addition: every price and every time asks for it.
class BuffMgr final : public ModuleEvent<BuffEvent> {
public:
    // Beside a manager's class, in its .cpp: what the manager adds to an addition.
    //
    //     const BuffMgr::Adds research{AdditionSource::Research, [](int addid, auto) { ... }};
    struct Adds {
        Adds(AdditionSource source, Additions::Share share);
    };

    explicit BuffMgr(Svrconn& svrconn);
    void Refresh();

    double GetAdditionPercentage(int addid, std::span<const ObjectId> heroes = {}) const;
    double fromBuffs(int addid, ObjectId city) const;  // their share of it; some belong to one city

    // A buff with that addition, or nothing.
    Buff GetBuff(int addid) const;
    Buff CompareBuff(int addid, int buffType) const;
    Buff CompareBuffbyValue(int addid, int buffType, double value) const;
    const std::vector<Buff>& GetBuffList() const { return list_; }  // as the host sent it last
    Buff GetKingBuffList() const { return kingbuff_; }

    void ReqBuffList();
    void DeleteProtect();

    bool isKing = false;

private:
    struct Kept {
        Buff buff;
        std::unique_ptr<TimerItem> timer;
    };

    static Additions& additions();
    template <class Condition>
    Buff find(int addid, Condition condition) const;

    void takeList(const std::shared_ptr<tutorial::BuffPropertyListPB>& reply);
    void takeTimed(const Buff& buff);
    void announce(OperateType type, const Buff& buff);

    std::map<std::int64_t, Kept> timed_;  // by time id
    std::vector<Buff> standing_;          // of the alliance's technology
    std::vector<Buff> list_;
    Buff kingbuff_;
    CommandCallbacks callbacks_;
};

BuffMgr& buffMgr();
