/*
 * Lists the new kinds of building for a block and opens the build screen for the one tapped. The
 * constructor's show gathers a Choice per kind, with its plan for the block, and the rows draw
 * them; city events run it again.
 */
#include "app/controllers/city/BuildingListViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/city/BuildingBuildViewController.h"
#include "app/models/city/CityMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

namespace {

const ListedScreens buildingList{[](ScreenList& list) {
    list.add<BuildingListViewController>("BuildingListViewController", [] { return std::make_unique<BuildingListViewController>(true, 1006); });
}};

struct Choice {
    BuildPlan plan;
    bool isCanCreate;
    bool isNew;  // the city has none of these yet
};

class BuildingCellLayer final : public Row {
public:
    BuildingCellLayer() : Row("jian_zhu_liebiao_huad")
    {
        setSwallows(false);
        // A row opens its screen even when isCanCreate is false, since the label only marks it.
        // The plan is read at the tap, so it is the one last set.
        onTap([this] { gNavigationController->pushNew<BuildingBuildViewController>(plan_); });
    }
    static int rowId(const Choice& choice) { return choice.plan.kind; }
    void setData(const Choice& choice)
    {
        plan_ = choice.plan;
        // Shows the look of level 1, the level at which a new building starts.
        get<Image>("img_building").setPicture(BuildLT::GetModelID(plan_.kind, 1));
        get<Label>("lab_name").setText(DescriptionLT::GetName(plan_.kind));
        get<Label>("lab_desc").setText(DescriptionLT::GetDes(plan_.kind));
        get("lab_condition").setVisible(!choice.isCanCreate);
        get("img_new").setVisible(choice.isNew);
    }

private:
    BuildPlan plan_;
};

} // namespace

BuildingListViewController::BuildingListViewController(bool isInner, int block)
{
    title = textOf("building_list");
    setHorizon("place_site");
    auto& list = addChild(loadLayout("building_list")).get<ListView>("list");
    // isInner and block are copied because the listener runs after the constructor has returned;
    // list is a child of this screen, so a reference will do.
    const auto show = [&list, isInner, block] {
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        if (!city)
            return;
        std::vector<Choice> choices;
        for (const int kind : newKinds(*city, isInner))
            choices.push_back({{.kind = kind, .block = block}, BuildingLogic::IsCanCreateBuilding(*city, kind), city->GetBuildingNum(kind) == 0});
        list.show<BuildingCellLayer>(std::move(choices));
    };
    keep(cityMgr().addModuleEventListener(show));
    show();
}
