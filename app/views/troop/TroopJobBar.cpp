/*
 * Shows the first job of one kind of queue with its time, or a hint in its place when there is
 * none. Queue events run refresh, which builds the bar anew from the jobs of that moment.
 */
#include "app/views/troop/TroopJobBar.h"

#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "engine/layout/Layout.h"

TroopJobBar::TroopJobBar(QueueType kind, std::string cancelTip) : kind_(kind), cancelTip_(std::move(cancelTip))
{
    Node& layout = addChild(loadLayout("troop_job"));
    setHeight(layout.height());
    bindNodes(layout, {{"lab_job", lab_job}});
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        // An event with NoDefineQue counts for whatever kind this bar has.
        if (event.queueType == kind_ || event.queueType == QueueType::NoDefineQue)
            refresh();
    }));
    refresh();
}

void TroopJobBar::takesPlaceOf(Node& hint)
{
    hint_ = &hint;
    refresh();
}

void TroopJobBar::refresh()
{
    const auto jobs = QueueLogic::GetTimeQueue(kind_);
    setVisible(!jobs.empty());
    if (hint_)
        hint_->setVisible(jobs.empty());
    // The old bar goes first; exchange clears bar_, so that it doesn't point to a removed node
    // when no job is left.
    if (bar_)
        std::exchange(bar_, nullptr)->remove();
    if (jobs.empty())
        return;
    lab_job->setText(jobs.front().Desc.empty() ? "" : jobs.front().Desc.back());
    bar_ = &get("panel_bar").add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = jobs.front().timeInfo});
    bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
    if (!cancelTip_.empty())
        bar_->setCancelTip(cancelTip_);
}
