#pragma once

#include "app/constant/ObjectId.h"

#include <cstdint>
#include <string>
#include <string_view>

// Tells the analytics services of moments in the game. Every call returns at once and none fails. The moments without a
// body are kept so that an event can be attached where it belongs.
class DataAnalysisMgr {
public:
    void Refresh() {}

    void onEvent(const std::string& eventID, const std::string& value = {});

    // Login
    void StartLoginSDK() { onEvent("StartGetOpenID"); }
    void FinishLoginSDK() { onEvent("FinishGetOpenID"); }
    void RequestServerList(int state);  // 1 asked, 2 arrived, 3 failed, 4 to 6: the screen that asks again
    void loginResourceData(std::string_view step) { onEvent("loginResourceData_" + std::string{step}); }
    void LoginGatewayCheckBefore() { onEvent("LoginGatewayCheckBefore"); }
    void LoginGatewayCheckFinish() { onEvent("LoginGatewayCheckFinish"); }
    void GatewayCheck() { onEvent("GateWayCheck"); }
    void GatewayCheckFinish() { onEvent("GatewayCheckFinish"); }
    void AfterLogin();
    void sendDailyLogin() { onEvent("DailyLogin"); }
    void BeforeLogin() {}
    void LoginPage() {}
    void NextDayLogin() {}
    void Register(const std::string&) {}
    void SecondCheckVersionBefore() {}
    void SecondCheckVersionFinsih() {}

    // Progress
    void DoGuideStep(int guide, int step, const std::string& token);
    void FinishGuide() { onEvent("TutorialCompletion"); }
    void FinishEmpireTask(int taskID);
    void FinishMonsterPanel(std::int64_t monster, const std::string& step);  // of the very first one that a city fights
    void FinishPVETrial(const std::string& step);  // for the log only
    void mainBuildingUpagred(int lv);
    void PlayerPower(std::int64_t power, const std::string& band) { onEvent("POWER" + band, std::to_string(power)); }
    void EndChapter(int zone) { onEvent("ENDCHAPTER" + std::to_string(zone), std::to_string(zone)); }

    // Purchases
    void firstPaySuccess();
    void paySuccess(double price);
    void payMoney(double price, int index);
    void onPurchaseEvent(const std::string& id, const std::string& type, double price, const std::string& currency);
    void NanigansEventByUser(const std::string& type, const std::string& name, const std::string& openid);
    void NanigansEventByPurchase(const std::string& type, const std::string& name, std::int64_t playerID, const std::string& sku, int quantity,
                                 const std::string& currency, double value, const std::string& order);
    void DriskSdkLogin(const std::string& openid);
    void DriskSdkPurchaseEvent(double price, const std::string& currency);
    void refreshBrisaPaySku(const std::string& productID, double amount, const std::string& currency, const std::string& name,
                            const std::string& text);
    void InitBrisaPaySku();
    void refreshBrisaToken();

    void sendGuideQuest() {}
    void AllianceHelp(int /*count*/) {}
    void CureTroop(int /*troop*/, int /*count*/) {}
    void ProductTroop(int /*troop*/, int /*count*/) {}
    void BuyAndUseItem(int /*item*/) {}
    void UseItem(int /*item*/, int /*count*/) {}
    void ShopBuyItem(int /*item*/, int /*count*/) {}
    void RefreshTask(int /*cate*/) {}
    void FinishTask(int /*cate*/) {}
    template <class Troops, class Resources>
    void SupportPlayer(int /*cate*/, const Troops&, const Resources&)
    {}
};

DataAnalysisMgr& dataAnalysisMgr();
