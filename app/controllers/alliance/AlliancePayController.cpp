/*
 * Shows the alliance's tasks and two bars of chests, one for activity points and one for logins.
 * The controller asks for both lists when it loads and draws everything from alliancePayMgr at
 * each change. A bar sets out its chests once, from its reward table, and later only changes their
 * look. A tap on a chest opens a window with its contents, a task's button leads through goTo to
 * where it can be done, and a single button asks for all chests that are ready.
 */
#include "app/controllers/alliance/AlliancePayController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/ToDo.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardCells.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ProgressBar.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>
#include <array>

namespace {

const ListedScreens alliancePay{[](ScreenList& list) {
    list.add<AlliancePayController>("AlliancePayController");
    list.add<AlliancePayWindow>("AlliancePayWindow", [] {
        // Opened by name, the window is given no chest, so it shows the first of the activity bar.
        // That table must not be empty.
        return std::make_unique<AlliancePayWindow>(AllianceLT::GetActiveReward().first.front(), alliancePayType::activeType, 1);
    });
}};

const AllianceEntry activityEntry{
    {.place = 60,
     .name = "btn_activity",
     .title = "alliance_pay",
     .picture = "good_rosette_gold",
     .open = [] { functionCommon::openListed("AlliancePayController"); },
     .count = [] { return alliancePayMgr().getCanGetBoxNum(); }}};

const ToDo chests(
    todoCate::alliancepay, "alliance_pay", "good_rosette_gold", [] { return ToDo::State{alliancePayMgr().getCanGetBoxNum(), {}}; },
    [] {
        if (!ownAlliance::id())
            return ErrHandle::PopupTip({.content = textOf("tip_no_alliance_join")});
        functionCommon::openListed("AlliancePayController");
    });

// Any building will do, so the player is left in his city to choose one. On his way from the map he comes by a farm.
void raiseAnything()
{
    // This is asked before popToMain and the return to the city, which may change what is on view,
    // and the callback takes the answer along by value. Without a main layer it counts as not
    // coming from the map.
    const bool comesFromMap = gNavigationController->mainLayer && gNavigationController->mainLayer->isWorldMap();
    functionCommon::popToMain();
    gViewEvent.dispatchEvent(event_back_to_inner_city{[comesFromMap] {
        if (comesFromMap)
            functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Farm);
        const bool areAllAtWork = BuildingLogic::checkQueue(ownCity()).state == OperateState::QueueFull;
        ErrHandle::PopupTip({.content = textOf(areAllAtWork ? "tip_error_buildqueue_is_full" : "tip_up_building")});
    }});
}

// The id is looked for among the buildings first, then among the screens, and one found in neither
// leads to the world map: 64013 opens the market, 64014 the help screen, while 64002 goes to the
// map.
void goTo(int deed)
{
    constexpr int buildSomething = 64000;
    static const std::map<int, int> buildings{
        {64001, Build_Cate::Build_Institute},
        {64003, Build_Cate::Build_Hospital},
        {64010, Build_Cate::Build_Barrack},
        {64011, Build_Cate::Build_Wall},
        {64013, Build_Cate::Build_Market}};
    static const std::map<int, const char*> screens{
        {64012, "AllianceSupportController"},
        {64014, "AllianceHelpController"},
        {64015, "ShopBagviewController"},
        {64016, "BuffShopController"},
        {64017, "ShopBagviewController"}};
    if (deed == buildSomething)
        raiseAnything();
    else if (const auto* const building = lookUp(buildings, deed))
        functionCommon::openBuildingFromToDoMgr(*building);
    else if (const auto* const screen = lookUp(screens, deed))
        functionCommon::openListed(*screen);
    else
        functionCommon::gotoWorldMap();
}

std::string roman(int number)
{
    static constexpr std::array numerals{"I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX", "X"};
    return numerals.at(static_cast<std::size_t>(std::clamp<int>(number, 1, numerals.size())) - 1);
}

}

// Chests above a bar, each where its points stand.
class AlliancePayBar final : public Node {
public:
    AlliancePayBar(alliancePayType kind, float width) : kind_(kind)
    {
        setSize({width, 136});
        bar_ = &add<ProgressBar>();
        applyStyle(*bar_, "bar.gold");
        bar_->setPlacement({.left = 0, .right = 0, .top = 74});
        // Each table comes with its highest points, which stand for the full length of the bar.
        const auto& [rows, highest] = kind == alliancePayType::activeType ? AllianceLT::GetActiveReward() : AllianceLT::GetLoginReward();
        highest_ = highest;
        for (std::size_t place = 0; place < rows.size(); ++place) {
            Node& box = addChild(loadLayout("alliance_pay_box"));
            box.setName("chest_" + std::to_string(rows[place].Point));
            // If the highest were 100 on a bar 576 wide, a chest of 25 points would have its
            // middle at 144, and a box 80 wide would begin at 104. The chest at 100 would begin at
            // 536 and stick out past the end, so it is held back to 496.
            const float middle = width * static_cast<float>(rows[place].Point) / static_cast<float>(highest);
            box.setPlacement({.left = std::min(middle - box.width() / 2, width - box.width()), .top = 0});
            box.get<Label>("lab_points").setText(std::to_string(rows[place].Point));
            // The handler keeps its own copy of the row. Places count from 0, but the window's
            // number from 1, as it becomes a Roman numeral in the title.
            box.onTap([row = rows[place], kind, number = static_cast<int>(place) + 1] { openWindow<AlliancePayWindow>(row, kind, number); });
            boxes_.push_back(&box);
        }
    }

    void refresh(int reached)
    {
        using Chest = AlliancePayMgr::Chest;
        // Points may go beyond the last chest, so the bar stops at full: 130 of 100 still gives
        // 100 percent.
        bar_->setPercent(std::min(100.0f, 100.0f * static_cast<float>(reached) / static_cast<float>(highest_)));
        for (std::size_t place = 0; place < boxes_.size(); ++place) {
            // The look follows the model's state and not the points reached, because points alone
            // cannot tell a taken chest from a ready one. The place in boxes_ is that of the
            // reward table, which stateOf is asked by.
            const Chest state = alliancePayMgr().stateOf(kind_, place);
            boxes_[place]->get("glow").setVisible(state == Chest::Ready);
            boxes_[place]->get("img_taken").setVisible(state == Chest::Taken);
            auto& picture = boxes_[place]->get<Image>("img_box");
            picture.setPicture("chest_" + metalOf(place) + (state == Chest::Taken ? "_open" : ""));
            picture.setGrey(state == Chest::Locked);
            applyStyle(boxes_[place]->get<Label>("lab_points"), state == Chest::Ready ? "label.rank" : "label.count");
        }
    }

private:
    // Of the chest at that place of the row: later ones are of a finer metal.
    std::string metalOf(std::size_t place) const
    {
        static const std::vector<std::string> deeds{"copper", "copper", "silver", "gold", "platinum"}, logins{"copper", "silver", "gold"};
        const auto& metals = kind_ == alliancePayType::activeType ? deeds : logins;
        // Places past the end of the list take its last metal: the sixth chest for deeds would be
        // platinum too, the fourth for logins gold.
        return metals[std::min(place, metals.size() - 1)];
    }

    alliancePayType kind_;
    int highest_ = 0;
    ProgressBar* bar_ = nullptr;
    std::vector<Node*> boxes_;
};

class AlliancePayCell final : public engine::Row {
public:
    AlliancePayCell() : Row("alliance_pay_cell")
    {
        // id_ is read at the tap, because refreshViewdata fills the same row again and may give it
        // another task.
        get<Button>("btn_go").onTap([this] { goTo(id_); });
    }

    void setData(const AlliancePayMgr::Task& task)
    {
        id_ = task.id;
        setName("deed_" + std::to_string(task.id));
        get<ItemIcon>("icon").setIconByOid(task.id);
        get<Label>("lab_name").setText(DescriptionLT::GetName(task.id));
        get<Label>("lab_desc").setText(DescriptionLT::GetDes(task.id));
        get<Label>("lab_points").setText("+" + std::to_string(AllianceLT::GetActiveScore(task.id, 1).points));
        // What was done beyond the limit is not counted: 7 of 5 reads 5 / 5.
        get<Label>("lab_times").setText(std::to_string(std::min(task.done, task.most)) + " / " + std::to_string(task.most));
        auto& go = get<Button>("btn_go");
        go.setTitle(textOf(task.isFinished() ? "achievement_finish" : "btn_title_goto"));
        go.setEnabled(!task.isFinished());
    }

private:
    int id_ = 0;
};

AlliancePayController::AlliancePayController()
{
    title = textOf("alliance_pay");
    setHorizon("place_council");
    addChild(loadLayout("alliance_pay"));
    // The two bars go into the scrolled column first, so the task rows that refreshViewdata adds
    // later come below them.
    column_ = &get<ScrollView>("scroll").content();
    deeds_ = &column_->addChild(loadLayout("alliance_pay_active")).get("chests").add<AlliancePayBar>(alliancePayType::activeType, 576.0f);
    logins_ = &column_->addChild(loadLayout("alliance_pay_attend")).get("chests").add<AlliancePayBar>(alliancePayType::loginType, 336.0f);
    get<Button>("btn_get_all").onTap([] {
        WaitingView::startWaiting();
        // Each bar gets a request of its own, with the chests that are ready at the moment of the
        // tap.
        for (const alliancePayType bar : {alliancePayType::activeType, alliancePayType::loginType})
            alliancePayMgr().ReqWelfareReward(alliancePayMgr().ready(bar), bar);
    });
}

void AlliancePayController::viewDidLoad()
{
    keep(tellsOfAlliancesEnd());
    redrawOn(alliancePayMgr());
    alliancePayMgr().ReqActiveList();
    alliancePayMgr().ReqWelfareList();
    // Draws at once what the model already holds; the answers to the two requests bring a redraw
    // through redrawOn.
    refreshViewdata();
}

void AlliancePayController::refreshViewdata()
{
    get<Label>("lab_points").setText(std::to_string(alliancePayMgr().activePoint()));
    get<Label>("lab_count").setText(std::to_string(alliancePayMgr().loginCount()));
    deeds_->refresh(alliancePayMgr().activePoint());
    logins_->refresh(alliancePayMgr().loginCount());
    showNextChest();
    const auto tasks = alliancePayMgr().taskList();
    // Rows are kept from one redraw to the next and added only when there are too few: with 5 rows
    // and 7 tasks, two are made, and then all 7 are filled.
    while (rows_.size() < tasks.size())
        rows_.push_back(&column_->add<AlliancePayCell>());
    for (std::size_t i = 0; i < tasks.size(); ++i)
        rows_[i]->setData(tasks[i]);
    get<Button>("btn_get_all").setEnabled(alliancePayMgr().getCanGetBoxNum() > 0);
}

void AlliancePayController::showNextChest()
{
    const auto& rows = AllianceLT::GetActiveReward().first;
    // Takes the first chest above the points, which is the nearest only if the table rises by
    // Point. A chest just reached no longer counts: with chests at 20, 50 and 100 and 50 points,
    // the one at 100 is shown. Past the last one the panel is hidden and no reward is read.
    const auto next = std::ranges::find_if(rows, [](const AllianceChest& chest) { return chest.Point > alliancePayMgr().activePoint(); });
    get("next").setVisible(next != rows.end());
    if (next != rows.end())
        get<RewardLine>("rewards_next").show(gainsOf(next->Reward));
}

AlliancePayWindow::AlliancePayWindow(const AllianceChest& chest, alliancePayType bar, int number)
    : WindowBase(textOf(bar == alliancePayType::loginType ? "alliance_pay_attend_box" : "alliance_pay_active_box", {{"order", roman(number)}}))
{
    addToWindow(loadLayout("alliance_pay_window"));
    std::vector<MainCityUpCell::Data> rewards;
    for (const Pair& reward : chest.Reward)
        rewards.push_back({.key = reward.key, .value = static_cast<std::int64_t>(reward.value)});
    // The height must be worked out before the rewards are moved into the list, for their number
    // is needed. A cell is made just to be measured: three rewards with cells 60 high would ask
    // for 3 * 66 = 198.
    fitTo(static_cast<float>(rewards.size()) * (MainCityUpCell{}.height() + 6));
    get<ListView>("list").show<MainCityUpCell>(std::move(rewards));
}
