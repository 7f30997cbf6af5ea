/*
 * Lets the player pick a kind of building for one block, new or as a rebuild, and order it. plan_
 * is what everything shares: the constructors set its block, select() its kind, and the texts, the
 * preview and both buttons read it. kinds_ and cells_ run in parallel, one tile per kind, and are
 * filled once during construction. News of the building queue or of resources leads to refresh(),
 * which works out price, costs and buttons for the chosen kind. One button carries the plan to the
 * next screen, the other orders at once, and leaving takes the preview back.
 */
#include "app/controllers/city/NewBuildingListViewController.h"

#include "app/component/Guide.h"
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
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/views/city/Condition.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/widget/ChoiceTile.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Image.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr Size tileSize{136, 130};  // the fifth is cut: there are more
constexpr float gap = 8;

const MakerOf<NewBuildingWish, UIViewController> newBuildings{[](const NewBuildingWish& wish) {
    return std::make_unique<NewBuildingListViewController>(wish.isInner, wish.block, wish.wanted);
}};
// Nobody is shown what he can't begin.
const GuideCheck roomInside(guideID::op_BuildThirdIn, [] {
    // NotCond is the state in which nothing stands in the way. Without a city the answer is no.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city && BuildingLogic::checkQueue(*city).state == OperateState::NotCond;
});
const MakerOf<BuildPlan, UIViewController> rebuilding{[](const BuildPlan& plan) { return std::make_unique<NewBuildingListViewController>(plan); }};
const ListedScreens newBuildingList{[](ScreenList& all) {
    all.add<NewBuildingListViewController>("NewBuildingListViewController", [] {
        return std::make_unique<NewBuildingListViewController>(false, 2001);
    });
}};

} // namespace

NewBuildingListViewController::NewBuildingListViewController(bool isInner, int block, int wanted) : wanted_(wanted), plan_{.block = block}
{
    title = textOf("building_list");
    // Without a city kinds_ stays empty, and refresh() then shows the text for an empty list. It
    // has to be filled before showKinds(), which makes the tiles from it.
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        kinds_ = newKinds(*city, isInner);
    showKinds().setName(isInner ? "inner_kinds" : "outer_kinds");
}

// A rebuild has its kind already, so there is one tile and it is the one chosen at the start.
NewBuildingListViewController::NewBuildingListViewController(const BuildPlan& rebuild) : plan_(rebuild), kinds_{rebuild.kind}
{
    title = textOf("reconstruction_list");
    showKinds();
}

NewBuildingListViewController::~NewBuildingListViewController() = default;

Node& NewBuildingListViewController::showKinds()
{
    showsLand = true;
    Node& layout = addChild(loadLayout("jian_zhu_lie_biao"));
    bindNodes(layout, {{"scrollView", scrollView}, {"btn_build", btn_build}, {"btn_install", btn_install}});
    layout.get<Label>("lab_build").setText(textOf(plan_.isRebuild() ? "reconstruction_btn_recons" : "btn_title_build"));
    layout.get<Label>("lab_install").setText(textOf(plan_.isRebuild() ? "instant_reconstruction" : "instant_build"));
    btn_build->onTap([this] { btnBuildCallback(); });
    btn_install->onTap([this] { btnInstallCallback(); });

    for (std::size_t i = 0; i < kinds_.size(); ++i) {
        // Tiles are added in the order of kinds_. select() and showChosen() use one index for both
        // lists, so neither may be sorted or shortened alone.
        auto& cell = scrollView->content().add<ChoiceTile>(BuildLT::GetModelID(kinds_[i], 1), DescriptionLT::GetName(kinds_[i]));
        cell.setName("cell_" + std::to_string(kinds_[i]));
        cell.setSize(tileSize);
        cell.onTap([this, i] { select(i); });
        cells_.push_back(&cell);
    }
    return layout;
}

void NewBuildingListViewController::viewDidLoad()
{
    scrollView->setShowsBar(false);
    keep(screen().resized().connect([this] { showChosen(); }));
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        // Other queues change nothing that is shown here.
        if (event.queueType == QueueType::BuildingProQue)
            refresh();
    }));
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refresh(); }));  // gold stands in for what is missing
    // select() reads kinds_ at its index, so an empty list must go straight to refresh().
    if (cells_.empty())
        refresh();
    else
        select(startEntry());
    // Comes after select(), since it scrolls to the kind chosen there.
    showChosen();
}

std::size_t NewBuildingListViewController::startEntry() const
{
    // A kind that isn't found gives the index behind the last, and that becomes 0. Of three kinds,
    // the third wanted gives 2; an unknown one gives 3 and so the first tile.
    const auto wanted = std::size_t(std::ranges::find(kinds_, wanted_) - kinds_.begin());
    return wanted < kinds_.size() ? wanted : 0;
}

// A few stand in the middle.
void NewBuildingListViewController::showChosen()
{
    constexpr float edge = 12;
    // The last tile has no gap after it, so one gap is given back. In a width of 720, three tiles
    // leave 720 - 432 + 8 = 296, which is 148 on each side. Six leave -136, and the edge of 12
    // applies.
    const float room = scrollView->width() - float(cells_.size()) * (tileSize.width + gap) + gap;
    const float beside = std::max(edge, room / 2);
    static_cast<Arrange&>(scrollView->content()).setPadding({beside, 0, beside, 0});
    // The new padding has to take effect before the chosen tile's position is read, or the scroll
    // would aim at its old place.
    settle();
    // The search finds nothing when the list is empty, and then there is nothing to scroll to.
    if (const auto chosen = std::ranges::find(kinds_, plan_.kind); chosen != kinds_.end())
        scrollView->showPoint(cells_[std::size_t(chosen - kinds_.begin())]->position());
}

// Runs for a tap and once from viewDidLoad(), so the opening choice also gets its sound and its
// preview.
void NewBuildingListViewController::select(std::size_t index)
{
    for (std::size_t i = 0; i < cells_.size(); ++i)
        cells_[i]->setChosen(i == index);
    // Set before everything below: the name, refresh() and the preview all read the kind from the
    // plan.
    plan_.kind = kinds_[index];
    setName("new_" + std::to_string(plan_.kind));  // whoever is led to a building is led to this one
    refresh();
    functionCommon::playSoundDeffect(Sound::BUILDING_CHANGE);
    gViewEvent.dispatchEvent(event_build_preview{plan_.kind, plan_.block, plan_.isRebuild()});
}

void NewBuildingListViewController::refresh()
{
    auto& condition = get<Label>("lab_build_cond");
    // With no tile there is no kind to check, so this returns before plan_ is asked.
    if (cells_.empty()) {
        condition.setText(textOf("building_list_empty"));
        btn_build->setEnabled(false);
        btn_install->setEnabled(false);
        return;
    }
    const BuildingLogic::UpgradeCheck check = plan_.check();
    const bool isMaxCount = plan_.isMaxCount();
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(plan_.kind));
    // Without a price the label shows 0, but the button is switched off below. "Free" needs a real
    // price of 0, because an empty optional isn't equal to 0.
    functionCommon::setPrice(*btn_install, objectCateID::GOLD, check.InstantCraft.value_or(0), "lab_gold");
    if (check.InstantCraft == 0)
        get<Label>("lab_gold").setText(textOf("btn_title_free"));
    // A full count goes before whatever else is missing. When there is nothing to tell, the text
    // is empty and the label is hidden.
    condition.setText(isMaxCount ? textOf("tip_errdefine_3029") : missingText(check));
    condition.setVisible(!condition.text().empty());
    showCosts(check);

    // The next screen tells what is missing, so it opens whatever it is.
    btn_build->setEnabled(!isMaxCount);
    // InstantCraft is tested for being there, not for its amount, so a free order stays possible.
    // A full queue doesn't hinder this way, while any other lack does.
    btn_install->setEnabled(!isMaxCount && check.InstantCraft && (check.state == OperateState::NotCond || check.state == OperateState::QueueFull));
    // The search can't miss: the kind in the plan was taken from kinds_ by select(), and an empty
    // list has returned above.
    if (isMaxCount || check.state == OperateState::PrepositionLack)
        cells_[std::size_t(std::ranges::find(kinds_, plan_.kind) - kinds_.begin())]->setMark("lock");
}

void NewBuildingListViewController::showCosts(const BuildingLogic::UpgradeCheck& check)
{
    Node& costs = get("costs");
    // refresh() runs with each event, so the former costs must go first or they would pile up.
    costs.removeChildren();
    const auto add = [&costs](std::string_view picture, const std::string& amount, std::string_view style) {
        Node& cost = costs.addChild(loadLayout("build_cost"));
        cost.get<Image>("img_cost").setPicture(picture);
        cost.get<Label>("lab_cost").setText(amount);
        applyStyle(cost.get<Label>("lab_cost"), style);
    };
    // Only resources and props become costs here. Each shows the full need, not the part that is
    // missing, and the style tells whether it is met.
    for (const Condition& condition : conditionsOf(check)) {
        if (condition.kind != Condition::Kind::Resource && !specialID::PropsID.contains(condition.id))
            continue;
        add(DescriptionLT::GetIcon(condition.id), functionCommon::convertkDecimalStyle(condition.need),
            condition.isMet() ? "label" : "label.missing");
    }
    // The time comes last and is never marked as missing.
    add("sign_timer_grey", functionCommon::getTimeStringBySeconds(check.RealTime.count()), "label");
}

void NewBuildingListViewController::btnBuildCallback()
{
    constexpr Vec2 aboveTheScreen{0, 150};
    // The position is moved by 150 before it is sent, so that the city is already on its way when
    // the next screen is pushed on top.
    gViewEvent.dispatchEvent(event_city_move_to_right_pos{.pos = functionCommon::getCurrentPostition() - aboveTheScreen});
    gNavigationController->pushNew<BuildingBuildViewController>(plan_);
}

void NewBuildingListViewController::btnInstallCallback()
{
    // refresh() enables this button only while there is a price and nothing but a full queue in
    // the way.
    plan_.order(ProductionMode::PM_Instant);
}

void NewBuildingListViewController::onCleanup()
{
    // Block and rebuild flag are the same as in the preview's event. No kind is needed, so this
    // ends the preview whichever kind was chosen last.
    gViewEvent.dispatchEvent(event_cancel_preview{plan_.block, plan_.isRebuild()});
}
