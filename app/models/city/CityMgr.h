#pragma once

#include "app/component/IDEvent.h"
#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/Svrconn.h"
#include "app/models/city/ArmyConfigRow.h"
#include "app/models/city/CityItem.h"
#include "app/models/time/QueueJobs.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace tutorial {
class NamePB;
}

enum class CityNews : int { Building, Renamed, END_PARALYSIS_BACK, END_SLOW_BACK };

struct CityEvent {
    OperateType type;
    ObjectId building{};
    CityNews eventType = CityNews::Building;
    std::string newName{};
};

// The player's cities: what stands there, what is made there, and every request about it.
class CityMgr final : public Item, public ModuleEvent<CityEvent>, public IDEvent {
public:
    explicit CityMgr(Svrconn& svrconn);
    void Refresh();

    CityItem* GetCurrentCityItem() const { return GetCityItemByCityID(id()); }  // nothing before the first data
    CityItem* GetCityItemByCityID(ObjectId city) const;
    CityItem& AddCityItemByCityID(ObjectId city);
    void ReduceCityItemByCityID(ObjectId city) { citys_.erase(city); }
    void SetCurrentCityID(ObjectId city);
    int GetNumberOfCity() const { return static_cast<int>(citys_.size()); }
    int GetBuildCastleLv() const;  // whatever people lives there

    void CreateBuilding(int kind, int tag, ProductionMode proMode);
    void ReconstructionBuilding(ObjectId building, ProductionMode proMode, int target);
    void UpgradeBuilding(ObjectId building, ProductionMode proMode);
    void DemolishBuilding(ObjectId building, ProductionMode proMode);
    void SpeedUpUpgradeByVip(ObjectId building);  // finishes it for nothing, when little time is left
    void sendGetBuildingResource(ObjectId building);
    void sendGetFairyWood(ObjectId building);
    void cancelParalysis(ObjectId building);
    void cancelSlow(ObjectId building);
    void ChangeCityName(ObjectId city, const std::string& name);
    void sendBuildingData();  // asks for nothing in particular; whatever changes comes by itself
    void SetIsUpgradeNow(bool state) { isUpgradeNow_ = state; }

    void sendArmyConfig(int index, int type, const std::vector<ArmyConfigRow>& troops);
    void getBoom(int index);
    void getOutFire();
    void WallReinfroce();

    // Called by the store house and the time queues.
    void AddData(const StoreRecord& record);
    void UpdateData(const StoreRecord& record);
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);
    std::vector<QueueJob> jobs() const;
    std::vector<QueueJob> slowJobs() const;

private:
    void startTime();
    void collect(int question, ObjectId building);
    void mendWall(int question);
    void UpdateBuildingDate(const std::shared_ptr<tutorial::CityDataPB>& push);
    void UpdateCityResource(const tutorial::CityDataListPB& push);
    void UpdateCityState(const tutorial::CityDataPB& push);
    void renamed(const tutorial::NamePB& reply);

    std::map<ObjectId, std::unique_ptr<CityItem>> citys_;
    bool isUpgradeNow_ = false;
    engine::Listener tick_;
    engine::Listener output_;
    CommandCallbacks callbacks_;
};

CityMgr& cityMgr();
const CityItem& ownCity();  // one without anything before the host has told of it
