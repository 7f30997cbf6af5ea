#pragma once

#include "app/component/Screens.h"
#include "engine/base/Signal.h"

#include <deque>
#include <vector>

// Small successes, told without interrupting the player: lines at the bottom of the screen, one every three seconds, and
// what was gained as icons that fly to where he will find it. Only at home; elsewhere nothing is kept for later.
class BottomPopControl {
public:
    void setPopInfo(const Toast& toast);
    void stopBottomPop();  // what is on the screen ends by itself

private:
    bool addToWaiting(const Toast&);
    bool isWaiting(const Toast&) const;
    void showGains(std::vector<Gain> gains);
    void popReward();
    void updateInfoTable();

    std::deque<Toast> toasts_;
    engine::Listener nextToast_;
    bool isAlarm_ = false;  // stands twice as long: the next toast waits for one turn more
    engine::Listener again_;
    std::deque<Gain> gains_;
    engine::Listener nextGain_;
    int slot_ = 0;  // five places in a zigzag, used in turn
};
