/*
 * Shows six tabs of staged rewards for a new player and lets him fetch what he has reached. The
 * chosen tab is held in kind_, which picks the texts from pages and is passed to activityMgr() for
 * stages, value and end time, so the screen keeps no copy of the progress. refreshViewdata() draws
 * the whole tab after loading and after a tab is chosen, while a one-second timer runs showTime()
 * alone. The file also registers the screen by name, puts a button beside the city that opens it,
 * and answers two guide checks about waiting gifts.
 */
#include "app/controllers/event/NewPlayerActivityViewController.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/rank/RankController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/event/StepRow.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/SideButtons.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>
#include <string_view>

using namespace std::chrono_literals;
using enum NewActivityType;

namespace {

struct Page {
    std::string_view name, hint, picture;
};
// Read as pages[kind - 1], so the order must follow the tab tags 1 to 6: tag 4 takes pages[3], the
// money texts. The pictures go to the tab bar in the same order, so moving a row here moves its
// picture too.
constexpr std::array<Page, 6> pages{
    {{"newevent_login", "newevent_tip_1", "good_parcel"},
     {"newevent_pow", "newevent_pow_tip", "icon_crossed_sword_and_hammer"},
     {"newevent_city", "newevent_city_tip", "keep_human"},
     {"newevent_money", "newevent_money_tip", "342"},
     {"newevent_change", "newevent_change_tip", "icon_helmet_crested"},
     {"newevent_achievement", "newevent_achievement_tip", "icon_trophy"}}};

// The string is the key that openListed() is given by the side button below; change both together.
const ListedScreens newPlayerActivity{[](ScreenList& list) { list.add<NewPlayerActivityViewController>("NewPlayerActivityViewController"); }};

// Beside the city, as long as there is something in it for the player.
class NewPlayerEvent final : public Node {
public:
    NewPlayerEvent()
    {
        setName("new_player_event");
        button_ = &addChild(makeSideButton("btn_first_days", "good_parcel", textOf("main_first_days"), [] {
            functionCommon::openListed("NewPlayerActivityViewController");
        }));
        setSize(button_->size());
        // The listener captures this, so the subscription is handed to keep() and not dropped.
        // Other activity events are ignored, as the button depends on the first days and on time
        // alone.
        keep(activityMgr().addModuleEventListener([this](const ActivityEvent& event) {
            if (event.what == ActivityEvent::FirstDays || event.what == ActivityEvent::Time)
                refresh();
        }));
        refresh();
    }

private:
    void refresh()
    {
        // Hidden and not removed: a later event can make the button visible again through this
        // same method.
        setVisible(activityMgr().hasFirstDays());
        newsBadge::show(*button_, activityMgr().GetNewEventGetRewardNum());
    }

    Node* button_ = nullptr;
};
const SideButtonMaker button{SideSlot::NewPlayerEvent, [](MainLayer&) { return std::make_unique<NewPlayerEvent>(); }};

// What the lessons of these days need lies among the gifts.
template <int Day>
bool isGiftWaiting()
{
    // For login stages Value is the day. A gift that is already fetched no longer counts, so the
    // check turns false again once the player has taken it.
    return std::ranges::any_of(activityMgr().stagesOf(NewEvent_Login), [](const ActivityMgr::Stage& stage) {
        return stage.row->Value == Day && stage.isReached && !stage.isFetched;
    });
}
const GuideCheck fourthGift{newGuideID::op_FourthGift, isGiftWaiting<4>};
const GuideCheck fifthGift{newGuideID::op_FifthGift, isGiftWaiting<5>};

std::string titleOf(const NewEventRow& row)
{
    switch (row.Type) {
    case NewEvent_Login: return textOf("newevent_login_reward_title", {{"day", row.Value}});
    case NewEvent_Achievement: {
        // Stage holds the ranks that share a reward and must not be empty. Ranks 4 to 10 give
        // "4-10"; a single rank 1 has the same front and back and gives just "1".
        const std::string first = std::to_string(row.Stage.front()), last = std::to_string(row.Stage.back());
        return textOf("newevent_achievement_rank_reward", {{"rank", first == last ? first : first + "-" + last}});
    }
    default: return DescriptionLT::GetDes(row.ID);
    }
}

// The step that is waited for has a name. What is given for coming and for a rank has none.
std::string nameOf(int kind, const Page& page, const std::vector<ActivityMgr::Stage>& stages)
{
    // Finds the first stage not yet reached, so the stages must still be in the manager's order
    // here, before putWaitingFirst() moves them. When all are reached, the page's own name is
    // used.
    const auto present = std::ranges::find(stages, false, &ActivityMgr::Stage::isReached);
    const bool hasName = kind != NewEvent_Login && kind != NewEvent_Achievement && present != stages.end();
    return hasName ? DescriptionLT::GetName(present->row->ID) : textOf(page.name);
}

// Whatever waits comes first, today's before all others, then what is ahead, then what has been fetched.
void putWaitingFirst(std::vector<ActivityMgr::Stage>& stages)
{
    // Sort keys are 0 for waiting, 1 for ahead, 2 for fetched. The sort is stable, so stages with
    // the same key keep the manager's order among themselves.
    std::ranges::stable_sort(stages, {}, [](const ActivityMgr::Stage& stage) { return stage.isFetched ? 2 : stage.isReached ? 0 : 1; });
    const auto ahead = std::ranges::find_if(stages, [](const ActivityMgr::Stage& stage) { return stage.isFetched || !stage.isReached; });
    // Moves the last waiting stage to the front and shifts the other waiting ones back by one:
    // with 1, 2, 3 waiting and 4, 5 ahead the result is 3, 1, 2, 4, 5. When nothing waits, ahead
    // is the beginning and ahead - 1 would lie outside the vector.
    if (ahead != stages.begin())
        std::rotate(stages.begin(), ahead - 1, ahead);
}

// What a rank is given comes by letter: there is nothing to fetch.
EventStep stepOf(const ActivityMgr::Stage& stage, int kind)
{
    const bool isRanking = kind == NewEvent_Achievement;
    EventStep step{.id = stage.row->ID, .title = titleOf(*stage.row), .rewards = gainsOf(stage.row->Reward), .isDone = stage.isFetched && !isRanking};
    // A step without a fetch function has nothing to take, now or later. showSteps() relies on
    // this to decide whether the first step gets the large row.
    if (isRanking || stage.isFetched)
        return step;
    // The id is copied, since the stage belongs to a local vector of showSteps() that is gone by
    // the time of the tap.
    step.fetch = [id = stage.row->ID] {
        WaitingView::startWaiting();
        activityMgr().getNewPlayerRewardData(id);
    };
    // Fetch is set for stages ahead as well; canFetch tells whether it may be used now. Login
    // gifts have no end time to heed, the other kinds need one above 0.
    step.canFetch = stage.isReached && (kind == NewEvent_Login || activityMgr().getEventEndTime(kind) > 0);
    return step;
}

}

NewPlayerActivityViewController::NewPlayerActivityViewController()
{
    title = textOf("newevent_title");
    setHorizon("place_market");
    constexpr float belowBar = 486;
    // This row stands outside the list and is reused for whichever step comes first; showSteps()
    // fills, renames or hides it.
    next_ = &addChild(loadLayout("first_days")).add<StepRow>("event_step_next");
    next_->setPlacement({.left = 12, .right = 12, .top = belowBar});
    bindNodes(*this, {{"list", list}});
    // The tags are the values that kind_ takes, which is why they start at 1 and not at 0.
    TabBarKind kind{.tags = {1, 2, 3, 4, 5, 6}, .drawsSelection = true};
    for (const Page& page : pages)
        kind.pictures.push_back(page.picture);
    tabs_ = &add<TabBar>(std::move(kind));
    get("btn_ranking").onTap([] {
        gNavigationController->pushNew<RankDetailLayer>(RankDetailLayer::Param{RankingListType::RL_AchievementPoint, textOf("achieventment_rank")});
    });
}

void NewPlayerActivityViewController::viewDidLoad()
{
    // Titles stand in the order of the tags. The callback must store the kind before it redraws,
    // as the drawing methods read kind_ and take no argument.
    tabs_->setTitle({textOf("main_first_days"), textOf("rank_power"), DescriptionLT::GetName(Build_Cate::Build_Castle),
                     DescriptionLT::GetName(objectCateID::GOLD), textOf("army_soldiers"), textOf("achieventment_rank")},
                    [this](int kind) {
                        kind_ = kind;
                        refreshViewdata();
                    });
    redrawOn(activityMgr());
    keep(scheduler().every(1s, [this] { showTime(); }));
    // The listener is set up before the request, and the draw after it shows what the manager
    // already holds in the meantime.
    activityMgr().getNewPlayerData();
    refreshViewdata();
}

void NewPlayerActivityViewController::refreshViewdata()
{
    const Page& page = pages.at(std::size_t(kind_ - 1));
    get<Label>("lab_name").setText(nameOf(kind_, page, activityMgr().stagesOf(kind_)));
    get<Label>("lab_hint").setText(textOf(page.hint));
    get("btn_ranking").setVisible(kind_ == NewEvent_Achievement);
    // Each tab gets its notice, not just the chosen one, so the player sees that a gift waits
    // elsewhere.
    for (int kind = NewEvent_Login; kind <= NewEvent_Achievement; ++kind)
        tabs_->setNotice(kind, activityMgr().waitingIn(kind));
    // Must come after lab_hint is set above: for a closed kind showTime() replaces the hint, and
    // the other order would bring the normal hint back.
    showTime();
    showValue();
    showSteps();
}

void NewPlayerActivityViewController::showTime()
{
    auto& lab_time = get<Label>("lab_time");
    const std::int64_t left = activityMgr().getEventEndTime(kind_);
    lab_time.setVisible(kind_ != NewEvent_Login && left > 0);
    lab_time.setText(textOf("newevent_time", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    // Runs each second too, so the hint changes on an open screen when the time runs out. Login
    // days are left out, as they show no end.
    if (kind_ != NewEvent_Login && left <= 0)
        get<Label>("lab_hint").setText(textOf("diamond_activity_close"));
}

void NewPlayerActivityViewController::showValue()
{
    const std::int64_t value = activityMgr().getEventListValueByType(kind_);
    const auto stages = activityMgr().stagesOf(kind_);
    const auto reached = std::ranges::count(stages, true, &ActivityMgr::Stage::isReached);
    auto& bar = get<ProgressBar>("bar");
    bar.setVisible(kind_ != NewEvent_Achievement);
    // The bar counts stages, not the value itself: 3 of 6 reached gives 50. The test for empty
    // avoids a division by zero.
    bar.setPercent(stages.empty() ? 0 : 100 * float(reached) / float(stages.size()));
    auto& lab_value = get<Label>("lab_value");
    applyStyle(lab_value, kind_ == NewEvent_Change ? "label.day.name" : "label.day.value");
    switch (kind_) {
    // The day is held between 1 and the number of stages: with 7 stages, 0 shows "1 / 7" and 30
    // shows "7 / 7". The inner max keeps the upper bound at 1 or more, because std::clamp needs a
    // range that is not reversed.
    case NewEvent_Login:
        return lab_value.setText(std::to_string(std::clamp<std::int64_t>(value, 1, std::max<std::int64_t>(1, std::ssize(stages)))) + " / " +
                                 std::to_string(stages.size()));
    case NewEvent_City: return lab_value.setText(textOf("mvip_lv", {{"lv", value}}));
    // Here the value is an id that has a name, not an amount; 0 means there is none yet.
    case NewEvent_Change: return lab_value.setText(value ? DescriptionLT::GetName(int(value)) : textOf("troop_lab_no_strongvs"));
    case NewEvent_Achievement: return lab_value.setText(textOf("newevent_achievement_rank", {{"rank", value}}));
    default: lab_value.setText(functionCommon::convertkDecimalStyle(value));
    }
}

void NewPlayerActivityViewController::showSteps()
{
    auto stages = activityMgr().stagesOf(kind_);
    const bool isRanking = kind_ == NewEvent_Achievement;
    const bool isClosed = kind_ == NewEvent_Money && rechargeMgr().isClosed();
    // With recharging closed, goals still ahead can't be reached, so just the reached ones stay,
    // fetched or not.
    if (isClosed)
        std::erase_if(stages, [](const ActivityMgr::Stage& stage) { return !stage.isReached; });
    auto& lab_content = get<Label>("lab_content");
    lab_content.setVisible(isRanking || isClosed);
    lab_content.setText(textOf(isClosed ? "recharge_closed" : "newevent_achievement_content"));
    // Ranks keep the manager's order, since nothing in them waits to be fetched.
    if (!isRanking)
        putWaitingFirst(stages);
    std::vector<EventStep> steps;
    for (const ActivityMgr::Stage& stage : stages)
        steps.push_back(stepOf(stage, kind_));
    // Fetched steps are sorted last and carry no fetch function, so a first step without one means
    // that nothing is left to take or to reach.
    const bool hasNext = !lab_content.isVisible() && !steps.empty() && steps.front().fetch;
    next_->setVisible(hasNext);
    if (hasNext) {
        next_->setName("row_" + std::to_string(steps.front().id));  // lessons know it by the name that it has in the list
        next_->setData(steps.front());
        // Taken out after it was copied into the large row, or the same step would appear twice.
        steps.erase(steps.begin());
    }
    constexpr float belowNext = 646, belowBar = 480, belowContent = 524;
    // The list starts below whatever stands above it: the large row at 646, the text at 524, or
    // the bar at 480.
    list->setPlacement({.left = 0, .right = 0, .top = hasNext ? belowNext : lab_content.isVisible() ? belowContent : belowBar, .bottom = 0});
    showStepTiles(*list, steps);
}
