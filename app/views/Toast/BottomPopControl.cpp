#include "app/views/Toast/BottomPopControl.h"

#include "app/component/global.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/Windows.h"
#include "app/views/Toast/BottomPopCompleteLayer.h"
#include "app/views/Toast/BottomPopLayer.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

// A celebration dims all that lies below it, and would last longer than a toast.
static bool isCelebrating()
{
    return std::ranges::any_of(functionCommon::currentWindowLayer().children(), [](const engine::NodePtr<>& child) {
        return child->order() == SceneOrder::Order_Popup;
    });
}

static bool isWatched(const Toast::Place& place)
{
    const MainView* const main = gNavigationController ? gNavigationController->mainLayer : nullptr;
    return main && main->isInView({place.k, place.x, place.y});
}

void BottomPopControl::setPopInfo(const Toast& toast)
{
    if (global.gameStatus != gameStatusEnum::Home)
        return;
    if (toast.type == InfoType::GetItem) {
        showGains(toast.gains);
        return;
    }
    if (toast.type == InfoType::News && isWatched(toast.place))
        return;
    if ((toast.type == InfoType::VIP_EXP && addToWaiting(toast)) || (toast.type == InfoType::News && isWaiting(toast)))
        return;
    toasts_.push_back(toast);
    if (nextToast_)
        return;
    if (toast.type != InfoType::Absence)  // greetings are about to open
        updateInfoTable();
    nextToast_ = engine::scheduler().every(3s, [this] { updateInfoTable(); });
}

// Each day brings some, also those when nobody looked: after an absence they are one piece of news.
bool BottomPopControl::addToWaiting(const Toast& toast)
{
    const auto waiting = std::ranges::find(toasts_, toast.type, &Toast::type);
    if (waiting == toasts_.end())
        return false;
    waiting->value += toast.value;
    waiting->levels += toast.levels;
    return true;
}

// Whoever sends a hundred letters is told of once, or the news that an army comes would wait behind him for minutes.
bool BottomPopControl::isWaiting(const Toast& toast) const
{
    return std::ranges::any_of(toasts_, [&](const Toast& other) {
        return other.type == toast.type && other.name == toast.name && other.value == toast.value && other.screen == toast.screen;
    });
}

void BottomPopControl::updateInfoTable()
{
    std::erase_if(toasts_, [](const Toast& toast) { return toast.isOver && toast.isOver(); });
    if (toasts_.empty()) {
        nextToast_.end();
        return;
    }
    if (isCelebrating() || std::exchange(isAlarm_, false))
        return;
    // What has happened meanwhile is read in peace, when the greetings are through. Others needn't wait for it.
    const auto next = std::ranges::find_if(toasts_, [isOpen = BottomPopLayer::isSomethingOpen()](const Toast& each) {
        return each.type != InfoType::Absence || !isOpen;
    });
    if (next == toasts_.end())
        return;
    const Toast toast = std::move(*next);
    toasts_.erase(next);
    isAlarm_ = toast.type == InfoType::Alarm;
    BottomPopLayer::show(toast);
    // The celebration of the same success may come a moment later, and cover it.
    again_ = engine::scheduler().after(1s, [this, toast] {
        if (isCelebrating())
            toasts_.push_front(toast);
    });
}

void BottomPopControl::showGains(std::vector<Gain> gains)
{
    // The newest news count: what is left of older ones is dropped.
    gains_.assign(gains.begin(), gains.end());
    nextGain_ = engine::scheduler().every(500ms, [this] { popReward(); });
    popReward();
}

void BottomPopControl::popReward()
{
    if (gains_.empty()) {
        nextGain_.end();
        return;
    }
    const Gain gain = gains_.front();
    gains_.pop_front();
    if (gain.objectid)
        BottomPopCompleteLayer::show(gain, std::exchange(slot_, (slot_ + 1) % 5));
}

void BottomPopControl::stopBottomPop()
{
    nextToast_.end();
    again_.end();
    toasts_.clear();
    nextGain_.end();
    gains_.clear();
}
