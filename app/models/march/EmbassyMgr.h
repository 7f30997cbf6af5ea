#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/QueueJobs.h"
#include "proto/BuildPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct EmbassyEvent {
    OperateType type;
    ObjectId cityid;
};

// Soldiers who stand with a friend, or are on their way to him: those of others in the own city, and the own ones elsewhere.
class EmbassyMgr final : public ModuleEvent<EmbassyEvent> {
public:
    explicit EmbassyMgr(Svrconn& svrconn);
    void Refresh() { embassys_.clear(); }
    void RequestEmbassyList();

    struct Reinforcement {
        std::int64_t playerID;
        std::int64_t targetPlayerID;
        bool isArrived;
        std::vector<tutorial::ArmyTroopPB> troopDataList;
        std::int64_t count;       // soldiers
        std::int64_t populCount;  // the room that they take
        TimeInfoPtr timeInfo;
    };
    using Reinforcements = std::vector<Reinforcement>;

    // All of them answer for the current city.
    Reinforcements GetEmbassyData() const;      // of others, here or on their way
    Reinforcements GetHelpdefenseData() const;  // the own ones who have arrived
    const Reinforcement* GetSupportDatabyTarget(std::int64_t player) const;
    double GetReinforceTroopUpKeep() const;     // of all who stand here
    std::vector<QueueJob> jobs() const;

private:
    void take(const tutorial::CityDataPB& reply);
    const Reinforcements& current() const;

    std::map<ObjectId, Reinforcements> embassys_;
    CommandCallbacks callbacks_;
};

EmbassyMgr& embassyMgr();
