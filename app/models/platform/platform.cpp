/*
 * Sends a purchase along the way of paying that fits the device, the recharge id and the channel.
 * Desktops ask the game's server; on phones the purchase is packed into an Order, and the first
 * matching branch of the Android or iOS chain decides, so the order of the branches matters. The
 * native calls take joined strings or lists whose field order differs from branch to branch. A few
 * small functions beside this tell what kind of device the game runs on.
 */
#include "app/models/platform/platform.h"

#include "app/component/DeviceTime.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/platform/RC4Encrypt.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativeServices.h"

#include <algorithm>
#include <fmt/format.h>
#include <random>

namespace {

using Arguments = std::vector<std::string>;

// Holds the product by reference, so it must not outlive the call of recharge that made it;
// nothing that runs later may capture it.
struct Order {
    const StoreProduct& product;
    std::int64_t player;
    int server;

    std::string id() const { return std::to_string(product.id); }
    // Shortest decimal form: 4.99 gives "4.99", and giftName puts its text right behind that.
    std::string amount() const { return fmt::format("{}", product.order_amount); }
    std::string giftName() const { return amount() + "元大礼包"; }
};

std::int64_t now()
{
    // Seconds since the epoch, taken from the scheduler's wall clock rather than straight from the
    // system.
    return std::chrono::system_clock::to_time_t(engine::scheduler().clock().wall());
}

bool isIn(const std::vector<std::string>& ids, int id)
{
    // The lists hold ids as text, so the number is compared in its decimal form.
    return std::find(ids.begin(), ids.end(), std::to_string(id)) != ids.end();
}

bool onChannel(std::string_view channel)
{
    return Launcher::channel == channel;
}

// Where a channel's own server reports a payment to.
std::string notifyAddress(const std::string& webHost, std::string_view path)
{
    return gNetAddress::address(Launcher::setting(webHost, "127.0.0.1:18080"), path);
}

// The partner's page checks the order itself; a signature made here would need its secret in every game.
void openPartnerPage(const Order& order)
{
    const std::string host = Launcher::setting("partnerPay", "127.0.0.1:18080");
    // The page gets the recharge id as "amountid" and no price.
    nativeServices().openURL(gNetAddress::address(
        host, "/mobile_index.html",
        {{"gameid", "8"}, {"playid", std::to_string(order.player)}, {"serverid", std::to_string(order.server)}, {"amountid", order.id()}}));
}

// Reached in two ways: for the paymentwall ids on whatever Android channel, and for the remaining
// products on the dorvo channel. That channel pays through the login SDK with a mark of server,
// player, recharge id, amount and time, such as "7_1000123_123127_4.99_" and then the device's
// time; the others get the same order as separate values.
void dopayInPaymentwall(const Order& order)
{
    if (onChannel(Launcher::PlatformType::kiv2_dorvo_arb_android))
        nativeLogin().SDKPayInfo(fmt::format("{}_{}_{}_{}_{}", order.server, order.player, order.id(), order.amount(), deviceTime()), "nothing",
                                 order.id(), order.giftName(), order.product.order_amount, 1);
    else
        nativeServices().call("doPay", {std::to_string(order.player), order.amount(), order.product.productID, order.giftName(), order.id(),
                                        std::to_string(order.server)});
}

void payOnAndroid(const Order& order)
{
    const StoreProduct& product = order.product;
    auto& player = playerMgr();
    const std::string server = std::to_string(order.server);
    const std::string playerID = std::to_string(order.player);
    // The two id lists are asked before the channel, so their products take their own way of
    // paying on each Android channel.
    if (isIn(platform::RechargeID_paymentwall, product.id))
        return dopayInPaymentwall(order);
    if (isIn(platform::RechargeID_vorel, product.id))
        return openPartnerPage(order);
    if (onChannel(Launcher::PlatformType::huawei_arb_android)) {
        nativeServices().call("purchase", {product.productID, playerID, notifyAddress("gameWeb1", "/lowphp/GetGameMoneyDispatchfromarbhw.php"),
                                           server, order.id(), product.productName, product.currency, order.amount()});
    } else if (onChannel(Launcher::PlatformType::noct_yyb_android)) {
        // This branch sends the current server of serverMgr, whereas order.server is the player's
        // kingdom.
        const int currentServer = serverMgr().GetCurrentServerID();
        nativeServices().storePayment(fmt::format("{},{},{},{},{},{}", product.productID, order.player, gNetAddress::RECHARGE_ANDROID_HTTP(),
                                                  currentServer, player.GetName(), cityMgr().GetBuildCastleLv()),
                                      product.id);
    } else if (onChannel(Launcher::PlatformType::kiv2_tollan_cn_android)) {
        // Product 123 for 4.99 on server 7 and player 1000123 reads "123,4.99,7,1000123,金币"; the
        // recharge id travels beside it.
        const std::string goods = fmt::format("{},{},{},{},金币", product.productID, order.amount(), server, playerID);
        nativeServices().call("doPayInBrolt", {goods, order.id()});
    } else if (onChannel(Launcher::PlatformType::kiv2_brisaplay_arb_google)) {
        // Laid out like the mark in dopayInPaymentwall, but with the time from now() instead of
        // deviceTime().
        const std::string mark = fmt::format("{}_{}_{}_{}_{}", server, playerID, order.id(), order.amount(), now());
        nativeServices().call("brisaplayPurchase", {product.productID, notifyAddress("gameWeb2", "/lowphp/GetGameMoneyDispatchfromBrisa.php"), mark});
    } else if (onChannel(Launcher::PlatformType::kiv2_yarp_android)) {
        nativeServices().call("doPayInYarp", {order.id(), playerID, player.GetName(), std::to_string(cityMgr().GetBuildCastleLv()), order.amount(),
                                              server, "productName", "productDesc", product.productID});
    } else if (onChannel(Launcher::PlatformType::kiv2_dorvo_arb_android)) {
        dopayInPaymentwall(order);
    } else {
        // Channels without a branch of their own pay through the store, with the address that
        // payments are reported to among the details.
        const std::string address = gNetAddress::RECHARGE_ANDROID_HTTP();
        nativeServices().storePayment(fmt::format("{},{},{},{}", product.productID, playerID, address, server), product.id);
    }
}

void payInBrolt(const Order& order)
{
    // Seeded once per run and kept between orders, so each order draws the next number of one
    // sequence.
    static std::mt19937 random{std::random_device{}()};
    // The draw has exactly six digits, which keeps the two parts apart: second 1000 and draw
    // 483920 give "1000483920". Orders within the same second differ by the draw.
    const std::string number = std::to_string(now()) + std::to_string(std::uniform_int_distribution{100000, 999999}(random));
    // The order's number goes along both in the clear and in here. The amount has six decimals in
    // this text, 4.990000, but stays "4.99" in the plain argument.
    const std::string extension =
        RC4Encrypt::Encrypt(fmt::format("{},{},{},{:.6f},{}", order.server, order.player, order.id(), order.product.order_amount, number));
    nativeServices().call("doPayInBrolt", {"金币", order.id(), order.amount(), number, extension});
}

// The ombrasdk channel comes first and so takes even the ids in the two lists, unlike on Android.
// The tollan channel uses payInBrolt only while neither the launcher's forceappay nor
// global.useAppay is set; sdkmodule keeps the latter up to date. What is left goes to the store.
void payOnIos(const Order& order)
{
    const auto webOrder = [&](const std::string& name) {
        // Recharge id, name, player, amount, server: "123127_4.99元大礼包_1000123_4.99_7".
        return fmt::format("{}_{}_{}_{}_{}", order.id(), name, order.player, order.amount(), order.server);
    };
    if (onChannel(Launcher::PlatformType::kiv2_ombrasdk_arab_ios))
        nativeServices().webPayment(webOrder("$" + order.amount() + "Package"));
    else if (isIn(platform::RechargeID_vorel, order.product.id))
        openPartnerPage(order);
    else if (isIn(platform::RechargeID_paymentwall, order.product.id))
        nativeServices().webPayment(webOrder(order.giftName()));
    else if (onChannel(Launcher::PlatformType::kiv2_tollan_cn_ios) && !Launcher::forceappay && !global.useAppay)
        payInBrolt(order);
    else
        nativeServices().storePayment(order.product.productID, order.product.id);
}

} // namespace

const std::vector<std::string> platform::RechargeID_vorel{"123122", "123123", "123124"};
const std::vector<std::string> platform::RechargeID_paymentwall{"123127", "123128", "123129", "123966", "123967", "123968", "123969", "123970"};
const std::vector<std::string> platform::RechargeID_baidu{"123126"};

int platform::getToken()
{
    return Launcher::isDesktop() || Launcher::isAndroid() ? 1 : 0;
}

// Desktops are 1 and Android is 2; other devices have no number, so callers must expect an empty
// result.
std::optional<int> platform::getDevice()
{
    if (Launcher::isDesktop())
        return 1;
    return Launcher::isAndroid() ? std::optional{2} : std::nullopt;
}

std::string platform::getFbShareLink()
{
    return Launcher::setting("shareLink");
}

void platform::recharge(const StoreProduct& product)
{
    // Only the recharge id goes to the server. This comes before the check of productID, so a
    // product that the store doesn't sell can still be asked for here.
    if (Launcher::isDesktop()) {
        CmdPB::ask(CMD_GAME_MOREMONEY, CTS_MOREMONEY_RECHARGE, [&](CommandMessage& message) { message.WriteInt(product.id); }, {});
        return;
    }
    // Holds for the whole phone side, so products that are paid on a partner's page need a
    // productID too.
    if (product.productID.empty())
        return ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("tip_error_recharge_fail")});
    const auto& player = playerMgr();
    const Order order{product, player.GetPlayerid(), player.GetKingdom()};
    if (Launcher::isAndroid())
        payOnAndroid(order);
    else
        payOnIos(order);
}

void platform::openHelpShift(std::int64_t playerID, const std::string& name, int lv, bool vipActive, std::int64_t number, bool isFirst,
                             const std::string& tag)
{
    // The desktop's page learns only the player's id. The phone's help desk gets everything as
    // text, with the openid in front and flags as "1" or "0".
    if (Launcher::isDesktop())
        nativeServices().openURL(gNetAddress::FEEDBACK_HTTP(playerID));
    else
        nativeServices().openHelpDesk({global.openid, std::to_string(playerID), name, std::to_string(lv), vipActive ? "1" : "0",
                                       std::to_string(number), isFirst ? "1" : "0", tag});
}
