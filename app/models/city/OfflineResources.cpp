/*
 * Notes stock and net output per resource when the player leaves, and works out from these notes
 * what was made while he was away. The flag isDue links the two halves: it starts as true and
 * blocks saving until setNoOnlineResstate(false), so the old notes stay readable until then.
 */
#include "app/models/city/OfflineResources.h"

#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

namespace functionCommon {

namespace {

struct Noted {
    int resource;
    std::string_view have;
    std::string_view out;  // hundredths a second
};
constexpr std::array noted{
    Noted{objectCateID::FOOD, "lastfoodhave", "lastfoodout"},     Noted{objectCateID::WOOD, "lastwoodhave", "lastwoodout"},
    Noted{objectCateID::STONE, "laststonehave", "laststoneout"},  Noted{objectCateID::ORE, "lastorehave", "lastoreout"},
    Noted{objectCateID::SILVER, "lastslivehave", "lastsliveout"},
};

constexpr std::int64_t shortestAbsence = 5 * 60;

bool isDue = true;

std::string ofPlayer(std::string_view key)
{
    return std::string{key} + playerMgr().keptAs();
}

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

}

void outGameSaveResInfo()
{
    if (isDue || !city())
        return;
    auto& notes = engine::preferences();
    for (const Noted& each : noted) {
        const auto info = BuildingLogic::GetResourceInfo(*city(), each.resource);
        const double eaten = each.resource == objectCateID::FOOD ? city()->troopUpKeep() : 0;
        notes.set(ofPlayer(each.have), info.TotalOwn);
        // Turns output an hour into hundredths a second: 3600 an hour / 36 = 100, which is one a
        // second. The food the troops eat comes off first, so the noted figure may be negative.
        notes.set(ofPlayer(each.out), std::int64_t{std::llround((double(info.TotalOutPut) - eaten) / 36)});
    }
    notes.set(ofPlayer("lastservertime"), presentTime());
}

bool getNoOnlineResstate()
{
    return isDue;
}

void setNoOnlineResstate(bool due)
{
    isDue = due;
}

std::vector<OfflineGain> getOfflineGains()
{
    const auto& notes = engine::preferences();
    const std::int64_t left = notes.integer(ofPlayer("lastservertime"));
    // Without a note left is 0, so away is 0 too and falls under the shortest absence.
    const std::int64_t away = left ? presentTime() - left : 0;
    std::vector<OfflineGain> gains;
    if (away < shortestAbsence)
        return gains;
    for (const Noted& each : noted) {
        // An army that eats more than the farms yield leaves nothing to tell of.
        const std::int64_t made = std::max<std::int64_t>(std::llround(double(notes.integer(ofPlayer(each.out))) / 100 * double(away)), 0);
        const std::int64_t capacity = city() ? BuildingLogic::GetResourceInfo(*city(), each.resource).TotalCapacity : 0;
        // A stock above capacity leaves no room instead of a negative one. With 600 made, capacity
        // 1000 and 600 in store, room is 400: the gain is 400 and isFull is true. If made equals
        // room, isFull stays false.
        const std::int64_t room = std::max<std::int64_t>(capacity - notes.integer(ofPlayer(each.have)), 0);
        gains.push_back({each.resource, std::min(made, room), made > room});
    }
    return gains;
}

}
