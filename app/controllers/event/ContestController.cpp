/*
 * Draws one contest screen for three kinds of contest: a player's own, an alliance's and the
 * monthly VIP. All parts read the contest through event(), which gives it in one message type
 * whichever manager holds it, or null when there is none. viewDidLoad subscribes to the managers,
 * asks for data and starts a one-second clock; refreshViewdata then redraws every part from what
 * is known. activity_ keeps the id of the first contest seen: the rank list is asked for with it,
 * and showTime takes the contest as over once that id is gone, replaced or out of time.
 */
#include "app/controllers/event/ContestController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/event/ContestLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/rank/RankController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/event/StepRow.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// The values are the tags of the tab bar, which hands them back to showTab when a tab is tapped.
enum Tab : std::uint8_t { Tasks = 1, Prizes, Ranks };

// One class stands behind three names; they differ in the kind of contest and share position 1.
const ListedScreens contestScreen{[](ScreenList& list) {
    list.add<ContestController>("ActivityPersonalController", [] { return std::make_unique<ContestController>(soloType::Solo_Player, 1); });
    list.add<ContestController>("ActivityAllianceController", [] { return std::make_unique<ContestController>(soloType::Solo_Alliance, 1); });
    list.add<ContestController>("ActivityMvipController", [] { return std::make_unique<ContestController>(soloType::Mvip, 1); });
}};

}

// The layout has to be loaded before any get() can find a node in it, and tabs_ has no value until
// it is set here, so nothing that reaches showPoints may run earlier.
ContestController::ContestController(int soloType, int position) : soloType_(soloType), position_(position)
{
    const bool isMonthly = soloType == soloType::Mvip;
    title = textOf(isOfAlliance() ? "activity_title_alliance" : isMonthly ? "Mvip_title_activity" : "activity_title_personal");
    setHorizon("place_market");
    addChild(loadLayout("contest"));
    get<Image>("img_face").setPicture(isOfAlliance() ? "scene_alliance" : isMonthly ? "scene_vip" : "scene_contest");
    std::vector<int> tabs{Tasks, Prizes, Ranks};
    std::vector<std::string> titles{textOf("activity_condition"), textOf("task_reward"), textOf("activity_personal_rank_title")};
    // Tags and titles are matched by position, so both lose their first entry together. The
    // monthly VIP then starts on Prizes, as the front of the list.
    if (isMonthly) {  // gold alone counts
        tabs.erase(tabs.begin());
        titles.erase(titles.begin());
    }
    tabs_ = &get("page").add<TabBar>(TabBarKind{.tags = tabs, .drawsSelection = true});
    tabs_->setPlacement({.left = 0, .right = 0, .top = 0});
    tabs_->setTitle(titles, [this](int tab) { showTab(tab); });
    showTab(tabs.front());
    // A player's own contest gets this text later, in showPoints, because it depends on the
    // contest that arrives.
    if (soloType != soloType::Solo_Player)
        get<Label>("lab_about").setText(textOf(isOfAlliance() ? "activity_point_alliance_desc" : "newevent_money_tip"));
    get<Label>("lab_steps")
        .setText(textOf(isOfAlliance() ? "activity_reward_alliance_desc_up"
                        : isMonthly    ? "Mvip_activity_reward_desc_up"
                                       : "activity_reward_personal_desc_up"));
    get("btn_members").setVisible(isOfAlliance());
    get("btn_ranking").onTap([this] { openRanking(ranking(), textOf("activity_personal_rank_title")); });
    get("btn_members").onTap([this] { openRanking(RankingListType::RL_AllianceMemberEvent, textOf("activity_window_title_member")); });
}

// A contest with number 3 reads the text "contest_3"; one without a number falls back to the
// general description.
std::string ContestController::asks(const tutorial::ActivityEventPB& contest)
{
    return textOf(contest.has_contest() ? "contest_" + std::to_string(contest.contest()) : "activity_point_personal_desc");
}

bool ContestController::isOfAlliance() const
{
    return soloType_ == soloType::Solo_Alliance;
}

// The request, the lookup in showRanks and the full ranking page take the kind from here, so that
// they mean the same list.
int ContestController::ranking() const
{
    return isOfAlliance()                ? RankingListType::RL_ALLIANCE_EVENT
           : soloType_ == soloType::Mvip ? RankingListType::RL_Mvip_Rank
                                         : RankingListType::RL_SOLO_EVENT;
}

// The monthly VIP has the shape of a contest, too: its points are gold.
const tutorial::ActivityEventPB* ContestController::event()
{
    // The monthly VIP is rebuilt in monthly_ on each call, so steps or rewards taken from an
    // earlier result must not be used after calling event() again.
    if (soloType_ != soloType::Mvip)
        return activityMgr().contest(soloType_, position_);
    const auto& vip = mvipMgr();
    if (!vip.HaveMvipActivity())
        return nullptr;
    const tutorial::MvipDataPB data = vip.data();
    monthly_.Clear();
    monthly_.set_actid(data.id());
    monthly_.set_activation(data.exp());
    for (const auto& prize : data.mvipendedrewardlist()) {
        // The gold needed goes into prizeid, because showNextPrize and showSteps read the points
        // of a step from there. Whether a step is claimed follows from the gold alone: with 500,
        // the step at 500 is done and the one at 501 is not.
        auto& step = *monthly_.add_claimprizegroup();
        step.set_prizeid(prize.exp());
        step.set_isclaimed(data.exp() >= prize.exp());
        *step.mutable_reward() = prize.reward();
    }
    return &monthly_;
}

std::int64_t ContestController::left() const
{
    return soloType_ == soloType::Mvip ? mvipMgr().left() : activityMgr().GetLastTime(soloType_, position_);
}

void ContestController::viewDidLoad()
{
    redrawOn(activityMgr());
    redrawOn(rankingMgr());
    redrawOn(mvipMgr());
    if (soloType_ != soloType::Mvip)
        activityMgr().RequestData(soloType_);
    // The callback uses this controller, so the timer is handed to keep() rather than left running
    // by itself.
    keep(scheduler().every(1s, [this] { showTime(); }));
    refreshViewdata();
}

void ContestController::refreshViewdata()
{
    // Runs until a contest is known, then no more: the rank list needs the contest's id, and later
    // redraws must neither ask again nor replace the id that showTime compares with.
    if (const auto* const contest = event(); contest && activity_ == 0) {
        activity_ = contest->actid();
        rankingMgr().ReqActivityRankingList(ranking(), activity_);
    }
    showTime();
    showPoints();
    showTasks();
    showSteps();
    showRanks();
}

// Whoever still looks when it ends goes back to the others. The screen above this one, if there is one, stays.
void ContestController::showTime()
{
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(left()));
    const auto* const contest = event();
    // Before the first contest has arrived activity_ is 0 and nothing counts as over, so the
    // screen waits for its data instead of closing at once.
    const bool isOver = activity_ != 0 && (!contest || contest->actid() != activity_ || left() <= 0);
    if (isOver && navigationController && navigationController->topViewController() == this)
        navigationController->popViewControllerAnimated();
}

void ContestController::showTab(int tab)
{
    get("tasks").setVisible(tab == Tasks);
    get("prizes_page").setVisible(tab == Prizes);
    get("ranks").setVisible(tab == Ranks);
    // A position scrolled to on a long page should not carry over to the next one.
    get<ScrollView>("list").scrollTo({}, {});
}

void ContestController::showPoints()
{
    const auto* const contest = event();
    if (contest && soloType_ == soloType::Solo_Player)
        get<Label>("lab_about").setText(asks(*contest));
    const std::int64_t points = contest ? contest->activation() : 0;
    get<Label>("lab_own").setText(functionCommon::convertkDecimalStyle(points));
    // The panel's visibility still tells the state of the last redraw, so it is compared before it
    // is set. The tab switches only when prizes appear or vanish; otherwise each redraw would take
    // the player away from the tab he chose.
    const bool hasPrizes = contest && !contest->claimprizegroup().empty();
    // Where nothing can be won, as without an alliance, one sees who leads.
    if (hasPrizes != get("panel_prize").isVisible())
        tabs_->switchTab(hasPrizes ? tabs_->btn(1).tag() : int{Ranks});
    get("panel_prize").setVisible(hasPrizes);
    get("page").setPlacement({.left = 0, .right = 0, .top = hasPrizes ? 466.0f : 408.0f, .bottom = 112});
    if (hasPrizes)
        showNextPrize(points);
}

// Needs a contest with at least one prize, which showPoints checks, and prizes in rising order,
// since the first one above the points is taken as next. With prizes at 100 and 300, 150 points
// aim at 300 and fill half the bar. At 300 none is left, so the last prize stays as the aim and
// the bar is full.
void ContestController::showNextPrize(std::int64_t points)
{
    const auto& prizes = event()->claimprizegroup();
    const auto next = std::ranges::find_if(prizes, [points](const auto& prize) { return prize.prizeid() > points; });
    const bool isLeft = next != prizes.end();
    const std::int64_t aim = (isLeft ? *next : *prizes.rbegin()).prizeid();
    const std::string number = functionCommon::convertkDecimalStyle(aim);
    get<Label>("lab_next").setText(isLeft ? textOf("activity_next_prize", {{"number", number}}) : textOf("activity_all_prizes"));
    auto& bar = get<ProgressBar>("bar");
    // The points are capped at the aim, so 450 of 300 still gives 100 percent, and an aim of 0
    // gives an empty bar instead of a division by zero.
    bar.setPercent(aim > 0 ? 100 * float(std::min(points, aim)) / float(aim) : 0);
    bar.setText(functionCommon::convertkDecimalStyle(points) + " / " + number);
    // With nothing left to win, an empty list clears the rewards shown before.
    get<RewardLine>("prizes").show(isLeft ? gainsOf(next->reward()) : std::vector<Gain>{});
}

// Rows are built anew each time. For the monthly VIP none appear, as event() fills in no tasks for
// it.
void ContestController::showTasks()
{
    Node& tasks = get("tasks");
    tasks.removeChildren();
    if (const auto* const contest = event())
        for (const auto& entry : contest->taskgroup()) {
            // A task that the configuration doesn't know is left out, without a gap in the list.
            const ContestTaskRow* const task = ContestLT::GetTask(entry.taskid());
            if (!task)
                continue;
            // A target of 1 shows the bare name; only larger ones have their number put into the
            // text.
            const std::int64_t count = task->Target.targetNum;
            Node& row = tasks.addChild(loadLayout("contest_task"));
            row.get<Image>("img_icon").setPicture(DescriptionLT::GetIcon(task->TaskID));
            row.get<Label>("lab_task")
                .setText(count > 1 ? valueText(DescriptionLT::GetName(task->TaskID), functionCommon::convertkDecimalStyle(count))
                                   : DescriptionLT::GetName(task->TaskID));
            row.get<Label>("lab_points").setText("+" + std::to_string(task->Prize));
        }
}

void ContestController::showSteps()
{
    Node& steps = get("steps");
    steps.removeChildren();
    const auto* const contest = event();
    if (!contest)
        return;
    std::vector<EventStep> all;
    // The size is read before the step is added, so the first step is numbered 1.
    for (const auto& step : contest->claimprizegroup())
        all.push_back({.title = textOf("activity_reward_index_new",
                                       {{"index", all.size() + 1}, {"number", functionCommon::convertkDecimalStyle(std::int64_t(step.prizeid()))}}),
                       .rewards = gainsOf(step.reward()),
                       .isDone = step.isclaimed()});
    addStepTiles(steps, all);
}

// Until the list has arrived the page is just emptied; the subscription to rankingMgr in
// viewDidLoad brings the redraw that fills it.
void ContestController::showRanks()
{
    Node& ranks = get("ranks");
    ranks.removeChildren();
    std::vector<EventStep> all;
    if (const auto list = rankingMgr().GetRankList(ranking(), activity_))
        for (const auto& bracket : list->rankingrewardinfo())
            all.push_back(
                {.title = textOf("activity_personal_rank_label", {{"index", bracket.ranking()}}), .rewards = gainsOf(bracket.rewardlist())});
    addStepTiles(ranks, all);
}

// activity_ is passed as it is at the tap, so it is 0 if no contest has been seen yet.
void ContestController::openRanking(int kind, const std::string& heading)
{
    gNavigationController->pushNew<RankDetailLayer>(RankDetailLayer::Param{kind, heading, activity_});
}
