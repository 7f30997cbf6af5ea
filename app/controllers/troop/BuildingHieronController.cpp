/*
 * Shows what an execution gives the army and how long that still lasts. The time left is asked of
 * the city and not counted here, so refresh runs at loading, every second and on news of the
 * execution time, and each run fills the whole screen again from the level of the altar and that
 * time.
 */
#include "app/controllers/troop/BuildingHieronController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/layout/Layout.h"

#include <array>

using namespace std::chrono_literals;

namespace {

const BuildingScreen altars{Build_Cate::Build_Altar, building<BuildingHieronController>, noDoor};
const ListedScreens buildingHieron{[](ScreenList& list) {
    list.add<BuildingHieronController>("BuildingHieronController", [] {
        return std::make_unique<BuildingHieronController>(ObjectId{Build_Cate::Build_Altar, 1});
    });
}};

// The position decides the row: the first entry fills lab_desc_1 and lab_buff_1, the fourth
// lab_desc_4 and lab_buff_4. A further entry needs such labels in the layout.
constexpr std::array blessings{
    PropertyAdditionID::TroopAttack, PropertyAdditionID::TroopAndTrapDefense, PropertyAdditionID::TroopAndTrapHealth, PropertyAdditionID::MarchSpeed};

} // namespace

BuildingHieronController::BuildingHieronController(ObjectId altar) : BuildingBaseController(altar)
{
    title = textOf("hieron_title");
    addChild(loadLayout("shen_miao")).get<BuildingPlace>("place").show(altar);
    get<Button>("btn_jump_to").onTap([] { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Prison); });
}

void BuildingHieronController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<enven_refresh_execute_time>([this] { refresh(); }));
    // No event comes merely because time passes, so the clock would stand still without this.
    keep(scheduler().every(1s, [this] { refresh(); }));
    refresh();
}

void BuildingHieronController::refresh()
{
    const BuildingItem* const altar = ownCity().GetBuilding(building_);
    // If the city has no such altar, the values of level 1 are shown.
    const PairList& shares = BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, altar ? altar->lv() : 1);
    for (std::size_t i = 0; i < blessings.size(); ++i) {
        const std::string row = std::to_string(i + 1);
        get<Label>("lab_desc_" + row).setText(DescriptionLT::GetName(blessings[i]));
        // The table holds fractions: 0.05 becomes +5%.
        get<Label>("lab_buff_" + row).setText("+" + functionCommon::numberText(shares.value(blessings[i]) * 100) + "%");
    }
    const std::int64_t left = ownCity().GetExecutionBuffTime();
    // At 0 or below the blessing counts as over.
    get<Label>("lab_state").setText(textOf(left > 0 ? "hieron_state_true" : "hieron_state_false"));
    get("panel_state_true").setVisible(left > 0);
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(left));
}
