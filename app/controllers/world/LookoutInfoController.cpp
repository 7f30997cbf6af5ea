/*
 * Presents the watchtower in two forms: a page with the building's picture and description, and a
 * small window with one row whose button leads to that page. Page title, row and window title all
 * read the name from DescriptionLT under Build_Watchtower, so they agree. The constant at the end
 * enters page and window into the screen list, under a name for each.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

// What a watchtower is for, on a page of its own.
namespace {

class LookoutInfoController final : public SimpleControllerBase {
public:
    LookoutInfoController()
    {
        title = DescriptionLT::GetName(Build_Cate::Build_Watchtower);
        Node& layout = addChild(loadLayout("lookout_info"));
        layout.get<BuildingPlace>("place").show(ObjectId{Build_Cate::Build_Watchtower, 1});
        layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(Build_Cate::Build_Watchtower));
    }
};

// A row that leads there.
class LookoutTowerCell final : public Node {
public:
    LookoutTowerCell()
    {
        Node& row = addChild(loadLayout("lookout_cell"));
        // The cell takes over the size of its loaded row, as the window below is fitted to the
        // height of what is put into it.
        setSize(row.size());
        row.get<Label>("lab_name").setText(DescriptionLT::GetName(Build_Cate::Build_Watchtower));
        row.get("btn_detail").onTap([] { gNavigationController->pushNew<LookoutInfoController>(); });
    }
};

const ListedScreens lookout{[](ScreenList& list) {
    list.add<LookoutInfoController>("LookoutInfoController");
    list.add<WindowBase>("LookoutTowerCell", [] {
        auto window = std::make_unique<WindowBase>(DescriptionLT::GetName(Build_Cate::Build_Watchtower), "MostSmall");
        window->setSpeaker(WhoSpeaks::scout);
        window->fitTo(window->addToWindowTop(std::make_unique<LookoutTowerCell>()).height() + 12);
        functionCommon::rememberWindow(*window);  // it gives way to the page
        return window;
    });
}};

}
