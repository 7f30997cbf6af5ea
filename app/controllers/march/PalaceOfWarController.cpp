#include "app/controllers/march/PalaceOfWarController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Neighbours.h"
#include "app/models/player/OtherMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

const BuildingScreen halls{Build_Cate::Build_WarHalls, building<PalaceOfWarController>};
const BuildingScreen markets{Build_Cate::Build_Market, building<PalaceOfWarController>};
const ListedScreens listed{[](ScreenList& list) {
    list.add<PalaceOfWarController>("PalaceOfWarController", [] { return std::make_unique<PalaceOfWarController>(ObjectId{Build_Cate::Build_WarHalls, 1}); });
    list.add<PalaceOfWarController>("MarketController", [] { return std::make_unique<PalaceOfWarController>(ObjectId{Build_Cate::Build_Market, 1}); });
}};

}

PalaceOfWarController::PalaceOfWarController(ObjectId building) : BuildingBaseController(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
    hasMoreInfo = true;
    addChild(loadLayout("alliance_house"));
    get<Image>("img_building").setPicture(DescriptionLT::GetIcon(building.ObjectID));
    if (neighbours.allianceID() != 0)
        get<Label>("lab_alliance").setText(gModuleMgr.sharedMgr<OtherMgr>().GetAllianceNameWithSign());
    get<Button>("btn_alliance").onTap([] { functionCommon::openListed("AllianceViewController"); });
    get<Label>("lab_des").setText(DescriptionLT::GetDes(building.ObjectID));
}
