/*
 * Shows a text with one button, and sees to it that what the caller wants done afterwards happens
 * at most once. The button closes quietly and then calls back, or leads to research if that was
 * the error; other ways of closing come through closeWindow, which calls back if asked to. A given
 * time starts a countdown that rewrites the text.
 */
#include "app/views/WindowView/SimpleTipWindow.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/logic/general/TextRules.h"
#include "app/util/Taps.h"
#include "engine/base/Scheduler.h"

#include <utility>

using namespace std::chrono_literals;

SimpleTipWindow::SimpleTipWindow(TipWindow tip) : WindowWithALabel(tip.title, tip.content), tip_(std::move(tip))
{
    btn_sure = &addButtons("window_one_button").get<Button>("btn_sure");
    const bool leadsToResearch = tip_.errcode == ErrDefine::Err_Technology_level;
    btn_sure->setTitle(!tip_.btnTitle.empty() ? tip_.btnTitle : textOf(leadsToResearch ? "btn_title_goto" : "btn_title_sure"));
    if (tip_.callback)
        functionCommon::keepFromFinger(*btn_sure);
    btn_sure->onTap([this, leadsToResearch] { leadsToResearch ? btnGotoTechCallback() : btnSureCallback(); });
    if (tip_.hideCloseBtn) {
        HideCloseBtn();
        forbidEdgeClose();
    }
    Settime(tip_.time);
}

void SimpleTipWindow::Settime(std::chrono::seconds time)
{
    time_ = time;
    if (time_ <= 0s)
        return;
    // The first change comes after a second: from 3 the text shows 2, 1 and 0, then the ticking
    // ends.
    countdown_ = scheduler().every(1s, [this] {
        time_ -= 1s;
        showTime();
        if (time_ <= 0s)
            countdown_.end();
    });
}

void SimpleTipWindow::showTime()
{
    setLabelText(textOf("tip_errdefine_150", {{"time", functionCommon::getTimeStringBySeconds(time_)}}));
}

void SimpleTipWindow::btnSureCallback()
{
    // The operation may open the next window, which must not stand below this one.
    const auto callback = std::exchange(tip_.callback, {});
    closeQuietly();
    if (callback)
        callback();
}

void SimpleTipWindow::btnGotoTechCallback()
{
    // Here the caller's callback isn't run; the way to the institute takes its place.
    closeQuietly();
    gViewEvent.dispatchEvent(event_close_soldier_layer_back{});
    functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Institute, false);
}

void SimpleTipWindow::closeWindow()
{
    // Both are taken out before closing, so a second call finds nothing left to run. Without
    // needCloseCallback the operation is dropped.
    const auto callback = std::exchange(tip_.callback, {});
    const auto closed = std::exchange(closed_, {});
    closeQuietly();
    if (tip_.needCloseCallback && callback)
        callback();
    if (closed)
        closed();
}
