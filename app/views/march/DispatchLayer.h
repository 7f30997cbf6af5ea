#pragma once

#include "app/models/world/BlockData.h"
#include "app/views/WindowView/WindowBase.h"

#include <functional>

// A march that somebody has tapped: whose it is, where it goes, and for its owner the ways to hurry it or call it back. It
// goes with the march, and closes when that is over.
class DispatchLayer final : public WindowBase {
public:
    explicit DispatchLayer(MarchPtr march);

private:
    void showTime();
    void follow();
    void speedUp();
    void recall();
    bool isOnTheWayBack() const;

    MarchPtr march_;
    Label* lab_time = nullptr;
    Listener timer_;
};

// An army on the way is called back only through a portal: one of the player's own, or one that he buys while it still marches.
void callBackOnTheWay(const MarchPtr& march);

// With the last army of an alliance a place of the throne is given up: that is a question first.
void leavePlace(const tutorial::MapPointPB& place, std::function<void()> leave);
