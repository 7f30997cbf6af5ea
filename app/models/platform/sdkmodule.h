#pragma once

#include <string>
#include <vector>

// What the device tells the game: who has logged in, that it goes to the background, that something was paid.
namespace sdkmodule {

// What the device's store asks for a product, in the player's own money.
struct StorePrice {
    std::string productID;
    std::string price;
    std::string symbol;
};
const std::vector<StorePrice>& getPriceStr();

void listen();  // from now on; once, after the registry is there
void forget();

void sdkLoginCallBack(const std::string& openid);
void sdkLogoutCallBack();
void limitOpenidBtnCallback();  // a new login with another account

void enterBackgroundCallBack();
void enterForegroundCallBack();
void initPushData();

void rechargeSuccess(const std::string& productID, const std::string& receipt, int shopID, double price,
                     const std::string& orderID);
void rechargeFail(const std::string& error);
void rechargePrice(const std::string& productID, const std::string& price, const std::string& symbol);
void stopRechargeWait();

void sdkShareSuccess();
void sendPushTokenStr(const std::string& token);
void closeLoginView();

}
