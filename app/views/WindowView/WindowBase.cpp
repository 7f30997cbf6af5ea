/*
 * Lays out a window over the whole screen and keeps its panel, its figure and the other open
 * windows in agreement. The height is bounded by most(), and place() then centres panel and figure
 * and decides whether the figure shows. Whatever changes the height, the figure or the screen's
 * size has to end in place(). Windows that enter are kept in a shared list, from which
 * coverOthers() finds the uppermost. The cross, a tap beside the panel and the back key lead to
 * the virtual closeWindow().
 */
#include "app/views/WindowView/WindowBase.h"

#include "app/component/Guide.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/util/Keys.h"
#include "app/util/Taps.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Screen.h"
#include "engine/widget/EditBox.h"

#include <algorithm>
#include <array>
#include <vector>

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

// An unknown class counts as "Small", 420 high. The recursion ends there only because "Small" is
// in the table, so that entry must stay.
float heightOf(std::string_view wType)
{
    const auto found = std::ranges::find(sizeClasses, wType, &SizeClass::wType);
    return found == sizeClasses.end() ? heightOf("Small") : found->height;
}

// Searches the whole tree below the node, so a field counts however deeply it is nested.
bool isWrittenOn(const Node& node)
{
    const auto* const field = dynamic_cast<const EditBox*>(&node);
    return (field && field->isWritten()) || std::ranges::any_of(node.children(), [](const NodePtr<>& child) { return isWrittenOn(*child); });
}

// Holds plain pointers without owning them: onEnter() adds a window and its exit takes it out
// again.
std::vector<WindowBase*> opened;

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
    figure_ = WindowFigure{panel_window};
    panel_window->setHeight(std::min(heightOf(wType), most()));
    // A smaller screen lowers the panel, but a larger one doesn't raise it again. The shift away
    // from the finger belonged to the old size and is dropped.
    keep(screen().resized().connect([this] {
        panel_window->setHeight(std::min(panel_window->height(), most()));
        way_ = 0;
        place();
    }));
    whenExited([this] {
        std::erase(opened, this);
        coverOthers();
    });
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
    // The frame is added to the content: fitTo(300) asks for 396, unless most() allows less.
    panel_window->setHeight(std::min(contentHeight + frameHeight, most()));
    place();
    settle();
}

float WindowBase::most() const
{
    // On a screen 1280 high the margins leave 1208. A thing that rises by 140 lowers that to 1068;
    // a person takes nothing away, since he is hidden when there is no room.
    return screen().size().height - 2 * margin - (figure_.isPerson() ? 0 : figure_.rise());
}

void WindowBase::setSpeaker(std::string_view portrait)
{
    figure_.showPerson(portrait);
    place();
}

void WindowBase::setHero(int hero)
{
    setSpeaker("portrait_" + std::to_string(hero));
}

void WindowBase::setThing(int object)
{
    setThing(std::make_unique<ItemIcon>(object));
}

void WindowBase::setChest(std::string_view picture)
{
    figure_.showChest(picture);
    place();
}

// The window and who stands on it are centred together.
void WindowBase::place()
{
    const float room = roomToMove();
    // Half the figure's rise goes off the bottom offset: with a rise of 140 and no finger in the
    // way it is -70, so the panel sits lower and the pair is centred.
    panel_window->setPlacement({.bottom = std::clamp(way_, -room, room) - shownRise() / 2, .middleX = true, .middleY = true});
    figure_.setVisible(shownRise() > 0 && !isCovered_);
}

float WindowBase::freeHeight() const
{
    return screen().size().height - 2 * margin - panel_window->height();
}

// Nobody speaks while a lesson does.
float WindowBase::shownRise() const
{
    // A panel at its greatest height leaves a thing exactly its rise, and float arithmetic could
    // miss that by a hair and hide it.
    constexpr float rounding = 0.5f;
    const bool isSeen = figure_.rise() <= freeHeight() + rounding && !(figure_.isPerson() && guide().isTeaching());
    return isSeen ? figure_.rise() : 0;
}

float WindowBase::roomToMove() const
{
    return std::max(0.0f, (freeHeight() - shownRise()) / 2);
}

// Only the uppermost window has somebody on it.
void WindowBase::coverOthers()
{
    const WindowBase* top = nullptr;
    for (const WindowBase* const window : opened)
        if (!top || window->order() >= top->order())
            top = window;
    for (WindowBase* const window : opened) {
        window->isCovered_ = window != top;
        window->place();
    }
}

void WindowBase::forbidEdgeClose()
{
    close_view->onTap({});
    close_view->setTouchable(false);  // the layout below it keeps touches from the scene
}

bool WindowBase::canClose() const
{
    // False once both the cross and the edge are gone, so the back key does nothing unless a
    // derived class overrides this.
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
    // The window joins the list before coverOthers() looks for the top one, and is laid out before
    // the finger's position is compared with the panel.
    opened.push_back(this);
    coverOthers();
    settle();
    way_ = functionCommon::wayFromFinger(*panel_window, roomToMove());
    place();
    panel_window->run(sequence(scaleTo(100ms, 1.05f), scaleTo(100ms, 1)));
}
