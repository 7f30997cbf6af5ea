#include "app/views/WindowView/WindowBase.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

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

float heightOf(std::string_view wType)
{
    const auto found = std::ranges::find(sizeClasses, wType, &SizeClass::wType);
    return found == sizeClasses.end() ? heightOf("Small") : found->height;
}

}

WindowBase::WindowBase(const std::string& title, std::string_view wType)
{
    setSize(screen().size());
    Node& layout = addChild(loadLayout("window"));
    bindNodes(layout, {{"panel_window", panel_window}, {"btn_top_close", btn_top_close},
                       {"lab_window_title", lab_window_title}, {"view", view_}});
    panel_window->setHeight(heightOf(wType));
    setWindowTitle(title.empty() ? textOf("tip_default_title") : title);

    functionCommon::addWidgetTouchEventListener(layout.get("close_view"), [this] {
        if (closesBeside_)
            closeWindow();
    });
    functionCommon::registerButtonEvent(*btn_top_close, [this] { closeWindow(); });
    keep(gViewEvent.addBackSecondEventView([this] {
        if (canClose())
            closeWindow();
    }));
}

void WindowBase::setWindowTitle(const std::string& title)
{
    lab_window_title->setText(title);
}

void WindowBase::fitTo(float contentHeight)
{
    panel_window->setHeight(contentHeight + frameHeight);
}

void WindowBase::addRedDrapery()
{
    panel_window->get("img_drapery").setVisible(true);
}

void WindowBase::closeWindow()
{
    gViewEvent.dispatchEvent(event_marchTroopCell_editbox_enabled{true});
    remove();
}

void WindowBase::onEnter()
{
    panel_window->run(sequence(scaleTo(100ms, 1.05f), scaleTo(100ms, 1)));
}
