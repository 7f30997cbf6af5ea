/*
 * Draws an achievement, as a cell and as a window around one open cell. setData fills the icon,
 * the texts and the reward button, then calls showProgress, and showMore if the cell is open. The
 * window takes its record from recordOf, which falls back to the table when the manager has none,
 * and draws the cell again at each event of the achievement manager.
 */
#include "app/views/task/AchievementCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/TaskLook.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

namespace {

const ListedScreens achievementScreen{[](ScreenList& list) {
    list.add<AchievementDetailWin>("AchievementDetailWin", [] { return std::make_unique<AchievementDetailWin>(140000); });
}};

bool isMet(const tutorial::TaskTargetPB& target)
{
    return target.targetfinishnum() >= target.targetnum();
}

// One that the player hasn't come to yet, as the table has it.
tutorial::TaskPB recordOf(int id)
{
    if (const tutorial::TaskPB* const known = achievementMgr().achievement(id))
        return *known;
    tutorial::TaskPB record;
    record.set_taskid(id);
    // Only the wanted numbers come from the table; what is done so far is left unset.
    if (const auto targets = TaskLT::GetAchievementTarget(id))
        for (const TaskTarget& target : *targets)
            record.add_targetgroup()->set_targetnum(target.targetNum);
    return record;
}

} // namespace

void showAchievement(ItemIcon& icon, int achievement)
{
    if (achievement == 0)
        return icon.setIconByOid(0);
    const auto targets = TaskLT::GetAchievementTarget(achievement);
    // The first target lends its picture. If it has none, or there are no targets, the
    // achievement's own id is used.
    const int object = targets && !targets->empty() ? pictureOf(targets->front()) : 0;
    icon.setIconByOid(object ? object : achievement);
    int quality = Colors::GREEN;
    // Goes along PTID and counts one quality for each row found. A row whose PTID leads to no
    // other ends at GREEN + 1, so the 1 is taken off again and its frame is GREEN; one row more
    // makes it GREEN + 1. The walk stops when quality reaches RED, so a long chain ends one below
    // RED.
    for (const AchievementRow* row = TaskLT::GetAchievement(achievement); row && quality < Colors::RED; ++quality)
        row = TaskLT::GetAchievement(row->PTID);
    icon.setFrameBGLayer(Colors(quality - 1));
}

AchievementCell::AchievementCell() : Row("achievement_cell") {}

void AchievementCell::setData(const Data& data)
{
    const tutorial::TaskPB& achievement = data.achievement;
    const int id = achievement.taskid();
    showAchievement(get<ItemIcon>("img_icon"), id);
    get<Label>("lab_name").setText(DescriptionLT::GetName(id));
    get<Label>("lab_des").setText(DescriptionLT::GetDes(id));
    auto& button = get<Button>("btn_reward");
    // Only a finished achievement whose reward is still to be taken has the button. In all other
    // states the tip stands in its place.
    button.setVisible(achievement.status() == EmpireTaskStates::FinishQuest);
    button.onTap([&button, id] {
        WaitingView::startWaiting_widget(&button);
        achievementMgr().getAchievementReward(id);
    });
    get("lab_tip").setVisible(!button.isVisible());
    get<Label>("lab_tip").setText(achievement.status() == EmpireTaskStates::PendingQuest
                                      ? textOf("achievement_not_finish")
                                      : textOf("achievement_finish") + "\n" + functionCommon::convertToDataByTimeStr(achievement.overtime()));
    get("panel_top").onTap(data.tapped);
    showProgress(achievement);
    get("panel_more").setVisible(data.isOpen);
    if (data.isOpen)
        showMore(achievement);
}

// Of several targets it counts how many are met.
void AchievementCell::showProgress(const tutorial::TaskPB& achievement)
{
    const auto& targets = achievement.targetgroup();
    // Two met targets of three read 2 / 3. With no targets at all it is 1 of 1, a full bar.
    std::int64_t wanted = std::max(targets.size(), 1);
    std::int64_t done = targets.empty() ? 1 : std::ranges::count_if(targets, isMet);
    // A single target shows its own numbers instead: 30 of 50 fills 60 percent, and 70 of 50 is
    // cut to 50.
    if (targets.size() == 1) {
        wanted = targets[0].targetnum();
        done = std::min(targets[0].targetfinishnum(), wanted);
    }
    // Once it is no longer pending the bar is full, whatever the targets' numbers say.
    if (achievement.status() != EmpireTaskStates::PendingQuest)
        done = wanted;
    auto& bar = get<ProgressBar>("bar");
    bar.setPercent(wanted ? 100.0f * float(done) / float(wanted) : 0);
    bar.setText(functionCommon::convertkDecimalStyle(done) + " / " + functionCommon::convertkDecimalStyle(wanted));
}

void AchievementCell::showMore(const tutorial::TaskPB& achievement)
{
    const int id = achievement.taskid();
    const std::vector<int> names = TaskLT::GetAchievementTargetID(id);
    const bool hasConditions = achievement.targetgroup_size() > 1;
    get("head_cond").setVisible(hasConditions);
    Node& conditions = get("conditions");
    conditions.setVisible(hasConditions);
    // setData may run many times on one cell, and without this the labels would pile up.
    conditions.removeChildren();
    // Names come from the table and targets from the record, paired by index. The shorter of the
    // two ends the loop, so neither is read past its end.
    for (int i = 0; hasConditions && i < std::min<int>(achievement.targetgroup_size(), static_cast<int>(names.size())); ++i) {
        auto& label = conditions.add<Label>(DescriptionLT::GetName(names[static_cast<std::size_t>(i)]));
        applyStyle(label, isMet(achievement.targetgroup(i)) || achievement.status() != EmpireTaskStates::PendingQuest ? "label.enough" : "label");
        label.setWidth(270);
    }
    std::vector<Gain> rewards = gainsOf(TaskLT::GetAchievementPriceByID(id));
    // The achievement points go last, after the rewards from the table.
    rewards.push_back({objectCateID::Achievement, TaskLT::GetAchievementPoints(id)});
    get<RewardLine>("rewards").show(std::move(rewards));
}

AchievementDetailWin::AchievementDetailWin(int achievement) : WindowBase(textOf("task_more_info"), "Medium")
{
    auto& cell = addToWindow(std::make_unique<AchievementCell>());
    cell.setPlacement({.left = -12, .right = -12, .top = 0});
    cell.setData({recordOf(achievement), true, {}});
    // The cell must be filled and settled before its height is read for the window.
    cell.settle();
    fitTo(cell.height());
    // Remembered from the opening, so that the window closes only when the reward it offered has
    // been claimed. One opened on an achievement claimed earlier stays open and is just drawn
    // again.
    const bool holdsReward = recordOf(achievement).status() == EmpireTaskStates::FinishQuest;
    keep(achievementMgr().addModuleEventListener([this, &cell, achievement, holdsReward] {
        const tutorial::TaskPB record = recordOf(achievement);
        if (holdsReward && record.status() == EmpireTaskStates::ClaimQuest)
            closeWindow();
        else
            cell.setData({record, true, {}});
    }));
}
