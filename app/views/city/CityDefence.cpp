/*
 * Works out the state of the city's defence and its fire as plain structs for the views. The
 * wall's level sets the maximum of points, the player's goods give the present number, and a table
 * of bands turns that into penalty and bar style.
 */
#include "app/views/city/CityDefence.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace functionCommon {

namespace {

struct Band {
    int above;  // points
    int penalty;
    std::string_view bar;
};
// Searched from the front, so the bounds must fall: 81 points take the first band, 80 already the
// second with penalty 5. The bound -1 catches 0, so a band is found for any number from 0 up.
constexpr std::array bands{
    Band{80, 0, "bar.green"}, Band{60, 5, "bar.gold"}, Band{40, 10, "bar.gold"}, Band{20, 15, "bar.gold"}, Band{-1, 20, "bar.red"},
};

int wallLevel()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city ? std::max(city->GetBuildingLevel(Build_Cate::Build_Wall).lv, 1) : 1;
}

}

CityBoom getBoomImgAndPer()
{
    const int wall = wallLevel();
    const std::int64_t maximum = BuildLT::GetBoomSize(Build_Cate::Build_Wall, wall);
    const std::int64_t owned = playerMgr().GetGoodsCount(objectCateID::CITY_BOOM);
    // Points beyond the maximum don't count, so the missing points, and the repair price with
    // them, don't turn negative.
    const std::int64_t now = std::clamp<std::int64_t>(owned, 0, maximum);
    const Band& band = *std::ranges::find_if(bands, [&](const Band& each) { return now > each.above; });
    return {
        .down = band.penalty > 0,
        .penalty = band.penalty,
        .bar = band.bar,
        .percent = maximum > 0 ? static_cast<int>(std::lround(100.0 * double(now) / double(maximum))) : 0,
        .now = now,
        .maximum = maximum,
        .repairPrice = (maximum - now) * BuildLT::GetBoomMoneySize(Build_Cate::Build_Wall, wall),
    };
}

CityFire getCityFireData()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return {};
    const tutorial::CityBlockPB& block = city->mapBlock();
    return {block.firecount(), block.lossboompermin(), block.reinforceremaintime(), block.fireremaintime()};
}

}
