#pragma once

#include "app/component/events/ChatEvents.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <deque>

// The herald's texts run one after the other over the line of the chat, where they hide nothing of city and map. The strip
// comes with the first and goes with the last; screens and windows cover it.
class AnnouncementPopLayer final : public Node {
public:
    static void setInsertPopLayer(Node& place, const event_marquee& text);

    AnnouncementPopLayer();
    ~AnnouncementPopLayer() override;

private:
    void StartToMove();

    std::deque<event_marquee> waiting_;
    Node* group = nullptr;
};
