#include "app/constant/PropertyAdditionID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/player/Players.h"

namespace {

// From outside a city looks as its people build, or as its lord has paid for.
const PlayerCityPart look{[](const Request& request, const HostCity& own, tutorial::NotityCityPB& city) {
    const int bought = static_cast<int>(additionPercentage(request, PropertyAdditionID::CityAppearance));
    city.set_surface(bought > 0 ? bought : static_cast<int>(BuildingLogic::GetRace(own)));
}};

}
