/*
 * Draws a package of gold, either as a small tile or as a wide cell with banner, limit and
 * remaining time. setData() copies the product, fills what both forms share and stops there for a
 * tile; for the wide form it goes on and, if the offer ends, starts a timer that renews the time.
 * Both taps work with the stored copy. The helpers for names and heaps choose by the amount of
 * gold.
 */
#include "app/views/recharge/FirstPayCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/logic/general/TextRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/recharge/RechargeCell.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "launcher/Launcher.h"

#include <algorithm>
#include <array>
#include <string>

using namespace std::chrono_literals;

namespace {
// Decides both name and banner: 4999 is still a purse, 5000 already a hoard.
constexpr std::int64_t largeOffer = 5000;  // gold
}

std::string playMoney()
{
    return Launcher::isDesktop() ? textOf("recharge_play_money") : std::string{};
}

std::string nameOf(const RechargeProduct& product)
{
    const std::string& offer = DescriptionLT::GetName(product.activityID);
    // A fixed product keeps its plain name; the others are told apart by size.
    return product.fixed ? offer : textOf(product.toAmount < largeOffer ? "recharge_purse" : "recharge_hoard", {{"name", offer}});
}

// Some stores want to read what a purchase is worth besides.
static std::string titleOf(const RechargeProduct& product)
{
    const bool isTold =
        Launcher::channel == Launcher::PlatformType::kiv2_tollan_cn_ios || Launcher::channel == Launcher::PlatformType::kiv2_tollan_cn_android;
    const std::string name = nameOf(product);
    return isTold ? textOf("recharge_exp", {{"name", name}, {"count", static_cast<std::int64_t>(product.originalAmount)}}) : name;
}

void showHeap(Node& heap, std::int64_t gold)
{
    constexpr std::array<std::int64_t, 5> steps{300, 1000, 2000, 5000, 10000};
    // Counts the steps that gold has reached, a step itself included: 999 gives 1, 1000 gives 2,
    // and 10000 or more gives 5.
    const auto step = int(std::ranges::upper_bound(steps, gold) - steps.begin());
    // Purses begin with the third step: 2000 gives one, 5000 two, 10000 three.
    const int purses = std::max(0, step - 2);
    // Without purses the coins grow from coins_2 through coins_3 to coins_4; once there is a purse
    // they go back to coins_2.
    heap.get<Image>("img_coins").setPicture("coins_" + std::to_string(purses > 0 ? 2 : step + 2));
    // A single purse uses the first node, two use the second and third, and three use all of them.
    heap.get("img_purse_1").setVisible(purses == 1 || purses == 3);
    heap.get("img_purse_2").setVisible(purses >= 2);
    heap.get("img_purse_3").setVisible(purses >= 2);
}

FirstPayCell::FirstPayCell(bool isTile) : Row(isTile ? "first_pay_tile" : "first_pay_cell"), isTile_(isTile)
{
    get("img_bg").onTap([this] { openWindow<RechargeCell>(product_); });
    get("btn_spend").onTap([this] { rechargeMgr().Recharge(product_); });
}

void FirstPayCell::setData(const RechargeProduct& product)
{
    product_ = product;
    setName("offer_" + std::to_string(product.id));
    get<Label>("bmf_coin").setText(functionCommon::convertkDecimalStyle(product.toAmount));
    get("img_red").setVisible(product.scales != 0);
    get<Label>("bmf_percent").setText("+" + std::to_string(product.scales) + "%");
    get<Button>("btn_spend").setTitle(product.priceStr);
    get<Button>("btn_spend").setBright(product.mayBeBought());
    get<RewardLine>("goods").show(product.other);
    showHeap(get("heap"), product.toAmount);
    // Everything below belongs to the wide layout, and a tile never starts a timer.
    if (isTile_)
        return;
    get<Image>("img_banner").setPicture(product.toAmount < largeOffer ? "offer_purse" : "offer_hoard");
    get<Label>("lab_dec").setText(titleOf(product));
    get<Label>("label_xiangou1")
        .setText(product.isLimited()
                     ? textOf("first_pay_xiangou", {{"num", std::to_string(product.count) + " / " + std::to_string(product.maxCount)}})
                     : "");
    get("panel_time").setVisible(!product.fixed);
    // Assigning replaces the timer of the product shown before, so a row that now holds a fixed
    // one stops ticking. showTime() is also called directly, so that the label does not wait for
    // the first tick.
    tick_ = product.fixed ? Listener{} : scheduler().every(1s, [this] { showTime(); });
    showTime();
}

void FirstPayCell::showTime()
{
    get<Label>("label_time").setText(functionCommon::getTimeStringBySeconds(rechargeMgr().GetActivityTime(product_.id)));
}
