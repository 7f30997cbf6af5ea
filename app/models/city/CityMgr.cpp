#include "app/models/city/CityMgr.h"

#include "app/command/citybuildingcmd.h"
#include "app/component/Screens.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Scheduler.h"
#include "proto/ArmyPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/SingleDataPB.pb.h"

using namespace std::chrono_literals;

namespace {

const ItemCenter::Receives<CityMgr> receives{{objectCateID::CITY}};
const TimeQueueMgr::Owns<CityMgr> owns{{QueueType::BuildingProQue, QueueType::ParalysisProQue}};
const QueueLogic::Jobs buildingJobs{QueueType::BuildingProQue, [] { return gModuleMgr.sharedMgr<CityMgr>().jobs(); }};
const QueueLogic::Jobs slowJobs{QueueType::SlowProQue, [] { return gModuleMgr.sharedMgr<CityMgr>().slowJobs(); }};

const BuffMgr::Adds buildingShare{AdditionSource::City, [](int addid, auto) {
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    return city ? city->GetPercentage(addid) : 0;
}};

void showCollectError(int err)
{
    constexpr int nothingToCollect = 203;
    screens().stopWaiting();
    if (err == nothingToCollect)
        ErrHandle::PopupTip({.content = textOf("lab_low_gold")});
    else
        ErrHandle::Handle(err);
}

}

CityMgr::CityMgr(Svrconn& svrconn)
{
    // Buildings, research, heroes, buffs: whatever changes the output comes with a message, so nobody has to remember it.
    output_ = svrconn.MESSAGES_TAKEN.connect([this] {
        if (CityItem* const city = GetCurrentCityItem())
            city->refreshOutput();
    });

    callbacks_ = svrconn.addcmdcbtable({
        {CMD_CITY_MODULE, STC_CREATE_BUILDING_BACK, this, &CityMgr::CreateBuildingRsp},
        {CMD_CITY_MODULE, STC_REBUILDING_BACK, this, &CityMgr::CreateBuildingRsp},
        {CMD_CITY_MODULE, STC_UPGRADE_BUILDING_BACK, this, &CityMgr::UpgradeBuildingRsp},
        {CMD_CITY_MODULE, STC_DEMOLISH_BUILDING_BACK, this, &CityMgr::DemolishBuildingRsp},
        {CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, this, &CityMgr::UpdateBuildingDateRsp},
        {CMD_CITY_RESOURCE_MODULE, STC_UPDATE_CITY_RESOURCE_DATA, this, &CityMgr::UpdateCityResourceRsp},
        {CMD_CITY_MODULE, STC_UPDATE_CITY_STATE, this, &CityMgr::UpdateCityStateRsp},
        {CMD_CITY_MODULE, STC_CHANGE_CITY_NAME_BACK, this, &CityMgr::ChangeCityNameRsp},
        {CMD_CITY_MODULE, STC_BUING_SPEED_UP_BY_VIP_BACK, this, &CityMgr::SpeedUpByVipRsp},
        {CMD_CITY_MODULE, STC_COLLECT_GOLD_BACK, this, &CityMgr::GetBuildingResourceRsp},
        {CMD_CITY_MODULE, STC_COLLECT_TREE_BACK, this, &CityMgr::GetBuildingResourceRsp},
        {CMD_CITY_MODULE, STC_END_PARALYSIS_BACK, this, &CityMgr::cancelParalysisRsp},
        {CMD_CITY_MODULE, STC_END_SLOW_BACK, this, &CityMgr::cancelSlowRsp},
        {CMD_CITY_MODULE, STC_DEFEND_ARMY_CONFIG_BACK, this, &CityMgr::getDefendArmyConfigRsp},
        {CMD_CITY_MODULE, STC_BOOM_TO_MAX_BACK, this, &CityMgr::getBoomRsp},
        {CMD_CITY_MODULE, STC_CITY_OUTFIRE_BACK, this, &CityMgr::WallRsp},
        {CMD_CITY_MODULE, STC_WALL_REINFROCE_BACK, this, &CityMgr::WallRsp},
    });
}

void CityMgr::Refresh()
{
    citys_.clear();
    isUpgradeNow_ = false;
    tick_.end();
}

CityItem* CityMgr::GetCityItemByCityID(ObjectId city) const
{
    const auto found = citys_.find(city);
    return found == citys_.end() ? nullptr : found->second.get();
}

CityItem& CityMgr::AddCityItemByCityID(ObjectId city)
{
    auto& item = citys_[city];
    if (!item)
        item = std::make_unique<CityItem>(city);
    return *item;
}

void CityMgr::SetCurrentCityID(ObjectId city)
{
    ObjectID_ = city.ObjectID;
    PrivateID_ = city.PrivateID;
}

int CityMgr::GetBuildCastleLv() const
{
    const CityItem* const city = GetCurrentCityItem();
    return city ? BuildingLogic::GetClastInfo(*city).lv : 0;
}

void CityMgr::AddData(const StoreRecord& record)
{
    const ObjectId city = toObjectId(record->objectid());
    AddCityItemByCityID(city);
    SetCurrentCityID(city);
    UpdateData(record);
}

void CityMgr::UpdateData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    CityItem* const city = GetCityItemByCityID(id);
    if (!city)
        return;
    city->UpdateData({record, record->mutable_citydata()});
    if (id == this->id())
        gModuleMgr.sharedMgr<BarracksMgr>().UpdateData(record->citydata());
    startTime();
    dispatchObjectIDEvent(id);
}

void CityMgr::startTime()
{
    tick_ = engine::scheduler().every(1s, [this] {
        if (CityItem* const city = GetCurrentCityItem())
            city->tick();
    });
}

void CityMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    if (CityItem* const city = GetCurrentCityItem())
        city->UpdateBuildQueue(timeInfo);
}

std::vector<QueueJob> CityMgr::jobs() const
{
    std::vector<QueueJob> jobs;
    if (const CityItem* const city = GetCurrentCityItem())
        for (const BuildingItem* building : city->all())
            if (isRunning(building->timeInfo()))
                jobs.push_back({.timeInfo = building->timeInfo(),
                                .object = building->id(),
                                .level = building->lv(),
                                .state = building->blockState()});
    return jobs;
}

std::vector<QueueJob> CityMgr::slowJobs() const
{
    std::vector<QueueJob> jobs;
    if (const CityItem* const city = GetCurrentCityItem())
        for (const BuildingItem* building : city->all())
            if (isRunning(building->slowTimeInfo()))
                jobs.push_back({.timeInfo = building->slowTimeInfo(), .object = building->id(), .level = building->lv()});
    return jobs;
}

void CityMgr::CreateBuilding(int kind, int tag, ProductionMode proMode)
{
    citybuildingcmd::sendCreateBuilding(kind, tag, proMode);
}

void CityMgr::ReconstructionBuilding(ObjectId building, ProductionMode proMode, int target)
{
    citybuildingcmd::sendReconstructionBuilding(building, proMode, target);
}

void CityMgr::UpgradeBuilding(ObjectId building, ProductionMode proMode)
{
    citybuildingcmd::sendUpgradeBuilding(building, proMode);
}

void CityMgr::DemolishBuilding(ObjectId building, ProductionMode proMode)
{
    citybuildingcmd::sendDemolishBuilding(building, proMode);
}

void CityMgr::SpeedUpUpgradeByVip(ObjectId building)
{
    citybuildingcmd::sendSpeedUpByVip(building);
}

void CityMgr::sendGetBuildingResource(ObjectId building)
{
    citybuildingcmd::sendGetBuildingResource(building);
}

void CityMgr::sendGetFairyWood(ObjectId building)
{
    citybuildingcmd::sendGetFairyWood(building);
}

void CityMgr::ChangeCityName(ObjectId city, const std::string& name)
{
    citybuildingcmd::sendChangeCityName(city, name);
}

void CityMgr::cancelParalysis(ObjectId building)
{
    if (const BuildingItem* const found = GetCurrentCityItem()->GetBuilding(building))
        citybuildingcmd::sendCancelParalysis(building, found->timeInfo()->timeid());
}

void CityMgr::cancelSlow(ObjectId building)
{
    if (const BuildingItem* const found = GetCurrentCityItem()->GetBuilding(building))
        citybuildingcmd::sendCancelSlow(building, found->slowTimeInfo()->timeid());
}

void CityMgr::CreateBuildingRsp(const tutorial::BuildingDataPB& reply)
{
    if (reply.err() == ErrDefine::Err_Building_OnlyOne) {
        const std::string name = DescriptionLT::GetName(reply.buildingid().objectid());
        return ErrHandle::Handle(reply.err(), textOf("tip_error_building_is_onlyone", {{"buildName", name}}));
    }
    ErrHandle::Handle(reply.err(), {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"},
                                    {ErrDefine::Err_Resource, "tip_error_build_resource_lack"}});
}

void CityMgr::UpgradeBuildingRsp(const tutorial::BuildingDataPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err(), {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"},
                                               {ErrDefine::Err_Resource, "tip_error_upgrade_resource_lack"}});
    // An instant upgrade has pushed the new level before this reply.
    if (reply.buildingid().objectid() == Build_Cate::Build_Castle)
        gModuleMgr.sharedMgr<DataAnalysisMgr>().mainBuildingUpagred(GetBuildCastleLv() + (isUpgradeNow_ ? 0 : 1));
}

void CityMgr::DemolishBuildingRsp(const tutorial::BuildingDataPB& reply)
{
    ErrHandle::Handle(reply.err(), {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"}});
}

void CityMgr::UpdateBuildingDateRsp(const std::shared_ptr<tutorial::CityDataPB>& push)
{
    // The city counts down in the record itself, so afterwards every building has a time there.
    const bool isCastleUp = !push->buildinglist().empty() && Build_Cate::isCastle(push->buildinglist(0).buildingid().objectid()) &&
                            !push->buildinglist(0).has_timeinfo();
    AddCityItemByCityID(toObjectId(push->cityid())).UpdateBuildinds(push);

    // Listeners may look at any building of this push, so the first event waits for the last change.
    for (const auto& entry : push->buildinglist())
        dispatchModuleEvent({toOperateType(entry.operation()), toObjectId(entry.buildingid())});

    if (isCastleUp)
        gViewEvent.dispatchEvent(event_mian_city_up{{push, push->mutable_buildinglist(0)}});
}

void CityMgr::UpdateCityResourceRsp(const tutorial::CityDataListPB& push)
{
    for (const auto& entry : push.citydatalist())
        if (CityItem* const city = GetCityItemByCityID(toObjectId(entry.cityid())))
            city->SetResourceList(entry.cityresource().resourcelist());

    std::vector<Gain> gains;
    for (const auto& pair : push.addresourcelist())
        gains.push_back({static_cast<int>(pair.key()), pair.value()});
    if (!gains.empty())
        gModuleMgr.sharedMgr<ItemCenter>().tellGains(gains, push.systemcate());
}

void CityMgr::UpdateCityStateRsp(const tutorial::CityDataPB& push)
{
    const ObjectId id = toObjectId(push.cityid());
    if (CityItem* const city = GetCityItemByCityID(id))
        city->setMapBlock(push.mapblock());
    dispatchObjectIDEvent(id);
}

void CityMgr::ChangeCityNameRsp(const tutorial::NamePB& reply)
{
    if (reply.err() != ErrDefine::Err_None) {
        ErrHandle::Handle(reply.err());
        return;
    }
    const ObjectId city = toObjectId(reply.objectid());
    const std::int64_t player = gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
    if (const CityRecordPtr known = gModuleMgr.sharedMgr<OtherMgr>().GetCityData(player, city))
        known->set_cityname(reply.namestr());
    dispatchModuleEvent({OperateType::CHANGE, {}, CityNews::Renamed, reply.namestr()});
    screens().showToast({.type = InfoType::ChangeName, .objectID = SpecialItem::CITY_CHANGE_NAME, .name = reply.namestr()});
}

void CityMgr::SpeedUpByVipRsp(const tutorial::BuildingDataPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_Not_Found_TimeID)  // else it has just ended by itself
        ErrHandle::Handle(reply.err());
}

void CityMgr::GetBuildingResourceRsp(const tutorial::BuildingDataPB& reply)
{
    showCollectError(reply.err());
}

void CityMgr::cancelParalysisRsp(const tutorial::BuildingDataPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.err());
    else
        dispatchModuleEvent({OperateType::CHANGE, toObjectId(reply.buildingid()), CityNews::END_PARALYSIS_BACK});
}

void CityMgr::cancelSlowRsp(const tutorial::BuildingDataPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.err());
    else
        dispatchModuleEvent({OperateType::CHANGE, toObjectId(reply.buildingid()), CityNews::END_SLOW_BACK});
}

void CityMgr::sendArmyConfig(int index, int type, const std::vector<ArmyConfigRow>& troops)
{
    citybuildingcmd::sendArmyConfig(index, type, troops);
}

void CityMgr::getDefendArmyConfigRsp(const std::shared_ptr<tutorial::ArmySaveConfigPB>& reply)
{
    screens().stopWaiting();
    ErrHandle::Handle(reply->err());
    gViewEvent.dispatchEvent(enent_send_army_config_back{reply});
}

void CityMgr::getBoom(int index)
{
    citybuildingcmd::sendgetBoom(index);
}

void CityMgr::getOutFire()
{
    citybuildingcmd::sendgetOutFire();
}

void CityMgr::WallReinfroce()
{
    citybuildingcmd::sendWallReinfroce();
}

void CityMgr::getBoomRsp(const tutorial::SingleDataPB& reply)
{
    ErrHandle::Handle(reply.err());
}

void CityMgr::WallRsp(const tutorial::SingleDataPB& reply)
{
    ErrHandle::Handle(reply.err());
    gViewEvent.dispatchEvent(event_boom_data_back{});
}
