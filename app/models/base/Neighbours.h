#pragma once

#include "app/component/DeviceTime.h"
#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// What the shared models ask of the features above them. The manager that knows an answer puts it here in its
// constructor; until then the answers are those of a new player.
struct Neighbours {
    std::function<ObjectId()> currentCity = [] { return ObjectId{}; };
    std::function<std::optional<double>(int resource)> cityResource = [](int) { return std::nullopt; };
    std::function<std::int64_t()> allianceID = [] { return 0; };
    std::function<bool(std::int64_t timeID)> isHelpRequested = [](std::int64_t) { return false; };
    std::function<int()> reinforcementsSent = [] { return 0; };
    // The price of something sold for money, and its currency.
    std::function<std::pair<double, std::string>(int rechargeID)> productPrice = [](int) { return std::pair{0.0, std::string{"USD"}}; };
    std::function<std::int64_t()> serverTime = deviceTime;  // in the same seconds
    struct RevengeShop {
        bool isOpen;
        int goodsLeft;
        std::int64_t secondsLeft;
    };
    // After a lost battle, a hero's death and the death of troops, in this order.
    std::function<std::vector<RevengeShop>()> revengeShops = [] { return std::vector<RevengeShop>{}; };
};

inline Neighbours neighbours;
