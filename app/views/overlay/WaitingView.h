#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <chrono>
#include <optional>

// The one overlay that keeps fingers off while an answer is on its way:
//
//     WaitingView::startWaiting(btn_buy);
//     shopMgr().BuyInShop(shop, good, 1);
//
// A wait is for all that is asked, of the host or of a service, from its start until the tap has been dealt with. It ends by
// itself when that is answered, when the line is lost for good, or after 15 seconds; if nothing was asked, at once. With a
// time of its own it is for no answer: it ends then, or with stopWaiting().
class WaitingView {
public:
    using Time = std::optional<std::chrono::duration<double>>;

    // With a turning sign over what was tapped, or in the middle of the screen.
    static void startWaiting(Node* btn = nullptr, Time time = {});
    static void startWaiting_widget(Node* btn = nullptr, Time time = {}) { startWaiting(btn, time); }
    static void startWaitingFullWindowWithIndicator(Time time = {}) { startWaiting(nullptr, time); }
    // Without one.
    static void starWaitingNoIndicator(Time time = {});
    static void startWaitingFullWindow(Time time = {}) { starWaitingNoIndicator(time); }
    static void startWaitingCustom(Time time, Rect area);
    // Only the widget itself can't be tapped.
    static void startWaitingWithWidget(Node& btn, Time time = {});
    static void startWaiting_byWidget(Node& btn, Time time = {}) { startWaitingWithWidget(btn, time); }

    static void setWaitingTime(std::chrono::duration<double> time);  // from now on, for the wait that is shown
    static void stopWaiting();
    static bool isWaiting();
};
