/*
 * Shows the first quest of ONLINE_TASK as a gift: its reward, the time until it can be had and a
 * few of those that follow. refresh() draws everything at the start and upon each event of that
 * category, while showTime() alone runs each second, so that the rest isn't rebuilt for a clock.
 * The button shows only when the gift can be collected; its tap sends the request, and the next
 * event brings the new state.
 */
#include "app/views/task/OnlineRewardWin.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr int shownAhead = 4;

} // namespace

OnlineRewardWin::OnlineRewardWin()
{
    addChild(loadLayout("online_reward_new"));
    keep(taskMgr().addModuleEventListener([this](const TaskEvent& event) {
        if (event.CateID == objectCateID::ONLINE_TASK)
            refresh();
    }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    refresh();
}

void OnlineRewardWin::refresh()
{
    const auto& list = taskMgr().quests(objectCateID::ONLINE_TASK).questlist();
    // Without a quest an empty one stands in: its object and id are 0, so the reward stays blank
    // and showNext() adds nothing.
    const tutorial::QuestPB gift = list.empty() ? tutorial::QuestPB{} : list[0];
    const bool isReady = gift.state() == TaskStates::Collect;
    const int object = gift.rewarditem().empty() ? 0 : static_cast<int>(gift.rewarditem(0).key());
    const std::int64_t count = gift.rewarditem().empty() ? 0 : gift.rewarditem(0).value();
    get<ItemIcon>("icon").setIconByOid(object);
    get<Label>("lab_title")
        .setText(gift.claimnum() == 0   ? textOf("online_lab_title")
                 : gift.claimnum() == 1 ? textOf("online_lab_reward_up")
                                        : textOf("online_lab_des", {{"time", gift.claimnum()}}));
    // 1.5 becomes "150%"; rounding keeps a product just below a whole number from losing one. A
    // factor of 1 or less isn't mentioned.
    get<Label>("lab_rate").setText(gift.multiple() > 1 ? std::to_string(std::lround(100 * gift.multiple())) + "%" : "");
    get<Label>("lab_reward").setText(object ? DescriptionLT::GetCount(object, count) : "");
    auto& button = get<Button>("btn_reward");
    button.setVisible(isReady);
    get("lab_wait").setVisible(!isReady);
    get<Image>("img_chest").setPicture(isReady ? "chest_gold_open" : "chest_gold");
    // The id is captured by value, since gift ends with refresh() while the tap comes later.
    button.onTap([&button, id = toObjectId(gift.questid())] {
        WaitingView::startWaiting_widget(&button);
        taskMgr().GetTaskReward(id);
    });
    showTime();
    showNext(gift.questid().objectid());
}

void OnlineRewardWin::showTime()
{
    // Nothing runs once the gift is ready, or before the first data, and the label is emptied.
    const TimeInfoPtr running = taskMgr().running(objectCateID::ONLINE_TASK);
    get<Label>("lab_time").setText(running ? functionCommon::getTimeStringBySeconds(running->remaining()) : "");
}

// Gift 5 is followed by 6, 7, 8 and 9, looked up by Index and not by position in the table. The
// first number that is missing ends the row, so near the end it gets shorter. For 0 it stays
// empty.
void OnlineRewardWin::showNext(int gift)
{
    Node& row = get("next");
    row.removeChildren();
    for (int next = gift + 1; gift && next <= gift + shownAhead; ++next) {
        const auto& quests = TaskLT::Quests();
        const auto found = std::ranges::find(quests, next, &QuestRow::Index);
        if (found == quests.end())
            return;
        auto& column = row.add<Arrange>(Arrange::Kind::Column);
        column.setGap(4);
        column.add<ItemIcon>(found->Result.front().key, 90.0f);
        applyStyle(column.add<Label>(functionCommon::getTimeStringBySeconds(found->NeedTime.count())), "label.small");
    }
}
