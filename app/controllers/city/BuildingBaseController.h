#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"

// The base of the screens that a building opens: barracks, hospital, market... They know their building before they show
// anything, and tell about all its levels.
//
//     const BuildingScreen market{Build_Cate::Build_Market, building<MarketController>, {"icon_function_resource_help", "help"}};
class BuildingBaseController : public SimpleControllerBase {
public:
    explicit BuildingBaseController(ObjectId building);

    void btnMoreInfoCallback() override;

protected:
    const ObjectId building_;
};
