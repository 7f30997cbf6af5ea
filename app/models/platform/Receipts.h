#pragma once

#include "engine/base/Signal.h"

#include <string>

// Purchases that the store has taken money for. Each is reported until the server confirms it, over restarts too.
class Receipts {
public:
    Receipts();

    void add(const std::string& receipt);

private:
    void sendFirst();

    engine::Listener again_;
};
