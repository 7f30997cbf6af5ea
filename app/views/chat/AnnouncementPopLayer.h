#pragma once

#include "app/component/events/ChatEvents.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <deque>

// The strip of the main screen, above what lies at its lower edge, through which the herald's texts run, one after the
// other. It comes with the first and goes with the last; screens and windows cover it.
class AnnouncementPopLayer final : public Node {
public:
    static void setInsertPopLayer(Node& mainScreen, const event_marquee& text);

    AnnouncementPopLayer();
    ~AnnouncementPopLayer() override;

private:
    void StartToMove();

    std::deque<event_marquee> waiting_;
    Node* group = nullptr;
};
