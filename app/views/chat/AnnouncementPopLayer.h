#pragma once

#include "app/component/events/ChatEvents.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <deque>

// The strip below the title bar through which the herald's texts run, one after the other. It comes with the first and goes
// with the last.
class AnnouncementPopLayer final : public Node {
public:
    static void setInsertPopLayer(const event_marquee& text);

    AnnouncementPopLayer();
    ~AnnouncementPopLayer() override;

private:
    void StartToMove();

    std::deque<event_marquee> waiting_;
    Node* group = nullptr;
};
