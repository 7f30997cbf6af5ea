#pragma once

#include "app/logic/city/BuildingLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"

#include <array>
#include <string>
#include <string_view>

// The people of the player's city, as pictures and figures name them.
inline std::string_view cityPeople()
{
    static constexpr std::array<std::string_view, 6> names{"human", "orc", "elf", "academy", "dwarf", "undead"};
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return names.at(std::size_t(city ? BuildingLogic::GetRace(*city) : 0));
}

// "_infantry" or "_cavalry" of them, as the city has them on its own page.
inline std::string citySoldier(std::string_view kind)
{
    const std::string_view people = cityPeople();
    return std::string{people == "human" ? "city" : people}.append(kind);
}
