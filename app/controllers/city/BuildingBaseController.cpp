/*
 * Titles a building's screen with the name of its kind and, when more is asked for, opens a window
 * that covers this very building.
 */
#include "app/controllers/city/BuildingBaseController.h"

#include "app/config/DescriptionLT.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/city/MoreInfoLogic.h"

BuildingBaseController::BuildingBaseController(ObjectId building) : building_(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
}

void BuildingBaseController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(DescriptionLT::GetName(building_.ObjectID), MoreInfoLogic::GetMoreInfo(building_));
}
