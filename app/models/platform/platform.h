#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// Something that is bought for real money, as far as a payment needs to know it.
struct StoreProduct {
    int id;  // the recharge id
    std::string productID;  // of the store; empty for one that the store doesn't sell
    double order_amount;
    std::string productName;
    std::string currency;
};

// Platforms: what differs between a desktop, a phone and the channels that publish the game.
namespace platform {

int getToken();
std::optional<int> getDevice();
std::string getFbShareLink();  // where friends find the game; empty while the settings have no "shareLink"

// Recharge ids with a way of paying of their own.
extern const std::vector<std::string> RechargeID_vorel;
extern const std::vector<std::string> RechargeID_paymentwall;
extern const std::vector<std::string> RechargeID_baidu;

void recharge(const StoreProduct& product);

void openHelpShift(std::int64_t playerID, const std::string& name, int lv, bool vipActive, std::int64_t number, bool isFirst, const std::string& tag);

}
