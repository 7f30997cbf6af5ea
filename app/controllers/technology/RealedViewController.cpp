/*
 * Lists the technologies that are under a seal, one cell for each. Every technology event reads
 * the sealed list again, so a broken seal takes its row away without further steps. Rows carry ids
 * alone, and the cell looks the item up when it is filled.
 */
#include "app/controllers/technology/RealedViewController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/technology/TechCell.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens realed{[](ScreenList& list) { list.add<RealedViewController>("RealedViewController"); }};

class RealedCell final : public Row {
public:
    // The row's layout has to be there before panel_cell can be found, so cell_ is made after the
    // base. The tap reads technology_ late and follows the last setData.
    RealedCell() : Row("realed_cell"), cell_(get("panel_cell").add<TechCell>([this] { openTechnology(technology_); })) {}

    static int rowId(int technology) { return technology; }
    void setData(int technology)
    {
        technology_ = technology;
        if (const TechnologyItem* const item = researchInstituteMgr().GetTechnologyByID(technology))
            cell_.resetData(TechCell::dataOf(*item));
    }

private:
    int technology_ = 0;
    TechCell& cell_;
};

} // namespace

RealedViewController::RealedViewController()
{
    title = textOf("sealed_title");
    setHorizon("place_study");
    addChild(loadLayout("sealed_technologies"));
    bindNodes(*this, {{"list", list}});
    get<Label>("lab_tip").setText(textOf("sealed_remove_tip"));
}

void RealedViewController::viewDidLoad()
{
    keep(researchInstituteMgr().addModuleEventListener([this](const TechnologyEvent&) { refreshViewdata(); }));
    refreshViewdata();
}

void RealedViewController::refreshViewdata()
{
    std::vector<int> sealed;
    for (const TechnologyItem* const item : researchInstituteMgr().GetSealTechnologyList())
        sealed.push_back(item->ObjectID_);
    list->show<RealedCell>(std::move(sealed));
}
