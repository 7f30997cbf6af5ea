#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/base/Exchange.h"
#include "engine/base/Scheduler.h"
#include "proto/GrowPlanPB.pb.h"
#include "proto/ShopPB.pb.h"
#include "proto/WorldShopPB.pb.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

struct ShopEvent {
    OperateType type;  // ADD: the shelf came, also of a closed shop; CHANGE: something was bought
    int managerID;
    int shopID = 0;    // what was bought
};

// Every shop of the host, as it stood when it answered last. What is offered, for what price and how often, is the host's
// affair.
class ShopMgr final : public ModuleEvent<ShopEvent> {
public:
    explicit ShopMgr(Svrconn& svrconn);
    void Refresh();

    void InitShop();  // asks for all of them, one after the other
    void ReqShopInfo(int managerID);

    using Shelf = std::vector<tutorial::ShopItemPB>;
    const std::map<int, Shelf>* GetShopInfo(int managerID) const;  // by tab; nothing before the shop was asked for
    bool GetShopOpen(int managerID) const;
    std::int64_t GetShopOpenLastTime(int managerID) const;  // seconds
    bool GetShopItemLimitnum(int managerID) const;          // may something of its first tab still be bought?
    bool hasCastleReward(int level) const;                  // does what that level of the castle brings still wait?
    static std::vector<int> getRevengeShopidList();

    // Whoever buys lets the player wait; the answer ends that.
    enum class Then : std::uint8_t { Keep, Use };  // or open
    void BuyInShop(int managerID, int shopID, std::int64_t count, Then then = Then::Keep);
    void GetAndUse(int shopID, std::int64_t timeID, std::int64_t count);  // items that speed up this countdown

    // Growth plans: gold that comes back with more. Their events name GROW_PLAN_ITEM as the shop.
    void getGrowPlanData();
    void RequestAddPlan(int shopID);
    void getGrowPlanReward(int shopID);
    std::vector<tutorial::GrowPlanData> GetGrowPlanList() const;
    bool GetGrowPlanOpen() const { return planList_ && !planList_->isend(); }  // are they sold now?
    std::int64_t GetPlanListendTime() const;                                   // seconds until they aren't
    static bool isHeld(const tutorial::GrowPlanData& plan);

    // The festival market, whose branches open one after the other. Its events name RAMADAN_SHOP_ITEM.
    void getWorldShopData() { market_.ask(); }
    const tutorial::WorldShopListPB* GetWorldShopInfo() const { return market_ ? &*market_ : nullptr; }
    void BuyWorlditem(int shopID, std::int64_t count);

private:
    struct ShopItem {
        bool open = false;
        std::map<int, Shelf> itemlist;
        engine::Duration end{};
        engine::Listener reopening;  // asks again when the offer is over
    };

    void buy(int question, const tutorial::ShopPB& wish, Then then);
    bool take(const tutorial::ShopPB& reply);
    void awaitNextBranch();
    void askPlans(int question, int shopID = 0);

    Exchange<tutorial::WorldShopListPB> market_;
    engine::Listener marketCame_, nextBranch_;
    engine::Listener shopOfFate_;
    std::optional<tutorial::GrowPlanListPB> planList_;
    engine::Duration plansEnd_{};
    engine::Listener plansClosing_;  // asks again when they aren't sold any more

    std::map<int, ShopItem> shoplist_;
    engine::Listener starting_;
};

ShopMgr& shopMgr();
