/*
 * Lets windows wait and shows them one at a time. Adding one starts a timer that calls showNext()
 * at each look; it ends when the queue is empty or cleared. Each look measures how long the main
 * screen has been quiet and shows the first window that mayShow() admits.
 */
#include "app/controllers/base/PopupQueue.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/overlay/CloudLayer.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto betweenLooks = 100ms;  // between two windows
constexpr auto untilQuiet = 300ms;    // since the player has closed something: what he has fetched there comes first

bool isReadingNews()
{
    return std::ranges::any_of(functionCommon::currentWindowLayer().children(), [](const NodePtr<>& child) {
        return child->order() == SceneOrder::Order_News;
    });
}

} // namespace

// What comes while he is away is told once, as it stands when he returns.
PopupQueue::PopupQueue()
    : leaves_(gViewEvent.addEventListener<event_enter_background>([this] { isAway_ = true; })),
      returns_(gViewEvent.addEventListener<event_enter_foreground>([this] { isAway_ = false; }))
{}

void PopupQueue::add(Make make, int order)
{
    add(Waiting{std::move(make), order, false});
}

void PopupQueue::addOverScreens(Make make, int order)
{
    add(Waiting{std::move(make), order, true});
}

void PopupQueue::add(Waiting waiting)
{
    // What a player has just fetched comes before news that can wait.
    const auto place = waiting.isOverScreens ? std::ranges::find(waiting_, false, &Waiting::isOverScreens) : waiting_.end();
    // Windows over screens go behind their like but ahead of all others, so both groups keep the
    // order in which they came.
    waiting_.insert(place, std::move(waiting));
    if (!look_)
        look_ = scheduler().every(betweenLooks, [this] { showNext(); });
}

void PopupQueue::clear()
{
    waiting_.clear();
    look_.end();
}

bool PopupQueue::mayShow(const Waiting& window) const
{
    return !isAway_ && !isShowing() && !CloudLayer::getCloudLayer() && (window.isOverScreens || quiet_ >= untilQuiet);
}

void PopupQueue::showNext()
{
    const bool isAtHome = !(gNavigationController && gNavigationController->GetLayerLength() > 0) && !gViewEvent.hasEventSecondListener() &&
                          !playerMgr().getBackKeyTag();
    // Time is counted in looks, and one look that finds something open starts it over. From zero,
    // the third quiet look in a row reaches 300ms.
    quiet_ = isAtHome && !isReadingNews() ? quiet_ + betweenLooks : Duration{};
    const auto found = std::ranges::find_if(waiting_, [this](const Waiting& window) { return mayShow(window); });
    if (found == waiting_.end())
        return;
    // Taken out before make() runs, because make() may add to the queue, which would make `found`
    // invalid. If it answers nothing, the next look goes on with the following window.
    const Waiting next = std::move(*found);
    waiting_.erase(found);
    if (waiting_.empty())
        look_.end();
    if (NodePtr<> window = next.make())
        shown_ = functionCommon::addWidgetToCurWindow(std::move(window), next.order);
}
