/*
 * Holds the player's cities, keeps them in step with the server and sends the wishes about their
 * buildings. Whole records come in through AddData and UpdateData, smaller pushes through the
 * handlers that the constructor registers; both change the CityItem first and dispatch events
 * afterwards, so listeners read the new state. A request leaves the buildings here as they are
 * until a push or record arrives, and its reply only brings news or an error. Once a second the
 * current city gets its tick, which each UpdateData of a known city sets up anew.
 */
#include "app/models/city/CityMgr.h"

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
#include "app/models/bag/OwnGoods.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/Scheduler.h"
#include "proto/ArmyPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/SingleDataPB.pb.h"

using namespace std::chrono_literals;

namespace {

const ItemCenter::Receives<CityMgr> receives{{objectCateID::CITY}};
const TimeQueueMgr::Owns<CityMgr> owns{{QueueType::BuildingProQue, QueueType::ParalysisProQue}};
const QueueJobs buildingJobs{QueueType::BuildingProQue, [] { return cityMgr().jobs(); }};
const QueueJobs slowJobs{QueueType::SlowProQue, [] { return cityMgr().slowJobs(); }};

// Goes through ownCity, so before there is a city each of these amounts is 0.
const OwnGoods resources{{objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE},
                         [](ObjectId resource) { return ownCity().resourceAmount(resource.ObjectID); }};

const BuffMgr::Adds buffShare(AdditionSource::Buffs, [](int addid, auto) { return buffMgr().fromBuffs(addid, cityMgr().id()); });
// Asks for the current city at each call, since it may change or be missing; without one the share
// is 0.
const BuffMgr::Adds buildingShare(AdditionSource::City, [](int addid, auto) {
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city ? city->GetPercentageNew(addid) : 0;
});

tutorial::BuildingDataPB about(ObjectId building)
{
    tutorial::BuildingDataPB wish;
    setObjectId(wish.mutable_buildingid(), building);
    return wish;
}

tutorial::BuildingDataPB about(ObjectId building, ProductionMode proMode)
{
    tutorial::BuildingDataPB wish = about(building);
    wish.set_productionmode(proMode);
    return wish;
}

void askToBuild(int question, const tutorial::BuildingDataPB& wish)
{
    // A handler instead of a plain table of errors, because the tip for a building that may stand
    // only once needs its name, taken from the id in the reply. Creating and rebuilding share it.
    CmdPB::ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, question, wish, {}, [](const tutorial::BuildingDataPB& reply) {
        if (reply.err() == ErrDefine::Err_Building_OnlyOne) {
            const std::string name = DescriptionLT::GetName(reply.buildingid().objectid());
            return ErrHandle::Handle(reply.err(), textOf("tip_error_building_is_onlyone", {{"buildName", name}}));
        }
        ErrHandle::Handle(reply.err(), {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"},
                                        {ErrDefine::Err_Resource, "tip_error_build_resource_lack"}});
    });
}

// Pays for the end of a countdown that keeps a building from its work.
void askToMend(int question, ObjectId building, std::int64_t timeID, CityNews news)
{
    tutorial::BuildingDataPB wish = about(building);
    // The building alone isn't enough: it can have one countdown for its state and another for
    // being slowed, and the id tells which of them is to end.
    wish.mutable_timeinfo()->set_timeid(timeID);
    CmdPB::ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, question, wish, [building, news] {
        cityMgr().dispatchModuleEvent({OperateType::CHANGE, building, news});
    });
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
        {CMD_CITY_MODULE, STC_UPDATE_BUILDING_DATA, this, &CityMgr::UpdateBuildingDate},
        {CMD_CITY_RESOURCE_MODULE, STC_UPDATE_CITY_RESOURCE_DATA, this, &CityMgr::UpdateCityResource},
        {CMD_CITY_MODULE, STC_UPDATE_CITY_STATE, this, &CityMgr::UpdateCityState},
    });
}

void CityMgr::Refresh()
{
    // Destroys the items, so no pointer to a city or building may be kept across a Refresh.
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
    // An existing item is kept, not replaced, so pointers to it stay good when the same city is
    // added again.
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
    // The order matters. UpdateData ignores a city that has no item yet, and it hands the record
    // to the registered parts only if the city is already the current one.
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
    // The pointer leads to the city data but owns the whole store record, which therefore lives as
    // long as the city or one of its buildings uses it.
    city->UpdateData({record, record->mutable_citydata()});
    // The parts belong to the current city alone, so a record of another city must not overwrite
    // what they took. They run after the city's own update and before the event, so listeners find
    // both up to date.
    if (id == this->id())
        for (const CityItem::Part* part : CityItem::Part::all())
            part->take(record->citydata());
    startTime();
    dispatchObjectIDEvent(id);
}

void CityMgr::startTime()
{
    tick_ = engine::scheduler().every(1s, [this] {
        // Looked up at every tick instead of captured, so that a city replaced or dropped in the
        // meantime isn't reached through a dead pointer.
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
    // Built anew at each call from the current city, with idle buildings left out. A job shares
    // the building's time info, so it shows the countdown itself and not a copy; level and state
    // are those of the moment of the call.
    std::vector<QueueJob> jobs;
    if (const CityItem* const city = GetCurrentCityItem())
        for (const BuildingItem* building : city->all())
            if (isRunning(building->timeInfo()))
                jobs.push_back(
                    {.timeInfo = building->timeInfo(), .object = building->id(), .level = building->lv(), .state = building->blockState()});
    return jobs;
}

// Like jobs, but from the countdown of the slowed state. A building can be in both lists at once,
// and here the block state isn't filled in.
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
    tutorial::BuildingDataPB wish;
    // Only the kind is set, since the building has no id of its own yet. The tag travels as x of
    // the position, where BuildingItem::tag reads it back.
    wish.mutable_buildingid()->set_objectid(kind);
    wish.mutable_mapblock()->mutable_posinfo()->set_x(tag);
    wish.set_productionmode(proMode);
    askToBuild(CTS_CREATE_BUILDING, wish);
}

void CityMgr::ReconstructionBuilding(ObjectId building, ProductionMode proMode, int target)
{
    tutorial::BuildingDataPB wish = about(building, proMode);
    wish.set_rebuildtargetid(target);
    askToBuild(CTS_REBUILDING, wish);
}

void CityMgr::UpgradeBuilding(ObjectId building, ProductionMode proMode)
{
    // Reports the level the castle is going to have. From level 9, an instant upgrade has already
    // made it 10, so nothing is added; otherwise it is still 9 and 1 is added. isUpgradeNow_ is
    // read when the reply comes, not when the question is sent.
    const auto told = [this](const tutorial::BuildingDataPB& reply) {
        // An instant upgrade has pushed the new level before this reply.
        if (reply.buildingid().objectid() == Build_Cate::Build_Castle)
            dataAnalysisMgr().mainBuildingUpagred(GetBuildCastleLv() + (isUpgradeNow_ ? 0 : 1));
    };
    CmdPB::ask<tutorial::BuildingDataPB>(
        CMD_CITY_MODULE, CTS_UPGRADE_BUILDING, about(building, proMode), told,
        {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"}, {ErrDefine::Err_Resource, "tip_error_upgrade_resource_lack"}});
}

void CityMgr::DemolishBuilding(ObjectId building, ProductionMode proMode)
{
    CmdPB::ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, CTS_DEMOLISH_BUILDING, about(building, proMode), {},
                                         {{ErrDefine::Err_Building_Queue_Is_Full, "tip_error_buildqueue_is_full"}});
}

void CityMgr::SpeedUpUpgradeByVip(ObjectId building)
{
    // The countdown may run out while the question is on its way, so that one error stays silent
    // and all others are shown.
    CmdPB::ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, CTS_BUING_SPEED_UP_BY_VIP, about(building), {}, [](const tutorial::BuildingDataPB& reply) {
        if (reply.err() != ErrDefine::Err_Not_Found_TimeID)  // else it has just ended by itself
            ErrHandle::Handle(reply.err());
    });
}

void CityMgr::sendGetBuildingResource(ObjectId building)
{
    collect(CTS_COLLECT_GOLD, building);
}

void CityMgr::sendGetFairyWood(ObjectId building)
{
    collect(CTS_COLLECT_TREE, building);
}

// Gold and wood differ only in the question. Too little to collect gets a tip of its own, any
// other error the usual handling.
void CityMgr::collect(int question, ObjectId building)
{
    CmdPB::ask<tutorial::BuildingDataPB>(CMD_CITY_MODULE, question, about(building), {}, [](const tutorial::BuildingDataPB& reply) {
        if (reply.err() == ErrDefine::Err_Collect_Little)
            ErrHandle::PopupTip({.content = textOf("lab_low_gold")});
        else
            ErrHandle::Handle(reply.err());
    });
}

void CityMgr::cancelParalysis(ObjectId building)
{
    // The id of the countdown is read at this moment from the building itself. One that doesn't
    // stand, or a missing city, means that nothing is sent.
    if (const BuildingItem* const found = ownCity().GetBuilding(building))
        askToMend(CTS_END_PARALYSIS, building, found->timeInfo()->timeid(), CityNews::END_PARALYSIS_BACK);
}

void CityMgr::cancelSlow(ObjectId building)
{
    // Takes slowTimeInfo, not timeInfo: with the wrong one the question would name the countdown
    // of construction or paralysis.
    if (const BuildingItem* const found = ownCity().GetBuilding(building))
        askToMend(CTS_END_SLOW, building, found->slowTimeInfo()->timeid(), CityNews::END_SLOW_BACK);
}

void CityMgr::ChangeCityName(ObjectId city, const std::string& name)
{
    tutorial::NamePB wish;
    setObjectId(wish.mutable_objectid(), city);
    wish.set_namestr(name);
    CmdPB::ask<tutorial::NamePB>(CMD_CITY_MODULE, CTS_CHANGE_CITY_NAME, wish, [this](const tutorial::NamePB& reply) { renamed(reply); });
}

void CityMgr::renamed(const tutorial::NamePB& reply)
{
    const ObjectId city = toObjectId(reply.objectid());
    const std::int64_t player = playerMgr().GetPlayerid();
    // The name is also kept in the record at otherMgr, which has to follow if it is loaded. The
    // event carries an empty building id, because the news concerns the city as a whole.
    if (const CityRecordPtr known = otherMgr().GetCityData(player, city))
        known->set_cityname(reply.namestr());
    dispatchModuleEvent({OperateType::CHANGE, {}, CityNews::Renamed, reply.namestr()});
    screens().showToast({.type = InfoType::ChangeName, .objectID = SpecialItem::CITY_CHANGE_NAME, .name = reply.namestr()});
}

void CityMgr::sendArmyConfig(int index, int type, const std::vector<ArmyConfigRow>& troops)
{
    tutorial::ArmySaveConfigPB wish;
    for (const ArmyConfigRow& row : troops) {
        auto* troop = wish.add_trooplist();
        troop->set_troopid(row.troopID);
        troop->set_count(row.count);
        // A row without a hero leaves the field unset instead of sending an empty id.
        if (row.heroID)
            setObjectId(troop->mutable_heroid(), row.heroID);
    }
    wish.set_index(index);
    wish.set_type(type);
    // Used for success and failure alike, so whoever waits for the event hears of both and finds
    // the error in the reply.
    const auto tell = [](const std::shared_ptr<tutorial::ArmySaveConfigPB>& reply) {
        ErrHandle::Handle(reply->err());
        gViewEvent.dispatchEvent(enent_send_army_config_back{reply});
    };
    CmdPB::ask<tutorial::ArmySaveConfigPB>(CMD_CITY_MODULE, CTS_DEFEND_ARMY_CONFIG, wish, tell, tell);
}

void CityMgr::getBoom(int index)
{
    tutorial::SingleDataPB wish;
    wish.set_key(index);
    CmdPB::ask<tutorial::SingleDataPB>(CMD_CITY_MODULE, CTS_BOOM_TO_MAX, wish);
}

void CityMgr::sendBuildingData()
{
    CmdPB::ask(CMD_CITY_MODULE, CTS_BUILDING_DATA, tutorial::BuildingDataPB{});
}

void CityMgr::getOutFire()
{
    mendWall(CTS_CITY_OUTFIRE);
}

void CityMgr::WallReinfroce()
{
    mendWall(CTS_WALL_REINFROCE);
}

// Putting out the fire and reinforcing the wall differ only in the question. The event goes out
// after a failure too, so a waiting view is always released by a reply.
void CityMgr::mendWall(int question)
{
    const auto tell = [](const tutorial::SingleDataPB& reply) {
        ErrHandle::Handle(reply.err());
        gViewEvent.dispatchEvent(event_boom_data_back{});
    };
    CmdPB::ask<tutorial::SingleDataPB>(CMD_CITY_MODULE, question, tell, tell);
}

void CityMgr::UpdateBuildingDate(const std::shared_ptr<tutorial::CityDataPB>& push)
{
    // The city counts down in the record itself, so afterwards every building has a time there.
    const bool isCastleUp =
        !push->buildinglist().empty() && Build_Cate::isCastle(push->buildinglist(0).buildingid().objectid()) && !push->buildinglist(0).has_timeinfo();
    // Creates the city if it isn't known, whereas UpdateCityResource and UpdateCityState leave an
    // unknown one out. isCastleUp has to be settled before this call.
    AddCityItemByCityID(toObjectId(push->cityid())).UpdateBuildinds(push);

    // Listeners may look at any building of this push, so the first event waits for the last change.
    for (const auto& entry : push->buildinglist())
        dispatchModuleEvent({toOperateType(entry.operation()), toObjectId(entry.buildingid())});

    // Only the first entry of the push is examined. A castle there without a time counts as risen,
    // while one with a time is still at work. The event's pointer shares the push, so a listener
    // may keep it.
    if (isCastleUp)
        gViewEvent.dispatchEvent(event_mian_city_up{{push, push->mutable_buildinglist(0)}});
}

void CityMgr::UpdateCityResource(const tutorial::CityDataListPB& push)
{
    // The amounts are set before the gains are told, so whoever reacts to a gain reads the new
    // stock. Cities that aren't known are skipped.
    for (const auto& entry : push.citydatalist())
        if (CityItem* const city = GetCityItemByCityID(toObjectId(entry.cityid())))
            city->SetResources(entry.cityresource());

    std::vector<Gain> gains;
    for (const auto& pair : push.addresourcelist())
        gains.push_back({static_cast<int>(pair.key()), pair.value()});
    // A push without gains is a mere correction of amounts and announces nothing.
    if (!gains.empty())
        itemCenter().tellGains(gains, push.systemcate());
}

void CityMgr::UpdateCityState(const tutorial::CityDataPB& push)
{
    const ObjectId id = toObjectId(push.cityid());
    // Replaces the whole block, including the fire and reinforcement times that tick has been
    // counting down, so the server's values take over again. The event goes out even if the city
    // isn't known.
    if (CityItem* const city = GetCityItemByCityID(id))
        city->setMapBlock(push.mapblock());
    dispatchObjectIDEvent(id);
}

CityMgr& cityMgr()
{
    return gModuleMgr.sharedMgr<CityMgr>();
}

const CityItem& ownCity()
{
    // Stands in while there is no city, so callers needn't check for null: its amounts are 0, its
    // lists are empty and GetBuilding finds nothing. The returned reference must not be kept,
    // because Refresh destroys the real city and a later call may return another.
    static const CityItem none{ObjectId{}};
    const CityItem* const own = cityMgr().GetCurrentCityItem();
    return own ? *own : none;
}
