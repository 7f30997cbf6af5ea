/*
 * Fills a screen with a building's picture, its description and a button to the screen that
 * creates an alliance, and builds the listener that opens the same building anew once membership
 * ends.
 */
#include "app/controllers/march/AllianceHouse.h"

#include "app/config/DescriptionLT.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/layout/Layout.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

void inviteToAlliance(Node& screen, int building)
{
    Node& layout = screen.addChild(loadLayout("alliance_house"));
    layout.get<BuildingPlace>("place").show({building, 1});
    layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(building));
    layout.get<Button>("btn_alliance").onTap([] { functionCommon::openListed("AllianceCreateController"); });
}

engine::Listener invitesWhoIsSentAway(int building)
{
    return tellsOfAlliancesEnd([building] {
        // Going back to the main screen first removes the member's view, so the building opens
        // straight above it.
        functionCommon::popToMain();
        functionCommon::openBuildingLayerByObjID(building);
    });
}
