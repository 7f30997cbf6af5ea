/*
 * Turns a shared TimeInfo into a moving bar; the derived classes add buttons or tips. Each tick
 * enters timeQueueUpdate(): while the record runs, refreshView() draws it again, and once it
 * doesn't, the timer stops and the finish listener is called. The buttons prefer a listener set
 * from outside and otherwise open the speed-up items or ask before cancelling.
 */
#include "app/views/LoadingBar/TimeLoadingBarBase.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/general/TextRules.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <cmath>

namespace {

// Whole percents, rounded down. A countdown without a length is full.
double percentOf(const TimeInfo& timeInfo)
{
    if (timeInfo.interval() <= 0)
        return 100;
    // With an interval of 120 and 45 remaining, 75 / 120 gives 62.5 and so 62. With 1 remaining it
    // is 99: rounding down keeps the bar from looking full too early.
    return std::floor(double(timeInfo.interval() - timeInfo.remaining()) / double(timeInfo.interval()) * 100);
}

} // namespace

TimeLoadingBarBase::TimeLoadingBarBase() : TimeLoadingBarBase(Param{}) {}

TimeLoadingBarBase::TimeLoadingBarBase(const Param& param)
    : TimeLoadingBarBase(param, param.lbType == LBType::rectangle ? "loadingbar_common" : "laodingbar_common_2")
{}

TimeLoadingBarBase::TimeLoadingBarBase(const Param& param, std::string_view layout)
    : LoadingBarBase({.text = param.text.value_or(""), .size = param.size}, layout), timeInfo_(param.timeInfo), text_(param.text)
{
    refreshView();
    // The :: picks the free function that takes a record; a plain isRunning would find the node's
    // own member first.
    if (::isRunning(timeInfo_))
        startTimer();
}

void TimeLoadingBarBase::refreshView(const TimeInfoPtr& timeInfo)
{
    if (timeInfo)
        timeInfo_ = timeInfo;
    // Without a usable remaining time the bar keeps what it showed last.
    if (!timeInfo_ || !timeInfo_->has_remaining() || timeInfo_->remaining() < 0)
        return;
    LoadingBarBase::refreshView(percentOf(*timeInfo_), text_ ? *text_ : functionCommon::getTimeStringBySeconds(timeInfo_->remaining()));
}

void TimeLoadingBarBase::timeQueueUpdate()
{
    if (::isRunning(timeInfo_)) {
        refreshView();
        LoadingBarBase::timeQueueUpdate();
        return;
    }
    // The timer stops before the listener is called, and the listener is copied, because removing
    // the bar would destroy finished_ while it still runs. Nothing may follow that call.
    stopTimer();
    if (const auto finished = finished_)  // which may remove the bar
        finished();
}

TimeLoadingBarWithSpeed::TimeLoadingBarWithSpeed(const Param& param, std::string_view layout) : TimeLoadingBarBase(param, layout)
{
    bindNodes(*this, {{"btn_speed_up", btn_speed_up}});
    btn_speed_up->onTap([this] { btnSpeedUpCallback(); });
}

void TimeLoadingBarWithSpeed::btnSpeedUpCallback()
{
    if (speedUp_) {
        speedUp_();
        return;
    }
    // The record's queuecate serves as the QueueType, which here only chooses the title.
    const auto kind = timeInfo() ? static_cast<QueueType>(timeInfo()->queuecate()) : QueueType::NoDefineQue;
    functionCommon::openFor(SpeedUpWish{.timeInfo = timeInfo(), .cateid = objectCateID::SEEP_UP_ITEM, .title = QueueLogic::speedTitle(kind)});
}

TimeLBSpeedUpAndCancelView::TimeLBSpeedUpAndCancelView(const Param& param)
    : TimeLoadingBarWithSpeed(param, "loadingbar_speedup_cancel"), cancelTip_(textOf("tip_cancle_content"))
{
    bindNodes(*this, {{"btn_cancel", btn_cancel}});
    btn_cancel->onTap([this] { btnCancelCallback(); });
}

void TimeLBSpeedUpAndCancelView::btnCancelCallback()
{
    if (cancel_) {
        cancel_();
        return;
    }
    // The work may end, and the bar go, while the player thinks.
    const auto confirm = [timeInfo = timeInfo(), button = NodeRef<>(*btn_cancel)] {
        // Works on its own copy of the record pointer and never on the bar, so the cancel can
        // still be sent by timeid when the bar has gone.
        if (!timeInfo)
            return;
        WaitingView::startWaiting(button.get());
        timeQueueMgr().CancelTimeQueue(timeInfo->timeid());
    };
    openWindow<SimpleWindow>({.title = textOf("tip_cancle_title"), .content = cancelTip_, .lBtnCallback = confirm});
}

TimeLoadingBarWithTip::TimeLoadingBarWithTip(const Param& param, std::vector<std::string> tips, std::string_view layout)
    : TimeLoadingBarBase(param, layout)
{
    // Must come first, since show() needs the bound label.
    bindNodes(*this, {{"lab_tip", lab_tip}});
    tips_.show(*lab_tip, std::move(tips));
}

void TimeLoadingBarWithTip::setTipText(const std::string& text)
{
    lab_tip->setText(text);
}
