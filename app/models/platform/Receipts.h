#pragma once

#include "engine/base/Signal.h"

#include <string>

// Purchases that the store has taken money for. Each is reported to the server where it was made until that confirms it,
// over restarts too; one that is refused for good is told to the player.
class Receipts {
public:
    Receipts();

    void add(const std::string& receipt);

private:
    void sendAll();

    engine::Listener again_;
};
