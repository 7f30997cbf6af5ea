#pragma once

#include "app/constant/DrawingOrder.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <deque>
#include <functional>

// Windows that open by themselves, one after another: the next comes when the last has closed and the player has no
// screen or window open, has read his news, and looks. Errors don't wait here, they stand above everything.
class PopupQueue {
public:
    // `make` is asked when the window's turn has come. It may answer nothing, for instance after pushing a screen.
    using Make = std::function<NodePtr<>()>;
    PopupQueue();
    void add(Make make, int order = SceneOrder::Order_Popup);
    void addOverScreens(Make make, int order);  // belongs to what the player does there: waits for its like alone

    void clear();

private:
    struct Waiting {
        Make make;
        int order;
        bool isOverScreens;
    };
    void add(Waiting waiting);
    bool isShowing() const { return shown_ && shown_->isAlive(); }
    bool mayShow(const Waiting& window) const;
    void showNext();

    std::deque<Waiting> waiting_;
    NodeRef<> shown_;
    Duration quiet_{};
    Listener look_;
    bool isAway_ = false;  // the player, to another program
    Listener leaves_, returns_;
};
