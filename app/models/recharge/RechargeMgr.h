#pragma once

#include "app/component/ModuleEvent.h"
#include "app/component/Screens.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Svrconn.h"
#include "app/models/platform/platform.h"
#include "app/models/recharge/StorePrices.h"
#include "engine/base/Scheduler.h"

#include <functional>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace tutorial {
class RechargeDataPB;
class RechargeListPB;
}

// A package of gold and other things that is sold for money.
struct RechargeProduct : StoreProduct {
    double originalAmount = 0;  // US dollars
    std::int64_t toAmount = 0;  // gold
    int scales = 0;             // per cent that it has more than usual
    std::vector<Gain> other{};
    bool fixed = true;          // sold at any time
    int activityID = 0;         // an object whose name is that of the offer
    std::int64_t count = 0;     // bought so far
    std::int64_t maxCount = 0;
    std::int64_t rechargeCount = 0;
    std::string priceStr{};
    std::string symbol{};

    static constexpr std::int64_t unlimited = 9999;
    bool isLimited() const { return maxCount < unlimited; }
    bool mayBeBought() const { return count < maxCount; }
};

// The offer that the header's gold button leads to.
struct RechargeOffer {
    int product = 0;
    int activityID = 0;
    bool isFixed = false;  // sold at any time
    std::int64_t secondsLeft = 0;
};

struct RechargeEvent {
    OperateType type = OperateType::CHANGE;  // the list has come
};

// A purchase has been delivered.
struct event_buy_redpack {
    int id;
    std::int64_t gold;
};

namespace functionCommon {
std::optional<int> getRedbagShuaxuan(int rechargeProduct);  // the coupon that it brings in place of gold
}

// Products that the host sells for money. The client grants nothing: it hands a purchase to the store, and the host delivers.
class RechargeMgr final : public ModuleEvent<RechargeEvent> {
public:
    explicit RechargeMgr(Svrconn& svrconn);
    void Refresh();

    void ReqRechargeList();
    void RquestRechargeAmount();  // what the player has paid so far, for the statistics

    // Limited offers first, the one that ends next at the head.
    const std::vector<RechargeProduct>& GetRechargeList() const { return rechargeList_; }
    const std::vector<RechargeProduct>& GetRedBagRechargeList() const { return redbagList_; }
    const RechargeProduct* GetRechargeInfo(int id) const;
    std::optional<RechargeOffer> offer() const;         // the first of the list that may still be bought
    const RechargeProduct* neverBought() const;         // the first of which he has bought nothing yet; nullptr: none
    const RechargeProduct* GetFirstRecharge() const { return isFirst_ ? neverBought() : nullptr; }  // as long as he has never bought anything
    std::int64_t GetActivityTime(int id) const;         // seconds left of a limited offer, else 0

    int GetRechargeLv() const { return lv_; }
    std::int64_t GetRechargeExp() const { return exp_; }  // within the level
    std::int64_t GetTotalRechargeExp() const;             // of all levels
    std::int64_t GetUpgradeLastExp() const;               // still missing; not above 0 at the top

    bool isClosed() const { return isClosed_; }  // the host sells nothing
    void Recharge(const RechargeProduct& product, std::function<void()> agreed = {});  // asks first

private:
    void takeList(const tutorial::RechargeListPB& list);
    void takeDelivery(CommandMessage& delivery);
    RechargeProduct read(const tutorial::RechargeDataPB& data) const;
    void leaveOutOthersOfChannel();
    void tellChannel() const;
    void askAtNextEnd();

    std::vector<RechargeProduct> rechargeList_;
    std::vector<RechargeProduct> redbagList_;
    StorePrices prices_;
    bool isFirst_ = false;
    bool isClosed_ = false;
    int lv_ = 1;
    std::int64_t exp_ = 0;
    engine::Duration cameAt_{};
    std::vector<std::pair<int, std::int64_t>> ends_;  // product, seconds left when the list came
    engine::Listener nextEnd_;
    CommandCallbacks callbacks_;
};

RechargeMgr& rechargeMgr();
