#include "app/views/WindowView/WindowBase.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/util/Keys.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Screen.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

struct SizeClass {
    std::string_view wType;
    float height;
};
constexpr std::array sizeClasses{
    SizeClass{"Full", 960}, SizeClass{"Large", 820}, SizeClass{"Medium", 620}, SizeClass{"Small", 420}, SizeClass{"MostSmall", 320},
};
constexpr float frameHeight = 96;  // heading and borders

constexpr float margin = 36;  // to the edges of the screen

float heightOf(std::string_view wType)
{
    const auto found = std::ranges::find(sizeClasses, wType, &SizeClass::wType);
    return found == sizeClasses.end() ? heightOf("Small") : found->height;
}

bool isWrittenOn(const Node& node)
{
    const auto* const field = dynamic_cast<const EditBox*>(&node);
    return (field && field->isWritten()) || std::ranges::any_of(node.children(), [](const NodePtr<>& child) { return isWrittenOn(*child); });
}

float atMost(float height)
{
    return std::min(height, screen().size().height - 2 * margin);
}

}

WindowBase::WindowBase(const std::string& title, std::string_view wType)
{
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("window"));
    bindNodes(layout, {{"panel_window", panel_window},
                       {"close_view", close_view},
                       {"btn_top_close", btn_top_close},
                       {"lab_window_title", lab_window_title},
                       {"view", view_}});
    panel_window->setHeight(atMost(heightOf(wType)));
    keep(screen().resized().connect([this] {
        panel_window->setHeight(atMost(panel_window->height()));
        panel_window->setPlacement({.middleX = true, .middleY = true});
    }));
    setWindowTitle(title.empty() ? textOf("tip_default_title") : title);

    close_view->onTap([this] {
        if (!isWrittenOn(*this))  // words would go unseen; the cross says what it does
            closeWindow();
    });
    btn_top_close->onTap([this] { closeWindow(); });
    keep(gViewEvent.addBackSecondEventView([this] {
        if (canClose())
            closeWindow();
    }));
    functionCommon::tapOnReturn(*this, [this] {
        return functionCommon::questionOf(*panel_window, btn_top_close->isVisible() ? btn_top_close : close_view);
    });
}

void WindowBase::setWindowTitle(const std::string& title)
{
    lab_window_title->setText(title);
}

void WindowBase::fitTo(float contentHeight)
{
    panel_window->setHeight(atMost(contentHeight + frameHeight));
    settle();
}

void WindowBase::forbidEdgeClose()
{
    close_view->onTap({});
    close_view->setTouchable(false);  // the layout below it keeps touches from the scene
}

bool WindowBase::canClose() const
{
    return close_view->isTouchable() || btn_top_close->isVisible();
}

void WindowBase::addRedDrapery()
{
    panel_window->get("img_drapery").setVisible(true);
}

void WindowBase::closeWindow()
{
    remove();
}

void WindowBase::onEnter()
{
    settle();
    const float room = (screen().size().height - panel_window->height()) / 2 - margin;
    panel_window->setPlacement({.bottom = functionCommon::wayFromFinger(*panel_window, room), .middleX = true, .middleY = true});
    panel_window->run(sequence(scaleTo(100ms, 1.05f), scaleTo(100ms, 1)));
}
