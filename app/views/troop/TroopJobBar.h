#pragma once

#include "app/constant/WholeDefineCity.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

class TimeLBSpeedUpAndCancelView;

// Soldiers who are being trained, built or healed, with the time that is left. Without an order it takes no room.
class TroopJobBar final : public Node {
public:
    TroopJobBar(QueueType kind, std::string cancelTip = {});
    void takesPlaceOf(Node& hint);  // which is shown while there is no order

private:
    void refresh();

    QueueType kind_;
    std::string cancelTip_;
    Label* lab_job = nullptr;
    TimeLBSpeedUpAndCancelView* bar_ = nullptr;
    Node* hint_ = nullptr;
};
