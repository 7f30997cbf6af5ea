#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

// What the shared models ask of the features above them. The manager that knows an answer puts it here in its
// constructor; until then the answers are those of a new player.
struct Neighbours {
    std::function<std::int64_t()> allianceID = [] { return 0; };
    std::function<bool(std::int64_t timeID)> isHelpRequested = [](std::int64_t) { return false; };
    // The price of something sold for money, and its currency.
    std::function<std::pair<double, std::string>(int rechargeID)> productPrice = [](int) { return std::pair{0.0, std::string{"USD"}}; };
};

inline Neighbours neighbours;
