/*
 * Fills the page of one building with its picture at the present level and three facts, each with
 * a name, a value and an explanation. viewDidLoad asks for a redraw when the city changes and then
 * fills the page once itself. refreshViewdata reads the building from the city again and makes the
 * rows anew. The two constants at the top tie the page to the building's number and to a name by
 * which it can be made.
 */
#include "app/controllers/hero/HeroAltarController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/layout/Layout.h"

#include <string>
#include <utility>

namespace {

const BuildingScreen altar{Build_Cate::Build_HeroExpAltar, building<HeroAltarController>, noDoor};
const ListedScreens heroAltar{[](ScreenList& list) {
    list.add<HeroAltarController>("HeroAltarController", [] {
        return std::make_unique<HeroAltarController>(ObjectId{Build_Cate::Build_HeroExpAltar, 1});
    });
}};

// "hero_altar_title_add" is explained by "hero_altar_tips_add".
std::string tipOf(std::string_view title)
{
    // A title has to begin with these 17 characters, of which only the length is used:
    // "hero_altar_title_obj" leaves "obj" and gives "hero_altar_tips_obj". A shorter title would
    // make substr throw.
    constexpr std::string_view begin = "hero_altar_title_";
    return "hero_altar_tips_" + std::string{title.substr(begin.size())};
}

} // namespace

HeroAltarController::HeroAltarController(ObjectId building) : BuildingBaseController(building)
{
    hasMoreInfo = true;
    addChild(loadLayout("hero_altar"));
    get<Label>("lab_about").setText(DescriptionLT::GetDes(building.ObjectID));
}

void HeroAltarController::viewDidLoad()
{
    redrawOn(cityMgr());
    refreshViewdata();
}

void HeroAltarController::refreshViewdata()
{
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    // When the city has no such building, picture and values are those of level 1.
    const int lv = item ? item->lv() : 1;
    get<BuildingPlace>("place").show(building_.ObjectID, lv);
    const PairList* const product = BuildLT::GetProductReward(building_.ObjectID, lv);
    const std::pair<const char*, std::string> facts[]{
        {"hero_altar_title_add", functionCommon::convertPercent(buffMgr().GetAdditionPercentage(PropertyAdditionID::HeroExpAdd))},
        {"hero_altar_title_obj", functionCommon::convertPercent(BuildLT::GetInheritExp(building_.ObjectID, lv))},
        {"hero_altar_title_get",
         functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(product ? product->value(objectCateID::HERO_EXP, 0) : 0))}};
    Node& shown = get("facts");
    // The page is filled again with each redraw, so the old rows must go first; else three more
    // would be added below them.
    shown.removeChildren();
    for (const auto& [title, value] : facts) {
        Node& row = shown.addChild(loadLayout("altar_fact"));
        row.get<Label>("lab_value").setText(value);
        row.get<Label>("lab_name").setText(textOf(title));
        row.get<Label>("lab_tip").setText(textOf(tipOf(title)));
    }
}
