/*
 * Takes in what the device reports and passes it on to the game: logins, the way to the background
 * and back, payments and store prices. listen creates the shared State and hooks up the callbacks;
 * forget undoes both, and the callbacks that use the State must run in between. A login result
 * waits briefly in the State before takeLogin judges it, so a logout can still stop it. The time
 * of leaving, also kept there, decides on return whether the pages may stay and whether messages
 * are scheduled meanwhile. Payments feed the statistics, and receipts go on to Receipts.
 */
#include "app/models/platform/sdkmodule.h"

#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/OfflineResources.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/models/login/GameTop.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/platform/Receipts.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "engine/Preferences.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativePush.h"
#include "native/NativeServices.h"

#include <cstdlib>
#include <fmt/format.h>
#include <memory>
#include <nlohmann/json.hpp>
#include <optional>

using namespace std::chrono_literals;

namespace {

constexpr int mostAccounts = 2;    // on one device
constexpr int dorvoAppID = 603;    // where there is no limit

// Lives from listen to forget. Only getPriceStr copes without it; the other functions that use it
// take it as given.
struct State {
    // Empty while the game is in front, so it also serves as the flag for being in the background.
    std::optional<engine::Duration> wentToBackground;
    engine::Listener login;  // a result that has not been taken yet
    Receipts receipts;
    std::vector<sdkmodule::StorePrice> prices;
    engine::Listener sendingAgain;
    engine::Listener pushSettings;
    engine::Listener cityKnown;
    engine::Listener lateSchedule;
};
std::unique_ptr<State> state;

// An answer of the phone's own code; empty when it has none.
std::string askPhone(const std::string& function)
{
    std::string answer;
    return nativeServices().ask(function, answer) ? answer : std::string{};
}

bool onTollanIos()
{
    return Launcher::channel == Launcher::PlatformType::kiv2_tollan_cn_ios;
}

// Has this device room for the account? A known one always gets in.
bool takeAccount(const std::string& openid)
{
    // With one account counted, a new one makes 2 and gets in; the next makes 3 and is refused
    // with nothing stored. The limit holds on Android and iOS only, and not for dorvoAppID.
    engine::Preferences& preferences = engine::preferences();
    const bool isFromStore = Launcher::isAndroid() || Launcher::isIos();
    if (!isFromStore || global.VorelAppID == dorvoAppID || preferences.has("account " + openid))
        return true;
    const std::int64_t count = preferences.integer("playerAccount") + 1;
    if (count > mostAccounts)
        return false;
    // The mark and the count belong together: without the mark, the same account would use up
    // another place at its next login.
    preferences.set("account " + openid, true);
    preferences.set("playerAccount", count);
    return true;
}

std::string paymentSwitch(const std::string& path)
{
    const std::string host = Launcher::setting("paymentSwitch", "127.0.0.1:18080");
    // The address ends in the openid, so global.openid must be set before this is called.
    return gNetAddress::address(host, "/sdk/" + path + "/uid/" + global.openid);
}

void reqForceAppay()
{
    if (!onTollanIos())
        return;
    HttpCmd::request(paymentSwitch("forceappay"), [](const HttpCmd::Reply& reply) {
        // A failed request is parsed as empty text and so counts as no answer.
        const auto answer = nlohmann::json::parse(reply.succeeded() ? reply.body : "", nullptr, false);
        constexpr int payByChannel = 2;
        const bool isAnswered = answer.is_object() && answer.value("msg", "") == "success" && answer.value("code", 0) == 1 &&
                                answer.contains("data") && answer["data"].is_object();
        // The store stays the way of paying unless a complete answer says otherwise:
        // {"msg":"success","code":1,"data":{"forceapppay":2}} gives false, while another value, a
        // missing one or a failed request gives true.
        global.useAppay = !isAnswered || answer["data"].value("forceapppay", 0) != payByChannel;
    });
}

void setForceAppay()
{
    // The switch is asked again only after the report has been answered, whether it succeeded or
    // not.
    if (onTollanIos())
        HttpCmd::request(paymentSwitch("reportappay"), [](const HttpCmd::Reply&) { reqForceAppay(); });
}

void takeLogin(const std::string& openid)
{
    auto& analysis = dataAnalysisMgr();
    analysis.FinishLoginSDK();
    // An empty id starts a new login and "0" leads to a logout; neither reaches the account limit
    // or changes global.openid.
    if (openid.empty())
        return nativeLogin().Login(false);
    if (openid == "0")
        return nativeLogin().Logout();
    if (!takeAccount(openid)) {
        Launcher::showAlert(textOf("limit_openid_title2"), textOf("limit_openid_title3"), {textOf("limit_openid_title1")},
                            sdkmodule::limitOpenidBtnCallback);
        return;
    }
    // Set before the event and before reqForceAppay, because listeners may read it and the payment
    // switch's address is built from it.
    global.openid = openid;
    engine::preferences().set("globalOpenid", openid);
    if (global.VorelAppID != dorvoAppID)
        analysis.RequestServerList(1);
    gViewEvent.dispatchEvent(event_login_account_success{});
    analysis.Register(openid);
    analysis.NanigansEventByUser("user", "registration", "");
    analysis.DriskSdkLogin(openid);
    reqForceAppay();
}

// While nobody looks, the desktop's messages stand as they were handed over: each new day asks for the settings again.
void takePushSettings()
{
    if (!state->wentToBackground)
        QueueLogic::setPushData();
}

// Who left before his city was there hears of it all the same.
void scheduleLate()
{
    // Waits a little for answers that come in after the city's, and only if the player has already
    // left; enterForegroundCallBack ends the wait.
    constexpr auto lastAnswers = 5s;
    if (state->wentToBackground)
        state->lateSchedule = engine::scheduler().after(lastAnswers, QueueLogic::getPushData);
}

} // namespace

void sdkmodule::listen()
{
    // Comes first because the callbacks below use it. Creating it also creates Receipts, whose
    // timer starts with that.
    state = std::make_unique<State>();
    state->pushSettings = gViewEvent.addEventListener<event_push_set_back>(takePushSettings);
    state->cityKnown = gViewEvent.addEventListener<event_city_known>(scheduleLate);
    nativeLogin().setCallbacks({[](const std::string& openid, const std::string&) { sdkLoginCallBack(openid); }, sdkLogoutCallBack, sdkShareSuccess});
}

void sdkmodule::forget()
{
    // The callbacks go before the State does, so that no report from the device meets a State that
    // is gone.
    nativeLogin().setCallbacks({});
    state.reset();
}

void sdkmodule::sdkLoginCallBack(const std::string& openid)
{
    // Held in the State so that sdkLogoutCallBack can end it within the half second.
    state->login = engine::scheduler().after(500ms, [openid] { takeLogin(openid); });
}

void sdkmodule::limitOpenidBtnCallback()
{
    // The refused account must not linger. Android begins its login task anew right away;
    // elsewhere the next step waits half a second, a login on the tollan iOS channel and a logout
    // on others.
    global.openid.clear();
    if (Launcher::isAndroid()) {
        nativeLogin().Login(false);
        nativeServices().call("setGetOpenIDState", {"0"});
        nativeServices().call("beginLoginTask", {});
        return;
    }
    Launcher::performWithDelayGlobal([] { onTollanIos() ? nativeLogin().Login(false) : nativeLogin().Logout(); }, 0.5);
}

void sdkmodule::sdkLogoutCallBack()
{
    // A login result that is still on its way must not bring the account back.
    state->login.end();
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    gametop.SetUserAccount();
    global.openid.clear();
    global.gameStatus = gameStatusEnum::EnterLogin;
    gModuleMgr.getObject<PlayerRecord>().clearPlayerTrace();
    playerMgr().resetKindom();
    screens().popToRootViewController();
    Launcher::cancelExtraDownload();
    gametop.ShutDown();
}

void sdkmodule::enterBackgroundCallBack()
{
    // Set before the event goes out, so that its listeners already find the game in the
    // background.
    state->wentToBackground = engine::scheduler().now();
    functionCommon::outGameSaveResInfo();
    gViewEvent.dispatchEvent(event_enter_background{});
}

void sdkmodule::enterForegroundCallBack()
{
    // Takes the time and clears it in one step: what runs below sees the game in front again, and
    // a return without a departure does nothing.
    const auto since = std::exchange(state->wentToBackground, std::nullopt);
    if (!since)
        return;
    state->lateSchedule.end();
    gViewEvent.dispatchEvent(event_enter_foreground{});
    QueueLogic::setPushData();
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    if (gametop.CheckLNState())
        return;
    const bool isRestoring = !gModuleMgr.getObject<Svrconn>().getIsFirstConnect();
    // The pages stay only if the absence was below the limit, a connection had been made before
    // and gametop hasn't given up. An absence of exactly the limit counts as long.
    const bool isShort = engine::scheduler().now() - *since < Svrconn::MAX_RESTORE_CONNEFCT_TIME;
    if (isShort && isRestoring && !gametop.isGivenUp())
        return;

    // The managers are about to forget what these pages show.
    playerMgr().setMainCityViewType(0);
    screens().popToRootViewController();
    if (gametop.comeBackFromAbsence() || gametop.getGameTopState() == "idle")
        return;  // nobody would report a lost line, and the clouds would never open
    // In these four states the status stays and no clouds come up; in others the game is marked
    // for re-entry.
    switch (global.gameStatus) {
    case gameStatusEnum::EnterLogin:
    case gameStatusEnum::Connecting:
    case gameStatusEnum::Disconnect:
    case gameStatusEnum::EnterForeground: return;
    default:
        // The next report of the lost line leads to the re-entry.
        global.gameStatus = gameStatusEnum::EnterForeground;
        screens().showClouds();
    }
}

void sdkmodule::initPushData()
{
    QueueLogic::getPushData();
}

void sdkmodule::rechargeSuccess(const std::string& productID, const std::string& receipt, int shopID, double price, const std::string& orderID)
{
    auto& analysis = dataAnalysisMgr();
    const std::int64_t player = playerMgr().GetPlayerid();
    analysis.firstPaySuccess();
    // The layout matters to Receipts, which reads the shop id as the third part. The price loses
    // its decimals: 4.99 becomes 4.
    state->receipts.add(fmt::format("{},{},{},{}", player, receipt, shopID, static_cast<std::int64_t>(price)));
    // The statistics use this dollar price, not the one passed in, which appears only in the
    // receipt. A DollarPrices object must be registered by now.
    const double dollars = DollarPrices::all().at(0)->of(shopID);
    analysis.onPurchaseEvent(productID, std::to_string(shopID), dollars, "USD");
    // Without an order id this event is left out. Its amount is in cents, 4.99 dollars being 499.
    if (!orderID.empty())
        analysis.NanigansEventByPurchase("purchase", "main", player, "100002", 1, "USD", dollars * 100, orderID);
    analysis.DriskSdkPurchaseEvent(dollars, "USD");
    setForceAppay();
}

// The store's own server delivers what was paid; from here only the statistics hear of it.
void sdkmodule::rechargeSuccess_android()
{
    if (!Launcher::isAndroid())
        return;
    // The Brisa channel's native code knows the same questions by slightly different names, so
    // each name is chosen by channel.
    const bool onBrisa = Launcher::channel == Launcher::PlatformType::kiv2_brisaplay_arb_google;
    const std::string shopID = askPhone(onBrisa ? "getShopId" : "getShopID");
    const std::string productID = askPhone(onBrisa ? "getProductId" : "getProductID");
    // Without both ids nothing is reported, not even in part.
    if (shopID.empty() || productID.empty())
        return;
    const auto known = [](const std::string& answer, const std::string& otherwise) { return answer.empty() ? otherwise : answer; };
    // The product id fills in for a missing order id, so the reports below always have one.
    const std::string orderID = known(askPhone(onBrisa ? "getOrderId" : "getGoogleOrderId"), productID);
    const std::string token = onBrisa ? productID : known(askPhone("getPurchaseToken"), "jux.arab.usd4.99");
    // atoi turns an answer that doesn't begin with a number into 0, which is then looked up like
    // any other id.
    const double price = DollarPrices::all().at(0)->of(std::atoi(shopID.c_str()));
    const std::string currency = "USD";

    auto& analysis = dataAnalysisMgr();
    nativeServices().call("sendWappierPurchasesNew", {currency, orderID, productID, token, fmt::format("{}", price)});
    analysis.NanigansEventByPurchase("purchase", "main", playerMgr().GetPlayerid(), "100002", 1, currency, price * 100, orderID);
    if (!onBrisa)
        analysis.DriskSdkPurchaseEvent(price, currency);
}

void sdkmodule::startAndroidReSendHttp()
{
    // Starting again while the timer runs changes nothing, so the phone isn't asked twice as
    // often.
    if (!state->sendingAgain)
        state->sendingAgain = engine::scheduler().every(30s, [] { nativeServices().call("sendHttp", {}); });
}

void sdkmodule::stopAndroidSendHttp()
{
    state->sendingAgain.end();
}

void sdkmodule::rechargeFail(const std::string& error)
{
    Launcher::showAlert(textOf("tip_recharegefail"), error, {textOf("close")}, {});
}

void sdkmodule::rechargePrice(const std::string& productID, const std::string& price, const std::string& symbol)
{
    // Prices are only added, so a product reported twice has two entries.
    state->prices.push_back({productID, price, symbol});
}

const std::vector<sdkmodule::StorePrice>& sdkmodule::getPriceStr()
{
    // Lets callers ask before listen and after forget. Otherwise the reference points into the
    // State: it grows with rechargePrice and ends with forget.
    static const std::vector<StorePrice> none;
    return state ? state->prices : none;
}

void sdkmodule::sdkShareSuccess()
{
    ErrHandle::PopupTip({.content = textOf("tip_share_success"), .order = SceneOrder::Order_Window});
}

void sdkmodule::sendPushTokenStr(const std::string& token)
{
    // Handed over before SetToken, which gets no token of its own as an argument.
    nativePush().setToken(token);
    playerMgr().SetToken();
}

void sdkmodule::closeLoginView()
{
    gViewEvent.dispatchEvent(event_close_login_view{});
}

// Only the log hears of this; nothing in the game's state changes.
void sdkmodule::sdkBindAccountSuccess()
{
    engine::logInfo("the account is bound");
}

void sdkmodule::changeNickname(const std::string& name)
{
    engine::logInfo("the account is called {} now", name);
}
