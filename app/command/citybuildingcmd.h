/*
 * Declares the requests about the city, its buildings, prisoners and armies, and the row in which
 * callers hand over troops. None of them returns a result.
 */
#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"

#include <cstdint>
#include <string>
#include <vector>

// One line of an army configuration.
struct ArmyConfigRow {
    // Neither this nor the count has a default, so whoever makes a row must fill both.
    int troopID;
    std::int64_t count;
    // Left empty, it means no hero. Only sendArmyConfig() reads it.
    ObjectId heroID{};
};

// Everything that the client asks about the player's city.
namespace citybuildingcmd {

// The kind stands in for an id, and the tag is the place where it shall stand.
void sendCreateBuilding(int kind, int tag, ProductionMode proMode);
void sendReconstructionBuilding(ObjectId building, ProductionMode proMode, int target);
void sendUpgradeBuilding(ObjectId building, ProductionMode proMode);
void sendDemolishBuilding(ObjectId building, ProductionMode proMode);
void sendSpeedUpByVip(ObjectId building);
void sendBuildingData();
void sendGetBuildingResource(ObjectId building);
void sendGetFairyWood(ObjectId building);
// Needs the id of the running time as well as the building, as sendCancelSlow() does.
void sendCancelParalysis(ObjectId building, std::int64_t timeID);
void sendCancelSlow(ObjectId building, std::int64_t timeID);
void sendChangeCityName(ObjectId city, const std::string& name);

// The index is the prisoner's within this city, also in the two requests below.
void sendReleaseHero(ObjectId city, int index);
void sendExecuteHero(ObjectId city, int index);
void sendHeroExtortion(ObjectId city, int index);
// Called for the hero's owner, who names the captor by player id.
void sendHeroExtortionPayment(std::int64_t captor, ObjectId hero, std::int64_t money);

void sendRequestProtectTroop(ObjectId city, int timeIndex, const std::vector<ArmyConfigRow>& troops, const PairList& resources = {});
void sendGetProtectTroop(ObjectId city);
void sendArmyConfig(int index, int type, const std::vector<ArmyConfigRow>& troops);  // type 0: the wall, 1: marches
void sendCityMonsterData();
void sendgetBoom(int index);
void sendgetOutFire();
void sendWallReinfroce();

}
