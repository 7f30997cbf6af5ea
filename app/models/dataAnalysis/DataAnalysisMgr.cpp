/*
 * Turns moments of the game into event names or argument lists and hands them to the native layer.
 * Plain events pass through onEvent(), which drops empty names, while the calls for particular
 * SDKs go straight to nativeServices().call() with all values as text. Some of those are held back
 * by platform or channel. A few moments also leave a mark in the preferences, and
 * firstPaySuccess() reads its own mark back so as not to report twice.
 */
#include "app/models/dataAnalysis/DataAnalysisMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/global.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "engine/Preferences.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <array>
#include <fmt/format.h>
#include <map>

namespace {

// One row of the guide table. Guide and token together select it; the event is the name that is
// sent.
struct StepEvent {
    int guide;
    std::string_view token;
    std::string_view event;
};

// The token alone is not a key: Guide_ClaimTaskRewardStep_3 stands under two guides. Steps without
// a row here are not reported, hence the gaps in the numbers.
constexpr StepEvent stepEvents[]{
    {guideID::op_BuildFarm, "Guide_BuildFarmStep_1", "BuildFarm1"},
    {guideID::op_BuildFarm, "Guide_BuildFarmStep_2", "BuildFarm2"},
    {guideID::op_BuildFarm, "Guide_BuildFarmStep_3", "BuildFarm3"},
    {guideID::op_BuildFarm, "Guide_BuildFarmStep_4", "BuildFarm4"},
    {guideID::op_BuildStone, "Guide_BuildStoneStep_4", "BuildStone4"},
    {guideID::op_BuildBarrack, "Guide_BuildBarrackStep_3", "BuildBarrack3"},
    {guideID::op_BuildBarrack, "Guide_BuildBarrackStep_5", "BuildBarrack5"},
    {guideID::op_BuildBarrack, "Guide_BuildBarrackStep_6", "BuildBarrack6"},
    {guideID::op_BuildAcademy, "Guide_BuildAcademyStep_4", "BuildAcademy4"},
    {guideID::op_BuildAcademy, "Guide_FinishBuildingStep", "FinishBuilding"},
    {guideID::op_Gather, "Guide_ShowHeroStep", "ShowHero"},
    {guideID::op_Gather, "Guide_GoToWorldMapStep", "GoToWorldMap"},
    {guideID::op_Gather, "Guide_GatherStep_1", "Gather1"},
    {guideID::op_Gather, "Guide_GatherStep_2", "Gather2"},
    {guideID::op_Gather, "Guide_GatherStep_3", "Gather3"},
    {guideID::op_Gather, "Guide_GatherStep_4", "Gather4"},
    {guideID::op_Gather, "Guide_FinishGatherStep", "FinishGather"},
    {guideID::op_Gather, "Guide_GoToMainBuilding", "BacktoTown"},
    {guideID::op_ProductTroop, "Guide_ProductTroopStep_3", "ProductTroop3"},
    {guideID::op_ProductTroop, "Guide_ProductTroopStep_5", "ProductTroop5"},
    {guideID::op_ProductTroop, "Guide_ProductTroopStep_6", "ProductTroop6"},
    {guideID::op_ProductTroop, "Guide_ProductTroopStep_7", "ProductTroop7"},
    {guideID::op_ProductTroop, "Guide_ProductTroopStep_10", "ProductTroop10"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_3", "UpgradeCastle3"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_5", "UpgradeCastle5"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_6", "UpgradeCastle6"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_7", "UpgradeCastle7"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_8", "UpgradeCastle8"},
    {guideID::op_UpgradeCastle, "Guide_UpgradeCastleStep_10", "UpgradeCastle10"},
    {guideID::op_ClaimTaskReward, "Guide_ClaimTaskRewardStep_3", "ClaimTaskReward3"},
    {guideID::op_UnlockBeiFeng, "Guide_ClaimTaskRewardStep_3", "ClaimTaskReward3"},  // which ends with a reward
    {guideID::op_Taskbar, "Guide_TaskbarStep_2", "Taskbar2"},
    {guideID::op_PVEHeroZone1, "Guide_PVEHeroZone1Step_10", "PVEHeroZone1_10"},
};

// Gate for the three Brisa calls below, which do nothing on another channel.
bool onBrisaChannel()
{
    return Launcher::channel == Launcher::PlatformType::kiv2_brisaplay_arb_google;
}

// Maps a currency sign to its code and passes on what it does not know: "€" becomes "EUR", while
// "EUR" stays as it is.
std::string currencyCode(const std::string& currency)
{
    static const std::map<std::string, std::string> codes{{"￥", "RMB"}, {"€", "EUR"}, {"$", "USD"}};
    return engine::lookUp(codes, currency, currency);
}

} // namespace

void DataAnalysisMgr::onEvent(const std::string& eventID, const std::string& value)
{
    // Callers may pass an empty name to report nothing.
    if (!eventID.empty())
        nativeServices().analyticsEvent(eventID, value);
}

void DataAnalysisMgr::RequestServerList(int state)
{
    // The blank first entry lets the state serve as index: 1 gives RequestServerList, 6 gives
    // RequestServerListEnterGame. With seven entries the test below lets 1 to 6 through, and other
    // states are ignored.
    static constexpr std::array names{
        "",
        "RequestServerList",
        "RequestServerListSuccess",
        "RequestServerListFail",
        "RequestServerListLoginLayer",
        "RequestServerListServerRecommend",
        "RequestServerListEnterGame"};
    if (state > 0 && state < static_cast<int>(names.size()))
        onEvent(names[state]);
}

void DataAnalysisMgr::AfterLogin()
{
    onEvent("LoginCompletion");
    // The mark is written anew at each login; the event above does not depend on it.
    engine::preferences().set("AfterLogin", "yes");
}

// Searches the table for guide and token; the step number takes no part in the match and goes only
// into the key of the mark. For op_Gather with Guide_GatherStep_2 and step 4 it sends Gather2 and
// sets the mark ending in _step_4. A pair that is not in the table sends nothing and leaves no
// mark.
void DataAnalysisMgr::DoGuideStep(int guide, int step, const std::string& token)
{
    for (const StepEvent& known : stepEvents) {
        if (known.guide != guide || known.token != token)
            continue;
        onEvent(std::string{known.event});
        engine::preferences().set(fmt::format("guideId_{}_step_{}", guide, step), "yes");
        // Stops at the first match, so one step sends one event at most.
        return;
    }
}

void DataAnalysisMgr::FinishEmpireTask(int taskID)
{
    // The category is derived from the id itself, so callers may pass the id of any task; only
    // those of the empire are reported.
    if (ItemLibClassify::GetCateIDOID(taskID) == objectCateID::EMPIRE_TASK)
        onEvent("FinishEmpireTask_" + std::to_string(taskID));
}

void DataAnalysisMgr::FinishMonsterPanel(std::int64_t monster, const std::string& step)
{
    constexpr std::int64_t firstMonster = 31000;
    // Other monsters are left out, so callers need not check which one is fought.
    if (monster == firstMonster)
        onEvent("attackMonsterPanel_" + step);
}

void DataAnalysisMgr::FinishPVETrial(const std::string& step)
{
    engine::logInfo("{}", step);
}

void DataAnalysisMgr::mainBuildingUpagred(int lv)
{
    // The level goes out twice, in the name and as the value: level 5 sends Level5Achieved with
    // "5".
    onEvent(fmt::format("Level{}Achieved", lv), std::to_string(lv));
}

void DataAnalysisMgr::firstPaySuccess()
{
    // A missing mark reads as "no". Once it is set, later purchases return here, also after a
    // restart, as it lives in the preferences.
    if (engine::preferences().text("firstPaySuccess", "no") != "no")
        return;
    onEvent("FirstPaySuccess");
    engine::preferences().set("firstPaySuccess", "yes");
}

void DataAnalysisMgr::paySuccess(double price)
{
    // The price is part of the name, so each price makes an event of its own: 4.99 gives
    // InAppPurchase4.99.
    onEvent(fmt::format("InAppPurchase{}", price));
}

void DataAnalysisMgr::payMoney(double price, int index)
{
    // Player 7 paying 4.99 with index 2 sends the name 7-payMoneyNew4.99#2 and the value 4.99.
    onEvent(fmt::format("{}-payMoneyNew{}#{}", global.playerid, price, index), fmt::format("{}", price));
}

void DataAnalysisMgr::onPurchaseEvent(const std::string& id, const std::string& type, double price, const std::string& currency)
{
    // Arguments are told apart by position alone, so their order must match what the native side
    // expects. The currency goes out as it was given.
    nativeServices().call("onPurchaseEvent", {id, type, fmt::format("{}", price), currency});
}

void DataAnalysisMgr::NanigansEventByUser(const std::string& type, const std::string& name, const std::string& openid)
{
    nativeServices().call("NanigansSdkLogin", {type, name, openid});
}

void DataAnalysisMgr::NanigansEventByPurchase(const std::string& type, const std::string& name, std::int64_t playerID, const std::string& sku,
                                              int quantity, const std::string& currency, double value, const std::string& order)
{
    // Numbers become text and the currency sign becomes a code here, unlike in onPurchaseEvent().
    nativeServices().call("NanigansSdkRecharge", {type, name, std::to_string(playerID), sku, std::to_string(quantity), currencyCode(currency),
                                                  fmt::format("{}", value), order});
}

void DataAnalysisMgr::DriskSdkLogin(const std::string& openid)
{
    // Without an open id there is nobody to report, so the call is dropped. On Android "abc" goes
    // out as android_abc.
    if (Launcher::isAndroid() && !openid.empty())
        nativeServices().call("DriskSdkLogin", {"android_" + openid});
}

void DataAnalysisMgr::DriskSdkPurchaseEvent(double price, const std::string& currency)
{
    // Only the platform is checked here; price and currency pass unchanged but for the price
    // becoming text.
    if (Launcher::isAndroid())
        nativeServices().call("DriskPurchaseEvent", {fmt::format("{}", price), currency});
}

void DataAnalysisMgr::refreshBrisaPaySku(const std::string& productID, double amount, const std::string& currency, const std::string& name,
                                         const std::string& text)
{
    if (onBrisaChannel())
        nativeServices().call("setSkuHolder", {productID, fmt::format("{:.2f}", amount), currency, name, text});
}

void DataAnalysisMgr::InitBrisaPaySku()
{
    if (onBrisaChannel())
        nativeServices().call("InitBrisaPlaySdkPay", {});
}

void DataAnalysisMgr::refreshBrisaToken()
{
    if (onBrisaChannel())
        nativeServices().call("startrefurbishToken", {});
}

DataAnalysisMgr& dataAnalysisMgr()
{
    return gModuleMgr.sharedMgr<DataAnalysisMgr>();
}
