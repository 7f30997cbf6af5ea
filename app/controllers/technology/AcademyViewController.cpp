/*
 * Shows the research institute: the running research with its time bar, and a list of cells that
 * lead to the research trees and, while something is sealed, to the sealed technologies.
 * Technology and queue events both end in refreshViewdata, which draws the job panel, the cells
 * and the sealed label anew from the managers. AcademyScrollViewLayer turns the managers' data
 * into entries, and a tapped cell hands its entry to open, which picks the screen. The layout has
 * to be loaded before nodes are bound and the list is wrapped.
 */
#include "app/controllers/technology/AcademyViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/technology/RealedViewController.h"
#include "app/controllers/technology/TechCommonViewController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/city/MoreInfoLogic.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace Build_Cate;

namespace {

const BuildingScreen institutes{Build_Institute, building<AcademyViewController>, {"icon_function_academy", "push_technology"}};
const ListedScreens academy{[](ScreenList& list) {
    list.add<AcademyViewController>("AcademyViewController", [] { return std::make_unique<AcademyViewController>(ObjectId{Build_Institute, 1}); });
}};

void open(const AcademyScrollViewLayer::Entry& entry)
{
    if (entry.tree)
        gNavigationController->pushNew<TechCommonViewController>(*entry.tree);
    else
        gNavigationController->pushNew<RealedViewController>();
}

bool holdsSeal(const TechTree& tree)
{
    return std::ranges::any_of(researchInstituteMgr().GetTechnologyListByCate(tree.cate), &TechnologyItem::isSealed);
}

class MenuCell_Academy final : public Row {
public:
    MenuCell_Academy() : Row("academy_cell")
    {
        bindNodes(*this, {{"img_obj", img_obj}, {"lab_obj_name", lab_obj_name}, {"Lab_SealReminder", Lab_SealReminder}});
        // The tap reads entry_ when it happens, so the cell opens whatever the last setData gave
        // it.
        get<Button>("btn_to").onTap([this] { open(entry_); });
    }
    // The sealed entry has no tree to take a number from, so a fixed word keeps its id apart from
    // the trees' ids.
    static std::string rowId(const AcademyScrollViewLayer::Entry& entry) { return entry.tree ? std::to_string(entry.tree->cate) : "sealedTech"; }
    void setData(const AcademyScrollViewLayer::Entry& entry)
    {
        entry_ = entry;
        img_obj->setPicture(entry.tree ? entry.tree->icon : "icon_seal");
        lab_obj_name->setText(entry.tree ? entry.tree->title() : textOf("sealed_title"));
        Lab_SealReminder->setVisible(entry.tree && holdsSeal(*entry.tree));
    }

private:
    AcademyScrollViewLayer::Entry entry_;
    Image* img_obj = nullptr;
    Label* lab_obj_name = nullptr;
    Label* Lab_SealReminder = nullptr;
};

} // namespace

std::vector<AcademyScrollViewLayer::Entry> AcademyScrollViewLayer::entries() const
{
    std::vector<Entry> entries;
    // This comes before the city is looked up, so the sealed entry is returned even when there is
    // no current city.
    if (researchInstituteMgr().checkSealTechnology())
        entries.push_back({});
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return entries;
    // The entries keep these pointers, and a tap later passes the tree on by reference, so the
    // trees must outlive the cells.
    std::vector<const TechTree*> trees;
    for (const TechTree& tree : TechConfig())
        trees.push_back(&tree);
    for (const TechTree* const tree : BuildingLogic::GetBuildDataByOid(*city, trees, Build_Institute))
        entries.push_back({tree});
    return entries;
}

void AcademyScrollViewLayer::refreshScroll()
{
    std::vector<Entry> all = entries();
    // Five entries give five columns, while one or two still give three. The size has to be read
    // before the next line moves the entries away.
    listView->setColumns(std::max(3, int(all.size())));  // all in one row
    listView->show<MenuCell_Academy>(std::move(all));
}

AcademyViewController::AcademyViewController(ObjectId institute) : institute_(institute)
{
    speaker = WhoSpeaks::scholar;
    title = DescriptionLT::GetName(Build_Institute);
    hasMoreInfo = true;
    addChild(loadLayout("academy")).get<BuildingPlace>("place").show(institute);
    bindNodes(*this, {{"panel_job", panel_job}});
    // The list exists only once the layout is loaded, which is why categories_ is optional and
    // filled here.
    categories_.emplace(get<ListView>("listView"));
}

void AcademyViewController::viewDidLoad()
{
    keep(::researchInstituteMgr().addModuleEventListener([this](const TechnologyEvent&) { refreshViewdata(); }));
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent&) { refreshViewdata(); }));
    refreshViewdata();
}

void AcademyViewController::refreshViewdata()
{
    showJob();
    categories_->refreshScroll();
    get("lab_sealed").setVisible(researchInstituteMgr().checkSealTechnology());
}

// There is one research at a time.
void AcademyViewController::showJob()
{
    const auto queues = QueueLogic::GetTechnologyTimeQueue();
    panel_job->setVisible(!queues.empty());
    if (queues.empty()) {
        // The pointer is cleared as the bar is removed, so the next research builds a new bar
        // instead of touching the old one.
        if (bar_)
            std::exchange(bar_, nullptr)->remove();
        return;
    }
    const Queue& queue = queues.front();
    get<Label>("lab_job").setText(queue.Desc.back());
    // A bar that already stands is given the new time and kept; only the first refresh with a
    // research goes on to build one.
    if (bar_) {
        bar_->refreshView(queue.timeInfo);
        return;
    }
    bar_ = &get("panel_bar").add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = queue.timeInfo});
    bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
}

void AcademyViewController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(title, MoreInfoLogic::GetMoreInfo(institute_));
}
