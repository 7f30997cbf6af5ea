#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <chrono>
#include <optional>

// The one overlay that keeps fingers off while an answer is on its way. Whoever hears the answer calls stopWaiting(); if
// nobody does, the overlay goes by itself.
class WaitingView {
public:
    using Time = std::optional<std::chrono::duration<double>>;  // 15 seconds if not given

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
