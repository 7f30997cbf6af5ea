#pragma once

#include "engine/base/Registry.h"

#include <string>
#include <vector>

// The device's news for the game: who has logged in, that it goes to the background, that something was paid.
namespace sdkmodule {

// The price that the device's store asks for a product, in the player's own money.
struct StorePrice {
    std::string productID;
    std::string price;
    std::string symbol;
};
const std::vector<StorePrice>& getPriceStr();

// Beside the manager that knows what is sold, in its .cpp: a product's price for the statistics.
class DollarPrices : engine::Registry<DollarPrices> {
public:
    explicit DollarPrices(double (*of)(int shopID)) : Registry(this, 1), of(of) {}
    using Registry::all;

    double (*const of)(int shopID);
};

void listen();  // from now on; once, after the registry is there
void forget();

void sdkLoginCallBack(const std::string& openid);
void sdkLogoutCallBack();
void limitOpenidBtnCallback();  // a new login with another account

void enterBackgroundCallBack();
void enterForegroundCallBack();
void initPushData();

void rechargeSuccess(const std::string& productID, const std::string& receipt, int shopID, double price, const std::string& orderID);
void rechargeSuccess_android();
void rechargeFail(const std::string& error);
void rechargePrice(const std::string& productID, const std::string& price, const std::string& symbol);

// While it runs, the phone's payment sends again what the store's server hasn't confirmed yet.
void startAndroidReSendHttp();
void stopAndroidSendHttp();

void sdkShareSuccess();
void sendPushTokenStr(const std::string& token);
void closeLoginView();
void sdkBindAccountSuccess();
void changeNickname(const std::string& name);

}
