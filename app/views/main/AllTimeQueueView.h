#pragma once

#include "app/models/queue/QueueLogic.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"

#include <vector>

class TimeLBMainWidget;

// Everything that the player has under way, in the upper corner over the city and the map. Two rows stand there; the
// rest unfolds on a tap, and all of it can be put aside.
class AllTimeQueueView final : public Node {
public:
    AllTimeQueueView();

    void refreshView();

private:
    void refreshData();
    void rebuildRows();
    void refreshButtons();
    void showHeight(float whole);
    void moveHeight();
    void placeButtons();
    void btnChangeCallback();
    void btnHideAndShowCallback();
    void btnSpeedUpCallback(const Queue& queue);

    std::vector<Queue> queues_;
    std::vector<NodeRef<TimeLBMainWidget>> rows_;
    ScrollView* panel_list = nullptr;  // shows its rows only as far as it is high
    Node* panel_buttons = nullptr;
    Button* btn_change = nullptr;
    Button* btn_hide = nullptr;
    Size rowSize_;
    ActionHandle unfolding_;
    bool isCloset = true;  // folded to two rows
    bool isShow = true;
};
