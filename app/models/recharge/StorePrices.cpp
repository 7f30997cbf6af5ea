/*
 * Collects what the device's store says of its products, keyed by product ID, and writes a price
 * into each recharge product handed to apply(). read() fills the map from the SDK's list or from a
 * phone's text answer. Where the map has no entry, apply() falls back to the dollar amount,
 * written as the channel wants it, so prices must be read before products are filled.
 */
#include "app/models/recharge/StorePrices.h"

#include "app/logic/general/GeneralLogic.h"
#include "app/models/platform/sdkmodule.h"
#include "app/models/recharge/RechargeMgr.h"
#include "engine/base/LookUp.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <cmath>
#include <fmt/format.h>

namespace {

using namespace Launcher::PlatformType;

bool onChannel(std::string_view channel)
{
    return Launcher::channel == channel;
}

bool sellsForYuan()
{
    return onChannel(kiv2_tollan_cn_android) || onChannel(kiv2_tollan_cn_ios) || onChannel(kiv2_dorvo_arb_android);
}

// "4.99" becomes "$4.99" but "4.99€", as the euro sign goes last. Channels that sell for yuan
// ignore the symbol.
std::string written(const std::string& price, const std::string& symbol)
{
    if (sellsForYuan())
        return price + "RMB";
    return symbol == "€" ? price + symbol : symbol + price;
}

} // namespace

void StorePrices::add(const std::string& productID, Price price)
{
    prices_[productID] = std::move(price);
}

// A phone answers one text: products joined by "@@", and "__" between the fields of one.
void StorePrices::read()
{
    // The map stays empty on this channel, so each product gets the fallback price.
    if (onChannel(kiv2_ombrasdk_arab_ios))
        return;
    if (!Launcher::isAndroid()) {
        for (const auto& known : sdkmodule::getPriceStr())
            add(known.productID, {known.price, known.symbol});
        return;
    }
    std::string answer;
    if (!nativeServices().ask("getPriceList", answer))
        return;
    for (const std::string& product : GeneralLogic::Split(answer, "@@")) {
        const auto fields = GeneralLogic::Split(product, "__");
        if (fields.size() < 3)
            continue;
        // Only here does a fourth field count as the product's name; the third then serves as both
        // symbol and currency.
        const bool hasName = onChannel(huawei_arb_android) && fields.size() > 3;
        add(fields[0], {fields[1], fields[2], hasName ? fields[2] : "", hasName ? fields[3] : ""});
    }
}

void StorePrices::apply(RechargeProduct& product) const
{
    const std::string amount = fmt::format("{:.2f}", product.originalAmount);
    const bool onHuawei = onChannel(huawei_arb_android);
    product.order_amount = product.originalAmount;
    product.productName = onHuawei ? "packet" : "";
    if (const Price* const known = engine::lookUp(prices_, product.productID)) {
        const Price& price = *known;
        product.priceStr = written(price.price, price.symbol);
        product.symbol = price.symbol;
        product.currency = price.currency;
        if (!price.productName.empty())
            product.productName = price.productName;
        // Text that doesn't start with a number gives 0, and the dollar amount set above stays.
        if (const double inStore = std::atof(price.price.c_str()); inStore > 0)
            product.order_amount = inStore;
        return;
    }
    product.currency = "USD";
    product.priceStr = "$" + amount;
    if (onHuawei) {
        product.priceStr = amount;
    } else if (onChannel(kiv2_tollan_cn_ios) || onChannel(kiv2_tollan_cn_android)) {
        product.priceStr = amount + "RMB";
        product.currency = "CNY";
    } else if (onChannel(kiv2_yarp_android)) {
        // The dollars are rounded up before they are multiplied: 4.99 becomes 5, and the order 30
        // yuan.
        constexpr int yuanForADollar = 6;
        product.order_amount = yuanForADollar * std::ceil(product.originalAmount);
        product.priceStr = fmt::format("{}RMB", product.order_amount);
        product.currency = "CNY";
    }
}
