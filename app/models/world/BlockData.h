#pragma once

#include "app/constant/WholeDefineMap.h"
#include "app/logic/world/Tile.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/time/TimerItem.h"
#include "proto/WorldMapPB.pb.h"

#include <cstdint>
#include <memory>
#include <vector>

// One march, shared with the tile's record. Its time info counts down in place.
using MarchPtr = std::shared_ptr<tutorial::BattleQueuePB>;

// An army of the player's own, as lists, limits and queues see it: marching, gathering, or standing somewhere.
struct ArmyOnMap {
    MarchPtr march;       // kind, army, target; a standing army has one, too
    TimeInfoPtr timeInfo;  // until it arrives or has gathered everything; nothing for one that just stands
    std::int64_t peopleCount = 0;
    std::shared_ptr<tutorial::GatherResourcePB> gathering{};
    tutorial::KeyValuePB lastResource{};  // of the field
    int throneId = 0;                     // the site that it holds
};

// A tile as the host described it last, with its countdowns running. New news make a new record.
class BlockData {
public:
    explicit BlockData(std::shared_ptr<tutorial::BlockDataPB> entry);
    BlockData(const BlockData&) = delete;

    const tutorial::BlockDataPB& data() const { return *data_; }

    int GetBlockCate() const { return data_->cate(); }
    int GetBlockID() const { return data_->blockid(); }
    const tutorial::MapPointPB& GetPoint() const { return data_->point(); }
    double GetProgress() const { return data_->progress(); }
    const tutorial::KeyValuePB& GetLastResource() const { return data_->lastresource(); }
    std::int64_t GetMonsterTime() const { return data_->timeinfo().remaining(); }
    std::vector<int> GetMonsterReward() const;
    bool isIdle() const { return GetBlockCate() == MapBlockCate::Block_Ldle; }
    bool isThroneSite() const;

    // The tile's owner. Nothing for one without; a stand-in while he isn't known yet.
    std::int64_t ownerID() const { return data_->playerid(); }
    PlayerRecordPtr GetBlongPlayer() const;
    CityRecordPtr GetCityData() const;
    std::int64_t GetAllianceID() const;
    bool CheckProtection() const;

    std::vector<MarchPtr> GetOutArmyList() const;     // that set out from here
    std::vector<MarchPtr> GetArriveArmyList() const;  // that head for this place
    std::vector<MarchPtr> GetDeclareList() const;     // rallies that gather here, and against this place
    std::vector<MarchPtr> GetBeDeclareList() const;

    // The player's own.
    std::vector<MarchPtr> GetBattleQueue(bool declare) const;
    std::vector<MarchPtr> GetThroneBattleQueue() const;
    std::vector<ArmyOnMap> getArmyList() const;
    std::vector<ArmyOnMap> getThroneArmyList() const;  // those that set out from here
    ArmyOnMap GetGatherResourceData() const;
    ArmyOnMap BeStationedData() const;
    std::vector<ArmyOnMap> GetThroneData() const;

    void StopAllTimer();

    bool isSave = false;  // stays known, however far the player looks away

private:
    void countDown(TimeInfoPtr timeInfo);
    template <class List>
    std::vector<MarchPtr> shared(List* marches) const;

    std::shared_ptr<tutorial::BlockDataPB> data_;
    std::vector<std::unique_ptr<TimerItem>> timer_;
};
using BlockPtr = std::shared_ptr<BlockData>;

TimeInfoPtr timeOf(const MarchPtr& march);
