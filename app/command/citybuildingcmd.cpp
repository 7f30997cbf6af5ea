/*
 * Turns what the player does in the city into messages and sends them through CmdPB::sendpbtable.
 * The helpers at the top fill the parts that several requests share, and the action number tells
 * apart those with the same content. Most go to CMD_CITY_MODULE, but ransom goes to
 * CMD_HERO_MODULE. No state is kept between calls, and answers are not read here.
 */
#include "app/command/citybuildingcmd.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "proto/ArmyPB.pb.h"
#include "proto/BuildPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PrisonPB.pb.h"
#include "proto/SingleDataPB.pb.h"

namespace {

// The base of requests about a building that already stands; callers add what else their action
// needs.
tutorial::BuildingDataPB aboutBuilding(ObjectId building)
{
    tutorial::BuildingDataPB request;
    setObjectId(request.mutable_buildingid(), building);
    return request;
}

// The prisoner is named by an index together with the city, not by the id of a hero.
tutorial::PrisonRequestPB aboutPrisoner(ObjectId city, int index)
{
    tutorial::PrisonRequestPB request;
    request.set_index(index);
    setObjectId(request.mutable_cityid(), city);
    return request;
}

// For actions that need just the building and the way of production, as upgrading and demolishing
// do.
void sendAboutBuilding(int action, ObjectId building, ProductionMode proMode)
{
    tutorial::BuildingDataPB request = aboutBuilding(building);
    request.set_productionmode(proMode);
    CmdPB::sendpbtable(CMD_CITY_MODULE, action, request);
}

// For actions that end a running time: the building alone isn't enough, the id of that time goes
// along.
void sendAboutCountdown(int action, ObjectId building, std::int64_t timeID)
{
    tutorial::BuildingDataPB request = aboutBuilding(building);
    request.mutable_timeinfo()->set_timeid(timeID);
    CmdPB::sendpbtable(CMD_CITY_MODULE, action, request);
}

}

namespace citybuildingcmd {

void sendCreateBuilding(int kind, int tag, ProductionMode proMode)
{
    tutorial::BuildingDataPB request;
    // The new building has no id of its own yet, so its kind takes that place, and aboutBuilding()
    // can't be used.
    request.mutable_buildingid()->set_objectid(kind);
    // The place is a single number, sent as x; y stays unset.
    request.mutable_mapblock()->mutable_posinfo()->set_x(tag);
    request.set_productionmode(proMode);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_CREATE_BUILDING, request);
}

void sendReconstructionBuilding(ObjectId building, ProductionMode proMode, int target)
{
    tutorial::BuildingDataPB request = aboutBuilding(building);
    request.set_productionmode(proMode);
    // The building keeps its id in the request, and only the target says what it shall become.
    request.set_rebuildtargetid(target);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_REBUILDING, request);
}

void sendUpgradeBuilding(ObjectId building, ProductionMode proMode)
{
    sendAboutBuilding(CTS_UPGRADE_BUILDING, building, proMode);
}

void sendDemolishBuilding(ObjectId building, ProductionMode proMode)
{
    sendAboutBuilding(CTS_DEMOLISH_BUILDING, building, proMode);
}

void sendSpeedUpByVip(ObjectId building)
{
    // Sends no production mode, unlike a usual upgrade.
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_BUING_SPEED_UP_BY_VIP, aboutBuilding(building));
}

void sendBuildingData()
{
    // An empty message: it names no building.
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_BUILDING_DATA, tutorial::BuildingDataPB{});
}

void sendGetBuildingResource(ObjectId building)
{
    // Differs from the request for fairy wood only in the action, so the caller must choose by the
    // kind of building.
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_COLLECT_GOLD, aboutBuilding(building));
}

void sendGetFairyWood(ObjectId building)
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_COLLECT_TREE, aboutBuilding(building));
}

void sendCancelParalysis(ObjectId building, std::int64_t timeID)
{
    sendAboutCountdown(CTS_END_PARALYSIS, building, timeID);
}

void sendCancelSlow(ObjectId building, std::int64_t timeID)
{
    sendAboutCountdown(CTS_END_SLOW, building, timeID);
}

void sendChangeCityName(ObjectId city, const std::string& name)
{
    tutorial::NamePB request;
    setObjectId(request.mutable_objectid(), city);
    request.set_namestr(name);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_CHANGE_CITY_NAME, request);
}

void sendReleaseHero(ObjectId city, int index)
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_RELEASE_HERO, aboutPrisoner(city, index));
}

void sendExecuteHero(ObjectId city, int index)
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_EXECUTED_HERO, aboutPrisoner(city, index));
}

void sendHeroExtortion(ObjectId city, int index)
{
    // The captor's side: the hero is named by city and index, as in release and execution, but the
    // message is another and goes to the hero module.
    tutorial::BlackailHeroPB request;
    request.set_index(index);
    setObjectId(request.mutable_cityid(), city);
    CmdPB::sendpbtable(CMD_HERO_MODULE, CTS_BLACKMAIL_HERO, request);
}

void sendHeroExtortionPayment(std::int64_t captor, ObjectId hero, std::int64_t money)
{
    tutorial::BlackailHeroPB request;
    // The payer's side uses the same message with other fields: the captor's player id, the hero's
    // own id and the money, but no city or index.
    request.set_playerid(captor);
    setObjectId(request.mutable_heroid(), hero);
    request.set_money(money);
    CmdPB::sendpbtable(CMD_HERO_MODULE, CTS_PAYRANSOM, request);
}

void sendRequestProtectTroop(ObjectId city, int timeIndex, const std::vector<ArmyConfigRow>& troops, const PairList& resources)
{
    tutorial::BunkerDataPB request;
    setObjectId(request.mutable_cityid(), city);
    request.set_timeindex(timeIndex);
    // Only troop and count are sent; a hero in the row is passed over.
    for (const ArmyConfigRow& row : troops) {
        auto* troop = request.add_trooplist();
        troop->set_key(row.troopID);
        troop->set_value(row.count);
    }
    // With the default of no resources this adds nothing, and the list stays empty.
    for (const Pair& pair : resources) {
        auto* paid = request.add_resource();
        paid->set_key(pair.key);
        // The message takes whole numbers, so a fraction, if there is one, is cut off and not
        // rounded: 2.9 would become 2.
        paid->set_value(static_cast<std::int64_t>(pair.value));
    }
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_REQUEST_PROTECT_TROOP, request);
}

void sendGetProtectTroop(ObjectId city)
{
    tutorial::BunkerDataPB request;
    setObjectId(request.mutable_cityid(), city);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_GET_PROTECT_TROOP, request);
}

void sendArmyConfig(int index, int type, const std::vector<ArmyConfigRow>& troops)
{
    tutorial::ArmySaveConfigPB request;
    for (const ArmyConfigRow& row : troops) {
        auto* troop = request.add_trooplist();
        troop->set_troopid(row.troopID);
        troop->set_count(row.count);
        // Without a hero the field stays unset, instead of carrying an empty id.
        if (row.heroID)
            setObjectId(troop->mutable_heroid(), row.heroID);
    }
    // Index and type together tell which configuration is meant; the rows are sent whole, not as
    // changes to an earlier one.
    request.set_index(index);
    request.set_type(type);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_DEFEND_ARMY_CONFIG, request);
}

void sendCityMonsterData()
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_GET_CITYMONSTER_DATA);
}

void sendgetBoom(int index)
{
    tutorial::SingleDataPB request;
    // The index travels as the key of a general pair, whose value stays unset.
    request.set_key(index);
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_BOOM_TO_MAX, request);
}

void sendgetOutFire()
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_CITY_OUTFIRE);
}

void sendWallReinfroce()
{
    CmdPB::sendpbtable(CMD_CITY_MODULE, CTS_WALL_REINFROCE);
}

}
