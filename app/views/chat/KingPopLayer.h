#pragma once

#include "app/component/events/ChatEvents.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>

// Tells for a moment that the king has come. Nobody needs to close it.
class KingPopLayer final : public Node {
public:
    static void Kingenter(const event_king_enter& event);  // the king himself isn't told

    explicit KingPopLayer(const std::string& king);
};
