#pragma once

#include "app/component/Guide.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/PopupQueue.h"

#include <functional>
#include <utility>
#include <vector>

// All that listen for events on behalf of windows. The main screen starts them with its queue.
inline std::vector<std::function<Listener(PopupQueue&)>>& popupStarters()
{
    static std::vector<std::function<Listener(PopupQueue&)>> all;
    return all;
}

// A window that opens by itself when something happens. It waits until nothing else is open, and stays away from the first
// lessons of the tutorial. Beside its class, in its .cpp:
//
//     const PopsUp<event_vip_up> risen{[](const event_vip_up&) { return std::make_unique<VipUplayer>(); }};
template <class Event>
struct PopsUp {
    explicit PopsUp(std::function<NodePtr<>(const Event&)> make, int order = SceneOrder::Order_Popup)
    {
        popupStarters().push_back([make = std::move(make), order](PopupQueue& queue) {
            return gViewEvent.addEventListener<Event>([make, order, &queue](const Event& event) {
                if (guide().letsWindowsPopUp())
                    queue.add([make, event] { return make(event); }, order);
            });
        });
    }
};
