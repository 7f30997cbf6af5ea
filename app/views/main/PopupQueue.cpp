/*
 * Windows wait here in order of arrival and are built only when the main screen is free. A timer
 * looks for that moment and runs only while something waits.
 */
#include "app/views/main/PopupQueue.h"

#include "app/component/gViewEvent.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/overlay/CloudLayer.h"

using namespace std::chrono_literals;

namespace {

constexpr auto betweenLooks = 100ms;  // between two windows

} // namespace

void PopupQueue::add(Make make, int order)
{
    // The order travels along for placing the window; it doesn't move it ahead in the line.
    waiting_.push_back({std::move(make), order});
    if (!look_)
        look_ = scheduler().every(betweenLooks, [this] { showNext(); });
}

void PopupQueue::clear()
{
    waiting_.clear();
    look_.end();
}

bool PopupQueue::mayShow() const
{
    return !isShowing() && !(gNavigationController && gNavigationController->GetLayerLength() > 0) &&
           !gViewEvent.hasEventSecondListener() && !CloudLayer::getCloudLayer() &&
           !gModuleMgr.sharedMgr<PlayerMgr>().getBackKeyTag();
}

void PopupQueue::showNext()
{
    if (!mayShow())
        return;
    // The entry is taken out and an idle timer ended before the maker runs, so a maker that adds
    // another window starts a fresh timer.
    const Waiting next = std::move(waiting_.front());
    waiting_.pop_front();
    if (waiting_.empty())
        look_.end();
    if (NodePtr<> window = next.make())
        shown_ = functionCommon::addWidgetToCurWindow(std::move(window), next.order);
}
