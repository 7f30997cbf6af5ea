#pragma once

#include "app/constant/DrawingOrder.h"
#include "engine/node/Screen.h"
#include "engine/using.h"

#include <memory>
#include <utility>

// Everything that is shown over the screens (windows, tips, waiting, clouds) stands in the running scene; its drawing
// order alone decides what covers what.
namespace functionCommon {

Node& currentWindowLayer();

template <class Widget, class Deleter>
Widget& addWidgetToCurWindow(std::unique_ptr<Widget, Deleter> widget, int order = SceneOrder::Order_Window)
{
    return currentWindowLayer().addChild(std::move(widget), order);
}

// The same for a window that makes no sense over another screen: the next push removes it.
void rememberWindow(Node& window);
template <class Widget, class Deleter>
Widget& addWidgetToCurWindowEx(std::unique_ptr<Widget, Deleter> widget, int order = SceneOrder::Order_Window)
{
    Widget& added = addWidgetToCurWindow(std::move(widget), order);
    rememberWindow(added);
    return added;
}
void cleanWindow();
// Closes the windows over the pages, when these are about to close by themselves.
void closeWindows();

}

// Opens a window over the screens, made of these arguments:
//
//     openWindow<AlliancePayWindow>(row, kind, number);
//     openWindow<SimpleWindow>({.content = textOf("alliance_exit_notity"), .lBtnCallback = [] { allianceBaseMgr().Quit(); }});
template <class Window, class... Args>
Window& openWindow(Args&&... args)
{
    return functionCommon::addWidgetToCurWindow(std::make_unique<Window>(std::forward<Args>(args)...));
}
template <class Window>
Window& openWindow(typename Window::Param&& param)
{
    return functionCommon::addWidgetToCurWindow(std::make_unique<Window>(std::move(param)));
}
