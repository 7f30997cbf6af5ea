#include "app/views/WindowView/SimpleTipWindow.h"

#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/logic/general/TextRules.h"
#include "app/util/Taps.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <utility>

using namespace std::chrono_literals;

SimpleTipWindow::SimpleTipWindow(TipWindow tip, std::string_view wType)
    : WindowWithALabel(tip.title, tip.content, wType), tip_(std::move(tip))
{
    btn_sure = &buttonRow().addChild(loadLayout("window_one_button")).get<Button>("btn_sure");
    btn_sure->setTitle(tip_.btnTitle.empty() ? textOf("btn_title_sure") : tip_.btnTitle);
    functionCommon::registerButtonEvent(*btn_sure, [this] { btnSureCallback(); });
    if (tip_.hideCloseBtn) {
        HideCloseBtn();
        forbidEdgeClose();
    }
    Settime(tip_.time);
    fitToText();
}

void SimpleTipWindow::Settime(std::chrono::seconds time)
{
    time_ = time;
    if (time_ <= 0s)
        return;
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

void SimpleTipWindow::closeWindow()
{
    const auto callback = std::exchange(tip_.callback, {});
    closeQuietly();
    if (tip_.needCloseCallback && callback)
        callback();
}
