#pragma once

#include "app/logic/city/BuildingLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"

#include <array>
#include <string_view>

// Who lives in the player's city, as pictures and figures name them.
inline std::string_view cityPeople()
{
    static constexpr std::array<std::string_view, 6> names{"human", "orc", "elf", "academy", "dwarf", "undead"};
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return names.at(std::size_t(city ? BuildingLogic::GetRace(*city) : 0));
}
