#include "app/controllers/city/NewBuildingListViewController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/city/BuildingBuildViewController.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/views/city/scene/CityHost.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr float pitch = 160;  // from one building of the wheel to the next

const MakerOf<NewBuildingWish, UIViewController> newBuildings{[](const NewBuildingWish& wish) {
    auto kinds = std::make_unique<NewBuildingListViewController>(wish.isInner, wish.block, wish.wanted);
    kinds->standClearOf(wish.place);
    return kinds;
}};
const MakerOf<BuildPlan, UIViewController> rebuilding{[](const BuildPlan& plan) { return std::make_unique<NewBuildingListViewController>(plan); }};
const ListedScreens newBuildingList{[](ScreenList& all) {
    all.add<NewBuildingListViewController>("NewBuildingListViewController", [] {
        return std::make_unique<NewBuildingListViewController>(false, 2001);
    });
}};

} // namespace

// One building of the wheel. Whatever stands in the way of building it shows once it has been chosen.
class NewBuildingCell final : public Node {
public:
    explicit NewBuildingCell(int kind)
    {
        Node& layout = addChild(loadLayout("jian_zhu_lie_biao_cell"));
        setSize(layout.size());
        bindNodes(layout, {{"panel_cell", panel_cell}, {"img_slot", img_slot}, {"img_cell_bk", img_cell_bk}, {"img_lock", img_lock}});
        layout.get<Image>("img_building").setPicture(BuildLT::GetModelID(kind, 1) + "_large");
    }

    void setHighlight(bool isOn)
    {
        img_cell_bk->setPicture(isOn ? "frame_orange" : "frame_white");
        if (isOn && !glow_)
            glow_ = functionCommon::addHighLightSpriteForever(*img_slot, "fx_glow");  // behind the building
        else if (!isOn && glow_)
            glow_->remove();
    }
    void setLockVisible() { img_lock->setVisible(true); }
    void moveCell(float distance)  // from the middle of the wheel
    {
        panel_cell->setScale(std::max(0.0f, 1 - distance * 0.0015f));
        panel_cell->setOpacity(std::max(0.0f, 1 - distance * 0.8f / 255));
    }

private:
    Node* panel_cell = nullptr;
    Node* img_slot = nullptr;
    Image* img_cell_bk = nullptr;
    Node* img_lock = nullptr;
    NodeRef<Image> glow_;
};

NewBuildingListViewController::NewBuildingListViewController(bool isInner, int block, int wanted) : wanted_(wanted), plan_{.block = block}
{
    title = textOf("building_list");
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        kinds_ = newKinds(*city, isInner);
    fillWheel().setName(isInner ? "inner_kinds" : "outer_kinds");
}

NewBuildingListViewController::NewBuildingListViewController(const BuildPlan& rebuild) : plan_(rebuild), kinds_{rebuild.kind}
{
    title = textOf("reconstruction_list");
    fillWheel();
}

NewBuildingListViewController::~NewBuildingListViewController() = default;

Node& NewBuildingListViewController::fillWheel()
{
    Node& layout = addChild(loadLayout("jian_zhu_lie_biao"));
    bindNodes(layout, {{"scrollView", scrollView}, {"btn_build", btn_build}, {"btn_install", btn_install}});
    layout.get<Label>("lab_build").setText(textOf(plan_.isRebuild() ? "reconstruction_btn_recons" : "btn_title_build"));
    layout.get<Label>("lab_install").setText(textOf(plan_.isRebuild() ? "instant_reconstruction" : "instant_build"));
    btn_build->onTap([this] { btnBuildCallback(); });
    btn_install->onTap([this] { btnInstallCallback(); });

    for (std::size_t i = 0; i < kinds_.size(); ++i) {
        auto& cell = scrollView->content().add<NewBuildingCell>(kinds_[i]);
        cell.setName("cell_" + std::to_string(kinds_[i]));
        cell.onTap([this, i] { select(i); });
        cells_.push_back(&cell);
    }
    return layout;
}

void NewBuildingListViewController::viewDidLoad()
{
    scrollView->setShowsBar(false);
    fitWheel();
    keep(screen().resized().connect([this] {
        settle();
        fitWheel();
        if (!cells_.empty())
            scrollView->scrollTo({0, float(std::ranges::find(kinds_, plan_.kind) - kinds_.begin()) * pitch}, {});
    }));
    keep(scrollView->scrolled().connect([this] { showWheel(); }));
    keep(scrollView->movementEnded().connect([this] { selectNearest(); }));
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        if (event.queueType == QueueType::BuildingProQue)
            refresh();
    }));
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refresh(); }));  // gold stands in for what is missing
    if (cells_.empty())
        refresh();
    else
        select(startEntry(), {});
}

// The first and the last building reach the middle too.
void NewBuildingListViewController::fitWheel()
{
    const float edge = (scrollView->height() - pitch) / 2;
    static_cast<Arrange&>(scrollView->content()).setPadding({0, edge, 0, edge});
    settle();  // it can't be turned before it has its length
}

void NewBuildingListViewController::standClearOf(float place)
{
    constexpr float room = 300;  // the wheel and half a building
    const float fromEdge = engine::isRightToLeft() ? screen().size().width - place : place;
    if (fromEdge < room)
        get("panel_wheel").setPlacement({.right = 0, .top = 150, .bottom = 336});
}

std::size_t NewBuildingListViewController::startEntry() const
{
    const auto wanted = std::size_t(std::ranges::find(kinds_, wanted_) - kinds_.begin());
    return wanted < kinds_.size() ? wanted : 0;
}

void NewBuildingListViewController::showWheel()
{
    const float middle = scrollView->offset().y;
    for (std::size_t i = 0; i < cells_.size(); ++i)
        cells_[i]->moveCell(std::abs(float(i) * pitch - middle));
}

void NewBuildingListViewController::selectNearest()
{
    if (!cells_.empty())
        select(std::clamp(std::size_t(std::lround(scrollView->offset().y / pitch)), std::size_t{0}, cells_.size() - 1));
}

void NewBuildingListViewController::select(std::size_t index, Seconds time)
{
    scrollView->scrollTo({0, float(index) * pitch}, time);
    for (std::size_t i = 0; i < cells_.size(); ++i)
        cells_[i]->setHighlight(i == index);
    showWheel();
    plan_.kind = kinds_[index];
    setName("new_" + std::to_string(plan_.kind));  // whoever is led to a building is led to this one
    refresh();
    functionCommon::playSoundDeffect(Sound::BUILDING_CHANGE);
    gViewEvent.dispatchEvent(event_build_preview{plan_.kind, plan_.block, plan_.isRebuild()});
}

void NewBuildingListViewController::refresh()
{
    auto& condition = get<Label>("lab_build_cond");
    if (cells_.empty()) {
        condition.setText(textOf("building_list_empty"));
        btn_build->setEnabled(false);
        btn_install->setEnabled(false);
        return;
    }
    const BuildingLogic::UpgradeCheck check = plan_.check();
    const bool isMaxCount = plan_.isMaxCount();
    get<Label>("lab_name").setText(DescriptionLT::GetName(plan_.kind));
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(plan_.kind));
    get<Label>("lab_gold").setText(functionCommon::convertkDecimalStyle(check.InstantCraft.value_or(0)));
    condition.setText(isMaxCount ? textOf("tip_errdefine_3029") : check.state == OperateState::NotCond ? "" : textOf("not_reach_condition"));

    // The next screen tells what is missing, so it opens whatever it is.
    btn_build->setEnabled(!isMaxCount);
    btn_install->setEnabled(!isMaxCount && check.InstantCraft && (check.state == OperateState::NotCond || check.state == OperateState::QueueFull));
    if (isMaxCount || check.state == OperateState::PrepositionLack)
        cells_[std::size_t(std::ranges::find(kinds_, plan_.kind) - kinds_.begin())]->setLockVisible();
}

void NewBuildingListViewController::btnBuildCallback()
{
    constexpr Vec2 aboveTheScreen{0, 150};
    gViewEvent.dispatchEvent(event_city_move_to_right_pos{.pos = functionCommon::getCurrentPostition() - aboveTheScreen});
    gNavigationController->pushNew<BuildingBuildViewController>(plan_);
}

void NewBuildingListViewController::btnInstallCallback()
{
    plan_.order(ProductionMode::PM_Instant);
}

void NewBuildingListViewController::onCleanup()
{
    gViewEvent.dispatchEvent(event_cancel_preview{plan_.block, plan_.isRebuild()});
}
