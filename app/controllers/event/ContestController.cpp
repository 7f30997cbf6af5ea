#include "app/controllers/event/ContestController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/event/ContestLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/rank/RankController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/event/StepRow.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

ActivityMgr& activities()
{
    return gModuleMgr.sharedMgr<ActivityMgr>();
}

RankingMgr& rankings()
{
    return gModuleMgr.sharedMgr<RankingMgr>();
}

const ListedScreens listed{[](ScreenList& list) {
    list.add<ContestController>("ActivityPersonalController", [] { return std::make_unique<ContestController>(soloType::Solo_Player, 1); });
    list.add<ContestController>("ActivityAllianceController", [] { return std::make_unique<ContestController>(soloType::Solo_Alliance, 1); });
}};

}

ContestController::ContestController(int soloType, int position) : soloType_(soloType), position_(position)
{
    title = textOf(isOfAlliance() ? "activity_title_alliance" : "activity_title_personal");
    addChild(loadLayout("contest"));
    get<Label>("lab_about").setText(textOf(isOfAlliance() ? "activity_point_alliance_desc" : "activity_point_personal_desc"));
    get<Label>("lab_steps").setText(textOf(isOfAlliance() ? "activity_reward_alliance_desc_up" : "activity_reward_personal_desc_up"));
    get("btn_members").setVisible(isOfAlliance());
    get("btn_ranking").onTap([this] { openRanking(ranking(), textOf("activity_personal_rank_title")); });
    get("btn_members").onTap([this] { openRanking(RankingListType::RL_AllianceMemberEvent, textOf("activity_window_title_member")); });
}

bool ContestController::isOfAlliance() const
{
    return soloType_ == soloType::Solo_Alliance;
}

int ContestController::ranking() const
{
    return isOfAlliance() ? RankingListType::RL_ALLIANCE_EVENT : RankingListType::RL_SOLO_EVENT;
}

void ContestController::viewDidLoad()
{
    redrawOn(activities());
    redrawOn(rankings());
    if (const auto* const event = activities().contest(soloType_, position_)) {
        activity_ = event->actid();
        rankings().ReqActivityRankingList(ranking(), activity_);
    }
    keep(scheduler().every(1s, [this] { showTime(); }));
    refreshViewdata();
}

void ContestController::refreshViewdata()
{
    showTime();
    showPoints();
    showTasks();
    showSteps();
    showRanks();
}

// Whoever still looks when it ends goes back to the others. The screen above this one, if there is one, stays.
void ContestController::showTime()
{
    const std::int64_t left = activities().GetLastTime(soloType_, position_);
    get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(left));
    const auto* const event = activities().contest(soloType_, position_);
    const bool isOver = activity_ != 0 && (!event || event->actid() != activity_ || left <= 0);
    if (isOver && navigationController && navigationController->topViewController() == this)
        navigationController->popViewControllerAnimated();
}

void ContestController::showPoints()
{
    const auto* const event = activities().contest(soloType_, position_);
    const std::int64_t points = event ? event->activation() : 0;
    std::int64_t top = 0;
    Node& marks = get("marks");
    marks.removeChildren();
    if (event && !event->claimprizegroup().empty())
        top = event->claimprizegroup().rbegin()->prizeid();
    get<Label>("lab_own").setText(functionCommon::convertkDecimalStyle(points));
    get<ProgressBar>("bar").setPercent(top > 0 ? 100 * float(std::min(points, top)) / float(top) : 0);
    if (!event)
        return;
    for (const auto& step : event->claimprizegroup()) {
        Node& mark = marks.addChild(loadLayout("contest_mark"));
        mark.get<Label>("lab_points").setText(functionCommon::convertkDecimalStyle(std::int64_t(step.prizeid())));
        mark.setPlacement({.left = marks.width() * float(step.prizeid()) / float(top) - mark.width(), .top = 0});
    }
}

void ContestController::showTasks()
{
    Node& tasks = get("tasks");
    tasks.removeChildren();
    if (const auto* const event = activities().contest(soloType_, position_))
        for (const auto& entry : event->taskgroup()) {
            const ContestTaskRow* const task = ContestLT::GetTask(entry.taskid());
            if (!task)
                continue;
            const std::int64_t count = task->Target.targetNum;
            Node& row = tasks.addChild(loadLayout("contest_task"));
            row.get<Label>("lab_task").setText(DescriptionLT::GetName(task->TaskID) + (count > 1 ? ": " + functionCommon::convertkDecimalStyle(count) : ""));
            row.get<Label>("lab_points").setText("+" + std::to_string(task->Prize));
        }
}

void ContestController::showSteps()
{
    Node& steps = get("steps");
    steps.removeChildren();
    const auto* const event = activities().contest(soloType_, position_);
    if (!event)
        return;
    int index = 0;
    for (const auto& step : event->claimprizegroup())
        steps.add<StepRow>().setData({.title = textOf("activity_reward_index_new", {{"index", ++index}, {"number", functionCommon::convertkDecimalStyle(std::int64_t(step.prizeid()))}}),
                                      .rewards = gainsOf(step.reward()),
                                      .isDone = step.isclaimed()});
}

void ContestController::showRanks()
{
    Node& ranks = get("ranks");
    ranks.removeChildren();
    if (const auto list = rankings().GetRankList(ranking(), activity_))
        for (const auto& bracket : list->rankingrewardinfo())
            ranks.add<StepRow>().setData({.title = textOf("activity_personal_rank_label", {{"index", bracket.ranking()}}), .rewards = gainsOf(bracket.rewardlist())});
}

void ContestController::openRanking(int kind, const std::string& heading)
{
    gNavigationController->pushNew<RankDetailLayer>(RankDetailLayer::Param{kind, heading, activity_});
}
