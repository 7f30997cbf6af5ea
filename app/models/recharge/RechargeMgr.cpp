/*
 * Holds the products sold for money and takes a purchase from the player's consent to the platform
 * and on to the notice of delivery. Each list from the host passes through takeList, which
 * rebuilds everything: products are read, priced, split into ordinary ones and red packets,
 * sorted, and thinned out for the channel. The getters then read that result. Time left is
 * reckoned from the moment the list came, and when the next offer ends the list is asked for
 * again.
 */
#include "app/models/recharge/RechargeMgr.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/GeneralLogic.h"
#include "app/logic/recharge/RechargeRules.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/platform/sdkmodule.h"
#include "launcher/Launcher.h"
#include "proto/RechargeAmount.pb.h"
#include "proto/RechargePB.pb.h"

#include <algorithm>
#include <array>

namespace {

const ModuleMgr::StartsWithGame<RechargeMgr> starts{&RechargeMgr::ReqRechargeList};
const StartRequest amounts{StartStep::Always, [] { rechargeMgr().RquestRechargeAmount(); }};

// The price is looked up when it is asked for, not when this is set up; an ID that is not in the
// list gives 0.
const sdkmodule::DollarPrices dollarPrices{[](int shopID) {
    const RechargeProduct* const product = rechargeMgr().GetRechargeInfo(shopID);
    return product ? product->originalAmount : 0;
}};

constexpr int castleForWebPayment = 7;

// A channel may sell the same packages under names of its own, in this order: setting "storeProducts", joined by commas.
constexpr std::array<std::string_view, 6> usualStoreIDs{
    "jux.arab.usd4.99", "jux.arab.usd9.99", "jux.arab.usd19.99", "jux.arab.usd49.99", "jux.arab.usd99.99", "jux.arab.usd0.99"};

// The names are matched by position: the third usual one becomes the third of the setting. If the
// setting does not hold exactly as many names, or the product is not a usual one, its ID stays as
// it is.
std::string storeIDOnChannel(const std::string& productID)
{
    const auto usual = std::ranges::find(usualStoreIDs, productID);
    const auto own = GeneralLogic::Split(Launcher::setting("storeProducts"), ",");
    return usual == usualStoreIDs.end() || own.size() != usualStoreIDs.size() ? productID : own[std::size_t(usual - usualStoreIDs.begin())];
}

bool isIn(const std::vector<std::string>& ids, const RechargeProduct& product)
{
    return std::ranges::find(ids, std::to_string(product.id)) != ids.end();
}

} // namespace

// Having a value at all is also the mark of a red packet: takeList and takeDelivery use it only
// for that, so a new one must be entered here to be sorted out.
std::optional<int> functionCommon::getRedbagShuaxuan(int rechargeProduct)
{
    switch (rechargeProduct) {
    case 123024: return 9002;
    case 123026: return 9001;
    case 123027: return 9003;
    case 123028: return 9000;
    default: return {};
    }
}

RechargeMgr::RechargeMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_SHOP_MODULE, answerOf(CTS_RECHARGE_LIST), this, &RechargeMgr::takeList},
        {CMD_GAME_MOREMONEY, answerOf(CTS_MOREMONEY_RECHARGE), this, &RechargeMgr::takeDelivery},
    });
}

void RechargeMgr::Refresh()
{
    // The timer is ended along with the data, so that it does not ask for a list on behalf of a
    // state that is gone.
    nextEnd_.end();
    rechargeList_.clear();
    redbagList_.clear();
    ends_.clear();
    prices_.forget();
    lv_ = 1;
    exp_ = 0;
}

void RechargeMgr::ReqRechargeList()
{
    CmdPB::ask(CMD_SHOP_MODULE, CTS_RECHARGE_LIST);
}

void RechargeMgr::RquestRechargeAmount()
{
    CmdPB::ask<tutorial::RechargeAmountPB>(CMD_GAME_MOREMONEY, CTS_REQUEST_AMMOUNT_RECHARGE, [](const tutorial::RechargeAmountPB& reply) {
        auto& analysis = dataAnalysisMgr();
        int place = 0;
        for (const auto& paid : reply.amountlist()) {
            ++place;
            analysis.onPurchaseEvent(paid.key(), "recharge", paid.value(), "USD");
            analysis.payMoney(paid.value(), paid.has_channelid() ? paid.channelid() : place);
        }
    });
}

// Searches the ordinary list only, so red packets and products left out for the channel give null.
// The pointer goes into that list and must not be kept past the next takeList or Refresh.
const RechargeProduct* RechargeMgr::GetRechargeInfo(int id) const
{
    const auto found = std::ranges::find(rechargeList_, id, &RechargeProduct::id);
    return found == rechargeList_.end() ? nullptr : &*found;
}

// Takes the first that may be bought, and so relies on the order made in takeList: limited offers
// come before fixed ones, and the one that ends soonest before the others.
std::optional<RechargeOffer> RechargeMgr::offer() const
{
    const auto first = std::ranges::find_if(rechargeList_, &RechargeProduct::mayBeBought);
    if (first == rechargeList_.end())
        return std::nullopt;
    return RechargeOffer{first->id, first->activityID, first->fixed, GetActivityTime(first->id)};
}

const RechargeProduct* RechargeMgr::neverBought() const
{
    const auto first = std::ranges::find(rechargeList_, 0, &RechargeProduct::rechargeCount);
    return first == rechargeList_.end() ? nullptr : &*first;
}

std::int64_t RechargeMgr::GetActivityTime(int id) const
{
    const auto end = std::ranges::find(ends_, id, &std::pair<int, std::int64_t>::first);
    if (end == ends_.end())
        return 0;
    // Only whole seconds count as gone: of 90 seconds, 60 are left after 30.7. Fixed products have
    // no entry in ends_ and have already given 0 above.
    const auto gone = std::chrono::floor<std::chrono::seconds>(engine::scheduler().clock().now() - cameAt_);
    return std::max<std::int64_t>(0, end->second - gone.count());
}

std::int64_t RechargeMgr::GetTotalRechargeExp() const
{
    std::int64_t sum = exp_;
    // Adds the levels already completed to what is gained in the present one: at level 3 with 20,
    // that is the experience of levels 1 and 2 plus 20.
    for (int lv = 1; lv < lv_; ++lv)
        sum += ShopLT::GetEXP(lv);
    return sum;
}

std::int64_t RechargeMgr::GetUpgradeLastExp() const
{
    return ShopLT::GetEXP(lv_) - exp_;
}

// Money is never spent with one tap. On a desktop nobody pays, and should know it.
void RechargeMgr::Recharge(const RechargeProduct& product, std::function<void()> agreed)
{
    if (!product.mayBeBought())
        return ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("tip_pay_error")});
    // The product is copied into the callback, because the player may answer after a new list has
    // replaced the one it came from.
    ErrHandle::SureTip({.content = textOf(Launcher::isDesktop() ? "recharge_sure_play_money" : "recharge_sure", {{"price", product.priceStr}}),
                        .lBtnCallback = [product, agreed = std::move(agreed)] {
                            // The caller's step is optional and runs before the event and the
                            // platform's payment, so it can still prepare something for them.
                            if (agreed)
                                agreed();
                            gViewEvent.dispatchEvent(event_spent{});
                            platform::recharge(product);
                        }});
}

// Needs prices_.read() to have run for this list. An activity of 0 becomes usualOffer, and a
// maximum of 0 or less means there is no limit.
RechargeProduct RechargeMgr::read(const tutorial::RechargeDataPB& data) const
{
    RechargeProduct product;
    product.id = data.id();
    product.productID = storeIDOnChannel(data.productid());
    product.originalAmount = data.originalamount();
    product.toAmount = data.toamount();
    product.scales = data.scales();
    for (const auto& pair : data.other())
        product.other.push_back({static_cast<int>(pair.key()), pair.value()});
    product.fixed = data.fixed();
    product.activityID = data.timeinfo().activityid() != 0 ? data.timeinfo().activityid() : usualOffer;
    product.count = data.limitdata().count();
    product.maxCount = data.limitdata().maxcount() > 0 ? data.limitdata().maxcount() : RechargeProduct::unlimited;
    product.rechargeCount = data.rechargecount();
    // Comes last, when the product's IDs and amounts are filled in.
    prices_.apply(product);
    return product;
}

void RechargeMgr::takeList(const tutorial::RechargeListPB& list)
{
    // The prices must be read before the loop, and the time of arrival set before the sorting,
    // since read() and GetActivityTime depend on them.
    prices_.read();
    cameAt_ = engine::scheduler().clock().now();
    ends_.clear();
    rechargeList_.clear();
    redbagList_.clear();
    for (const auto& data : list.rechargedata()) {
        (functionCommon::getRedbagShuaxuan(data.id()) ? redbagList_ : rechargeList_).push_back(read(data));
        // Only offers that are not fixed run out. Red packets are entered here too, so their end
        // also leads to a new request.
        if (!data.fixed())
            ends_.emplace_back(data.id(), data.timeinfo().remaining());
    }
    // Limited before fixed, then the sooner end, the smaller maximum and the lower amount. An
    // offer with 600 seconds left precedes one with 3600, and both precede any fixed product, for
    // which the time is set to 0 so that it plays no part.
    const auto order = [this](const RechargeProduct& product) {
        return std::tuple{product.fixed, product.fixed ? 0 : GetActivityTime(product.id), product.maxCount, product.originalAmount};
    };
    for (auto* const products : {&rechargeList_, &redbagList_})
        std::ranges::stable_sort(*products, {}, order);
    isFirst_ = list.first();
    isClosed_ = list.closed();
    // At least 1, the level from which GetTotalRechargeExp starts to add.
    lv_ = std::max(list.lv(), 1);
    exp_ = list.exp();
    // Products are left out before the channel is told and before the event goes out, so that
    // neither gets one that is not on sale here.
    leaveOutOthersOfChannel();
    tellChannel();
    askAtNextEnd();
    dispatchModuleEvent({});
    mainNews().refresh(MainPart::Offer);
}

// Some products are paid on web pages, which some channels forbid and beginners don't see.
void RechargeMgr::leaveOutOthersOfChannel()
{
    const bool isForbidden =
        Launcher::channel == Launcher::PlatformType::huawei_arb_android || Launcher::channel == Launcher::PlatformType::kiv2_ombrasdk_arab_ios;
    // At castle level 6 these products are hidden, at 7 they are shown. The level is read when a
    // list comes, so a castle that reaches 7 later shows them only with the next list.
    const bool hasWebPayment = !isForbidden && cityMgr().GetBuildCastleLv() >= castleForWebPayment;
    std::erase_if(rechargeList_, [&](const RechargeProduct& product) {
        const bool isOnWeb = isIn(platform::RechargeID_vorel, product) || isIn(platform::RechargeID_paymentwall, product);
        return isIn(platform::RechargeID_baidu, product) || (isOnWeb && !hasWebPayment);
    });
}

void RechargeMgr::tellChannel() const
{
    if (Launcher::channel != Launcher::PlatformType::kiv2_brisaplay_arb_google)
        return;
    auto& analysis = dataAnalysisMgr();
    for (const RechargeProduct& product : rechargeList_)
        analysis.refreshBrisaPaySku(
            product.productID, product.originalAmount, "USD", DescriptionLT::GetName(product.activityID), DescriptionLT::GetDes(product.activityID));
    // Called once, after every product has been handed over.
    analysis.InitBrisaPaySku();
}

void RechargeMgr::askAtNextEnd()
{
    std::int64_t next = 0;
    for (const auto& [id, left] : ends_)
        if (left > 0 && (next == 0 || left < next))
            next = left;
    nextEnd_ = next > 0 ? engine::scheduler().after(std::chrono::seconds{next}, [this] { ReqRechargeList(); }) : engine::Listener{};
}

void RechargeMgr::takeDelivery(CommandMessage& delivery)
{
    constexpr int success = 1;
    // The bytes must be read in the order they were sent: the result, then on failure a second
    // byte with the error, on success the product's ID and the gold.
    if (const int result = delivery.ReadByte(); result != success)
        return ErrHandle::Handle(delivery.ReadByte(), textOf("tip_error_recharge_fail"));
    const int id = delivery.ReadInt();
    const std::int64_t gold = delivery.ReadInt();
    if (!functionCommon::getRedbagShuaxuan(id))  // the coupon is seen by itself, or has gone out already
        ErrHandle::PopupTip({.content = textOf("recharge_success"), .closesItself = true});
    // Sent for every successful delivery, with or without the notice above.
    gViewEvent.dispatchEvent(event_buy_redpack{id, gold});
}

RechargeMgr& rechargeMgr()
{
    return gModuleMgr.sharedMgr<RechargeMgr>();
}
