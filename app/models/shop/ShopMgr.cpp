#include "app/models/shop/ShopMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>
#include <array>

using namespace objectCateID;
using namespace std::chrono_literals;

namespace {

const ModuleMgr::StartsWithGame<ShopMgr> shops;
const StartRequest first{StartStep::Shops, [] { gModuleMgr.sharedMgr<ShopMgr>().InitShop(); }};
const StartRequest plans{StartStep::GrowthPlan, [] { gModuleMgr.sharedMgr<ShopMgr>().getGrowPlanData(); }};
const StartRequest market{StartStep::WorldShop, [] { gModuleMgr.sharedMgr<ShopMgr>().getWorldShopData(); }};
// The greeting waits for this shop. A host nearby has answered the first question before the main screen listens.
const StartRequest castleRewards{StartStep::Always, [] { gModuleMgr.sharedMgr<ShopMgr>().ReqShopInfo(CITY_LV_REWARD_SHOP_ITEM); }};

constexpr std::array allShops{
    SHOP_ITEM,
    BUFF_SHOP_ITEM,
    COIN_EXCHANGE_ITEM,
    ALLIANCE_FUND_SHOP_ITME,
    CITY_LV_REWARD_SHOP_ITEM,
    BUILD_PRISON_SHOP_ITEM,
    BUILD_BATTLE_HALL_SHOP_ITEM,
    BUILD_TAMPLE_SHOP_ITEM,
    GEM_GET_MORE_SHOP_ITEM,
    MATERIAL_GET_MORE_SHOP_ITEM,
    HERO_GET_EXP_SHOP_ITEM,
    VIP_GET_EXP_SHOP_ITEM,
    VIP_ACTIVITY_SHOP_ITEM,
    BATTLE_SLOT_SHOP_ITEM,
    GOBLIN_SHOP_ITEM,
    PVPLOST_SHOP_ITEM,
    HERO_DEATH_SHOP_ITEM,
    TROOP_DEATH_SHOP_ITEM,
    ORCA_RECONSTRUCTION_SHOP,
    MARCH_VIEW_SHOP_ITEM,
    DEFAULT_RECONSTRUCTION_SHOP,
    FAIRY_RECONSTRUCTION_SHOP,
    ACADEMY_RECONSTRUCTION_SHOP,
    DWARF_RECONSTRUCTION_SHOP,
    UD_RECONSTRUCTION_SHOP,
    SHOP_ARENA,
    DIAMOND_SHOP_ITEM,
};

// Two special offers have a place of their own, wherever the host puts them.
constexpr int alwaysFirst = 120111;
constexpr int alwaysTenth = 120110;

std::map<int, ShopMgr::Shelf> sortedByTab(const tutorial::ShopPB& reply)
{
    std::map<int, ShopMgr::Shelf> tabs;
    for (const auto& item : reply.shopitem()) {
        ShopMgr::Shelf& shelf = tabs[item.detailtab()];
        const std::size_t place = item.shopid() == alwaysFirst ? 0 : item.shopid() == alwaysTenth ? 9 : shelf.size();
        shelf.insert(shelf.begin() + std::ptrdiff_t(std::min(place, shelf.size())), item);
    }
    return tabs;
}

bool mayBeBought(const tutorial::ShopItemPB& item)
{
    return item.limitdata().count() < item.limitdata().maxcount();
}

} // namespace

ShopMgr::ShopMgr(Svrconn& svrconn)
    : plans_(svrconn, CMD_SHOP_MODULE, CTS_GET_GROWPLAN_DATA, STC_GET_GROWPLAN_DATA_BACK),
      buyPlan_(svrconn, CMD_SHOP_MODULE, CTS_REQUEST_ADD_PLAN, STC_REQUEST_ADD_PLAN_BACK),
      planReward_(svrconn, CMD_SHOP_MODULE, CTS_GET_GROWPLAN_REWARD, STC_GET_GROWPLAN_REWARD_BACK),
      market_(svrconn, CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_WORLD_SHOP_LIST, STC_REQUEST_WORLD_SHOP_LIST_BACK),
      marketBuy_(svrconn, CMD_BLESSING_GIFTS_MODULE, CTS_BUY_WORLD_SHOP_ITEM, STC_BUY_WORLD_SHOP_ITEM_BACK)
{
    for (auto* const exchange : {&plans_, &buyPlan_, &planReward_})
        coming_.push_back(exchange->came().connect([this, exchange](bool isRefused) { takePlans(*exchange, isRefused); }));
    coming_.push_back(market_.came().connect([this](bool) { dispatchModuleEvent({OperateType::ADD, RAMADAN_SHOP_ITEM}); }));
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_SHOP_MODULE, STC_REQUEST_SHOP_DATA_BACK, this, &ShopMgr::GetShopInfoRsp},
        {CMD_SHOP_MODULE, STC_REQUEST_SHOP_BUY_BACK, this, &ShopMgr::BuyInShopRsp},
        {CMD_SHOP_MODULE, STC_GET_AND_USE_SPEED_ITEM_BACK, this, &ShopMgr::BuyInShopRsp},
    });
}

void ShopMgr::Refresh()
{
    planList_.reset();
    market_.forget();
    shoplist_.clear();
}

void ShopMgr::InitShop()
{
    starting_ = engine::scheduler().eachFrame([this, next = std::size_t{0}](engine::Duration) mutable {
        if (next < allShops.size())
            ReqShopInfo(allShops[next++]);
        else
            starting_.end();
    });
}

void ShopMgr::ReqShopInfo(int managerID)
{
    shoplist_[managerID];
    tutorial::ShopPB request;
    request.set_managerid(managerID);
    CmdPB::sendpbtable(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, request);
}

const std::map<int, ShopMgr::Shelf>* ShopMgr::GetShopInfo(int managerID) const
{
    const auto shop = shoplist_.find(managerID);
    return shop == shoplist_.end() ? nullptr : &shop->second.itemlist;
}

bool ShopMgr::GetShopOpen(int managerID) const
{
    const auto shop = shoplist_.find(managerID);
    return shop != shoplist_.end() && shop->second.open;
}

std::int64_t ShopMgr::GetShopOpenLastTime(int managerID) const
{
    const auto shop = shoplist_.find(managerID);
    if (shop == shoplist_.end())
        return 0;
    const auto left = shop->second.end - engine::scheduler().clock().now();
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count());
}

bool ShopMgr::GetShopItemLimitnum(int managerID) const
{
    const auto* const tabs = GetShopInfo(managerID);
    return tabs && tabs->contains(0) && std::ranges::any_of(tabs->at(0), mayBeBought);
}

std::vector<int> ShopMgr::getRevengeShopidList()
{
    return {PVPLOST_SHOP_ITEM, HERO_DEATH_SHOP_ITEM, TROOP_DEATH_SHOP_ITEM};
}

void ShopMgr::BuyInShop(int managerID, int shopID, std::int64_t count, bool isUse)
{
    if (!shoplist_.contains(managerID)) {
        screens().stopWaiting();
        return;
    }
    tutorial::ShopPB request;
    request.set_shopid(shopID);
    request.set_count(count);
    request.set_use(isUse);
    CmdPB::sendpbtable(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, request);
    auto& analysis = gModuleMgr.sharedMgr<DataAnalysisMgr>();
    analysis.ShopBuyItem(shopID, static_cast<int>(count));
    if (isUse)
        analysis.BuyAndUseItem(shopID);
}

void ShopMgr::GetAndUse(int shopID, std::int64_t timeID, std::int64_t count)
{
    tutorial::ShopPB request;
    request.set_shopid(shopID);
    request.set_count(count);
    request.set_timeid(timeID);
    CmdPB::sendpbtable(CMD_SHOP_MODULE, CTS_GET_AND_USE_SPEED_ITEM, request);
    auto& analysis = gModuleMgr.sharedMgr<DataAnalysisMgr>();
    analysis.ShopBuyItem(shopID, static_cast<int>(count));
    analysis.BuyAndUseItem(shopID);
}

// Nothing for a shop that nobody asked for.
ShopMgr::ShopItem* ShopMgr::take(const tutorial::ShopPB& reply)
{
    const int managerID = reply.managerid();
    const auto found = shoplist_.find(managerID);
    if (found == shoplist_.end())
        return nullptr;
    ShopItem& shop = found->second;
    shop.itemlist = sortedByTab(reply);
    shop.open = reply.err() != ErrDefine::Err_Shop_Close;
    if (shop.open) {
        const std::chrono::seconds left{functionCommon::convertToSecondByTimeStr(reply.endtime()) -
                                        functionCommon::convertToSecondByTimeStr(reply.systime())};
        shop.end = engine::scheduler().clock().now() + left;
        shop.reopening = left > 0s ? engine::scheduler().after(left, [this, managerID] { ReqShopInfo(managerID); }) : engine::Listener{};
    }
    return &shop;
}

void ShopMgr::GetShopInfoRsp(const tutorial::ShopPB& reply)
{
    if (reply.err() != ErrDefine::Err_None && reply.err() != ErrDefine::Err_Shop_Close) {
        ErrHandle::Handle(reply.err(), textOf("tip_error_get_shopinfo_fail", {{"errcode", reply.err()}}));
        return;
    }
    if (!take(reply))
        return;
    dispatchModuleEvent({OperateType::ADD, reply.managerid()});
    if (reply.managerid() == CITY_LV_REWARD_SHOP_ITEM)
        mainNews().refresh(MainPart::CastleReward);
}

void ShopMgr::BuyInShopRsp(const tutorial::ShopPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        ErrHandle::Handle(reply.err());
    else if (take(reply))
        dispatchModuleEvent({OperateType::CHANGE, reply.managerid(), reply.shopid()});
}

// The rewards lie on the shelf in the order of the castle's levels.
bool ShopMgr::hasCastleReward(int level) const
{
    const auto* const tabs = GetShopInfo(CITY_LV_REWARD_SHOP_ITEM);
    return tabs && tabs->contains(0) && level >= 1 && std::size_t(level) <= tabs->at(0).size() &&
           mayBeBought(tabs->at(0)[std::size_t(level) - 1]);
}

void ShopMgr::RequestAddPlan(int shopID)
{
    tutorial::GrowPlanData wish;
    wish.set_shopid(shopID);
    buyPlan_.ask(wish);
}

void ShopMgr::getGrowPlanReward(int shopID)
{
    tutorial::GrowPlanData wish;
    wish.set_shopid(shopID);
    planReward_.ask(wish);
}

void ShopMgr::takePlans(const Exchange<tutorial::GrowPlanListPB>& exchange, bool isRefused)
{
    if (isRefused)
        return;
    planList_ = *exchange;
    // Every plan says when the host has written it.
    const std::string now = planList_->growplanlist_size() > 0 ? planList_->growplanlist(0).lasttime() : std::string{};
    const std::int64_t left = GetGrowPlanOpen() ? functionCommon::convertToSecondByTimeStr(planList_->endtime()) - functionCommon::convertToSecondByTimeStr(now) : 0;
    plansEnd_ = engine::scheduler().clock().now() + std::chrono::seconds{left};
    dispatchModuleEvent({OperateType::ADD, GROW_PLAN_ITEM});
}

std::vector<tutorial::GrowPlanData> ShopMgr::GetGrowPlanList() const
{
    return planList_ ? std::vector<tutorial::GrowPlanData>{planList_->growplanlist().begin(), planList_->growplanlist().end()}
                     : std::vector<tutorial::GrowPlanData>{};
}

std::int64_t ShopMgr::GetPlanListendTime() const
{
    const auto left = plansEnd_ - engine::scheduler().clock().now();
    return GetGrowPlanOpen() ? std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count()) : 0;
}

bool ShopMgr::isHeld(const tutorial::GrowPlanData& plan)
{
    return plan.status() == GrowthPlan::NotClaim || plan.status() == GrowthPlan::Claimed || plan.status() == GrowthPlan::Already_Buy;
}

void ShopMgr::BuyWorlditem(int shopID, std::int64_t count)
{
    tutorial::WorldShopPB wish;
    wish.set_shopid(shopID);
    wish.set_count(count);
    marketBuy_.ask(wish);
}
