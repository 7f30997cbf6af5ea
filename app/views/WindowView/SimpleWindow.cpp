/*
 * Builds windows with two buttons, either around a given text or empty for a derived class to
 * fill. Both go through answer(), which ties a button to its callback and to the closing of the
 * window.
 */
#include "app/views/WindowView/SimpleWindow.h"

#include "app/util/Taps.h"
#include "engine/layout/Layout.h"

#include <utility>

namespace {

// The callback runs while the window is still open, so it can read what was entered there; closing
// follows. An empty callback leaves a button that just closes.
void answer(Button& button, WindowBase& window, std::function<void()> callback)
{
    button.onTap([&window, callback = std::move(callback)] {
        if (callback)
            callback();
        window.closeWindow();
    });
}

}

SimpleWindow::SimpleWindow(Param param) : WindowWithALabel(param.title, param.content, param.coordinate)
{
    bindNodes(addButtons("window_two_buttons"), {{"btn_sure", btn_left}, {"btn_cancel", btn_right}});
    if (!param.lBtnTitle.empty())
        btn_left->setTitle(param.lBtnTitle);
    // An empty title keeps the one from the layout.
    if (!param.rBtnTitle.empty())
        btn_right->setTitle(param.rBtnTitle);
    functionCommon::keepFromFinger(*btn_left);
    answer(*btn_left, *this, std::move(param.lBtnCallback));
    answer(*btn_right, *this, std::move(param.rBtnCallback));
}

WindowWithTwoButton::WindowWithTwoButton(const std::string& title, std::string_view wType) : WindowBase(title, wType)
{
    Node& buttons = addToWindow(loadLayout("window_two_buttons"));
    bindNodes(buttons, {{"btn_sure", btn_left}, {"btn_cancel", btn_right}});
    functionCommon::keepFromFinger(*btn_left);
    // Both buttons close the window from the start, even if a derived class sets no callback.
    addLeftButtonListener({});
    addRightButtonListener({});
}

void WindowWithTwoButton::addLeftButtonListener(std::function<void()> callback)
{
    answer(*btn_left, *this, std::move(callback));
}

void WindowWithTwoButton::addRightButtonListener(std::function<void()> callback)
{
    answer(*btn_right, *this, std::move(callback));
}
