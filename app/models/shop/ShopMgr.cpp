/*
 * Holds the host's last answer for each shop, for the growth plans and for the festival market,
 * and sets timers that ask again when an offer is due to end. ReqShopInfo has to come first for a
 * shop: it makes the entry in shoplist_, and take(), which receives the answers to shop questions
 * and purchases alike, drops those for shops without one. Listeners hear of changes by module
 * events and read the shelves afterwards.
 */
#include "app/models/shop/ShopMgr.h"

#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>
#include <array>

using namespace objectCateID;
using namespace std::chrono_literals;

namespace {

const ModuleMgr::StartsWithGame<ShopMgr> shops;
const StartRequest firstShops{StartStep::Shops, [] { shopMgr().InitShop(); }};
const StartRequest plans{StartStep::GrowthPlan, [] { shopMgr().getGrowPlanData(); }};
const StartRequest market{StartStep::WorldShop, [] { shopMgr().getWorldShopData(); }};
// The greeting waits for this shop. A host nearby has answered the first question before the main screen listens.
const StartRequest castleRewards{StartStep::Always, [] { shopMgr().ReqShopInfo(CITY_LV_REWARD_SHOP_ITEM); }};

// Each opens after a stroke of fate, which the host tells as a buff.
constexpr std::pair<int, int> shopsOfFate[]{
    {PropertyAdditionID::PVPLostShopBuff, PVPLOST_SHOP_ITEM},
    {PropertyAdditionID::HeroDeathShopBuff, HERO_DEATH_SHOP_ITEM},
    {PropertyAdditionID::TroopDeathShopBuff, TROOP_DEATH_SHOP_ITEM},
};

// InitShop asks for these in this order. A shop that isn't listed has no entry in shoplist_ until
// something else calls ReqShopInfo for it, and BuyInShop does nothing for it until then.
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

// The host tells its times in whole seconds: asked at the very end, it may find that a shop is open still.
constexpr auto inTime = 1s;

// Two special offers have a place of their own, wherever the host puts them.
constexpr int alwaysFirst = 120111;
constexpr int alwaysTenth = 120110;

// Groups the goods by tab. Within a tab they keep the host's order, apart from the two offers
// above.
std::map<int, ShopMgr::Shelf> sortedByTab(const tutorial::ShopPB& reply)
{
    std::map<int, ShopMgr::Shelf> tabs;
    for (const auto& item : reply.shopitem()) {
        ShopMgr::Shelf& shelf = tabs[item.detailtab()];
        const std::size_t place = item.shopid() == alwaysFirst ? 0 : item.shopid() == alwaysTenth ? 9 : shelf.size();
        // The place is held to the shelf's size, because inserting beyond the end isn't allowed:
        // with 4 goods on the shelf, 9 becomes 4, which is the end.
        shelf.insert(shelf.begin() + std::ptrdiff_t(std::min(place, shelf.size())), item);
    }
    return tabs;
}

// 2 bought of 3 leaves one more; 3 of 3 gives false, and so does 0 of 0.
bool mayBeBought(const tutorial::ShopItemPB& item)
{
    return item.limitdata().count() < item.limitdata().maxcount();
}

} // namespace

ShopMgr::ShopMgr(Svrconn& svrconn)
    : market_(svrconn, CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_WORLD_SHOP_LIST), marketCame_(market_.came().connect([this](bool) {
          // The timer is set from the new list before anybody hears of it.
          awaitNextBranch();
          dispatchModuleEvent({OperateType::ADD, RAMADAN_SHOP_ITEM});
      }))
{
    // A buff that isn't in shopsOfFate asks for nothing.
    shopOfFate_ = svrconn.addcmdcallback<tutorial::SingleDataPB>(CMD_BUFF_MODULE, STC_ADD_SHOPBUFF, [this](const tutorial::SingleDataPB& push) {
        for (const auto& [addition, shop] : shopsOfFate)
            if (addition == push.key())
                ReqShopInfo(shop);
    });
}

void ShopMgr::Refresh()
{
    // Without the lists their timers have nothing to renew, so they end here too. Clearing
    // shoplist_ also makes take() turn away answers that are still under way, until their shop is
    // asked for again.
    planList_.reset();
    plansClosing_.end();
    nextBranch_.end();
    market_.forget();
    shoplist_.clear();
}

// The market's branches open one after the other, at the same hours each day.
void ShopMgr::awaitNextBranch()
{
    // Branches last six hours, counted from multiples of 21600 s. At a server time of 50000 s,
    // 6800 s of the branch are gone, so the timer waits 14800 s and one more.
    constexpr std::int64_t branch = 6 * 3600;
    const std::int64_t now = activityMgr().serverTime();
    // Without a server time or any goods there is nothing to wait for, and the empty listener
    // takes the place of an earlier timer.
    nextBranch_ = now > 0 && market_ && market_->shoplist_size() > 0
                      ? engine::scheduler().after(std::chrono::seconds{branch - now % branch} + inTime, [this] { getWorldShopData(); })
                      : engine::Listener{};
}

void ShopMgr::InitShop()
{
    // One question goes out per frame instead of all at once. `next` lives in the lambda, which is
    // why it is mutable, and the frame after the last shop ends the listener.
    starting_ = engine::scheduler().eachFrame([this, next = std::size_t{0}](engine::Duration) mutable {
        if (next < allShops.size())
            ReqShopInfo(allShops[next++]);
        else
            starting_.end();
    });
}

void ShopMgr::ReqShopInfo(int managerID)
{
    // Makes the entry if there is none, and leaves a known shelf as it is. It has to happen before
    // the question, as take() accepts answers only for shops that are listed.
    shoplist_[managerID];
    tutorial::ShopPB wish;
    wish.set_managerid(managerID);
    const auto show = [this, managerID](const tutorial::ShopPB& reply) {
        if (!take(reply))
            return;
        dispatchModuleEvent({OperateType::ADD, managerID});
        if (managerID == CITY_LV_REWARD_SHOP_ITEM)
            mainNews().refresh(MainPart::CastleReward);
    };
    CmdPB::ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA, wish, show, [show](const tutorial::ShopPB& reply) {
        // A closed shop arrives as an error but is a proper answer: take() notes that it is
        // closed, and the event goes out as usual. Any other error leaves the last known shelf in
        // place.
        if (reply.err() == ErrDefine::Err_Shop_Close)
            show(reply);
        else
            ErrHandle::Handle(reply.err(), textOf("tip_error_get_shopinfo_fail", {{"errcode", reply.err()}}));
    });
}

const std::map<int, ShopMgr::Shelf>* ShopMgr::GetShopInfo(int managerID) const
{
    const auto shop = shoplist_.find(managerID);
    return shop == shoplist_.end() ? nullptr : &shop->second.itemlist;
}

// Also false while the first answer is still under way, as a new entry starts out closed.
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
    // Rounds up, so 1.3 s left counts as 2 and 0 comes only when the time is over.
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(left).count());
}

bool ShopMgr::GetShopItemLimitnum(int managerID) const
{
    const auto* const tabs = GetShopInfo(managerID);
    // The test for tab 0 has to come first, since at() throws when the tab is missing.
    return tabs && tabs->contains(0) && std::ranges::any_of(tabs->at(0), mayBeBought);
}

std::vector<int> ShopMgr::getRevengeShopidList()
{
    return {PVPLOST_SHOP_ITEM, HERO_DEATH_SHOP_ITEM, TROOP_DEATH_SHOP_ITEM};
}

void ShopMgr::BuyInShop(int managerID, int shopID, std::int64_t count, Then then)
{
    // Passes over an unlisted shop without a question or an event.
    if (!shoplist_.contains(managerID))
        return;
    tutorial::ShopPB wish;
    wish.set_shopid(shopID);
    wish.set_count(count);
    wish.set_use(then == Then::Use);
    buy(CTS_REQUEST_SHOP_BUY, wish, then);
}

// No shop is named or checked here. The answer names one, and if that shop isn't listed, take()
// drops it and no event follows.
void ShopMgr::GetAndUse(int shopID, std::int64_t timeID, std::int64_t count)
{
    tutorial::ShopPB wish;
    wish.set_shopid(shopID);
    wish.set_count(count);
    wish.set_timeid(timeID);
    buy(CTS_GET_AND_USE_SPEED_ITEM, wish, Then::Use);
}

void ShopMgr::buy(int question, const tutorial::ShopPB& wish, Then then)
{
    CmdPB::ask<tutorial::ShopPB>(CMD_SHOP_MODULE, question, wish, [this](const tutorial::ShopPB& reply) {
        // The answer brings the whole shelf, so the counts bought so far are up to date when
        // listeners hear of the change.
        if (take(reply))
            dispatchModuleEvent({OperateType::CHANGE, reply.managerid(), reply.shopid()});
    });
    // Recorded as soon as the question is put, whatever the host answers.
    auto& analysis = dataAnalysisMgr();
    analysis.ShopBuyItem(wish.shopid(), static_cast<int>(wish.count()));
    if (then == Then::Use)
        analysis.BuyAndUseItem(wish.shopid());
}

// False for a shop that nobody asked for.
bool ShopMgr::take(const tutorial::ShopPB& reply)
{
    const int managerID = reply.managerid();
    const auto found = shoplist_.find(managerID);
    if (found == shoplist_.end())
        return false;
    ShopItem& shop = found->second;
    // The shelf is replaced as a whole, so references to single goods got through GetShopInfo
    // don't outlive the next answer.
    shop.itemlist = sortedByTab(reply);
    shop.open = reply.err() != ErrDefine::Err_Shop_Close;
    if (shop.open) {
        // Both times are the host's, so the player's own clock plays no part; only the difference
        // is carried over to the scheduler's clock. An end at 12:00:00 told at 11:58:30 leaves 90
        // s, and the timer asks after 91.
        const std::chrono::seconds left{
            functionCommon::convertToSecondByTimeStr(reply.endtime()) - functionCommon::convertToSecondByTimeStr(reply.systime())};
        shop.end = engine::scheduler().clock().now() + left;
        // An end that has passed sets no timer. Otherwise a host that goes on sending such an end
        // would be asked again and again without a pause.
        shop.reopening = left >= 0s ? engine::scheduler().after(left + inTime, [this, managerID] { ReqShopInfo(managerID); }) : engine::Listener{};
    }
    return true;
}

// The rewards lie on the shelf in the order of the castle's levels.
bool ShopMgr::hasCastleReward(int level) const
{
    const auto* const tabs = GetShopInfo(CITY_LV_REWARD_SHOP_ITEM);
    // Level 1 lies at index 0, so level 7 reads index 6. The && chain keeps the bounds tests ahead
    // of the access; a level below 1 or beyond the shelf gives false.
    return tabs && tabs->contains(0) && level >= 1 && std::size_t(level) <= tabs->at(0).size() && mayBeBought(tabs->at(0)[std::size_t(level) - 1]);
}

void ShopMgr::getGrowPlanData()
{
    askPlans(CTS_GET_GROWPLAN_DATA);
}

void ShopMgr::RequestAddPlan(int shopID)
{
    askPlans(CTS_REQUEST_ADD_PLAN, shopID);
}

void ShopMgr::getGrowPlanReward(int shopID)
{
    askPlans(CTS_GET_GROWPLAN_REWARD, shopID);
}

// Whichever question is put, the answer is the full list of plans and replaces the one held. The
// plain question for the list sends a shopID of 0.
void ShopMgr::askPlans(int question, int shopID)
{
    tutorial::GrowPlanData wish;
    wish.set_shopid(shopID);
    CmdPB::ask<tutorial::GrowPlanListPB>(CMD_SHOP_MODULE, question, wish, [this](const tutorial::GrowPlanListPB& list) {
        // Has to be stored first: GetGrowPlanOpen() below reads planList_ and would judge the
        // previous list otherwise.
        planList_ = list;
        // Every plan says when the host has written it.
        const std::string now = list.growplanlist_size() > 0 ? list.growplanlist(0).lasttime() : std::string{};
        const std::int64_t left =
            GetGrowPlanOpen() ? functionCommon::convertToSecondByTimeStr(list.endtime()) - functionCommon::convertToSecondByTimeStr(now) : 0;
        plansEnd_ = engine::scheduler().clock().now() + std::chrono::seconds{left};
        // With 60 s left it asks after 61. With none left the empty listener replaces the earlier
        // timer, so a list that has ended isn't asked for over and over.
        plansClosing_ = left > 0 ? engine::scheduler().after(std::chrono::seconds{left} + inTime, [this] { getGrowPlanData(); }) : engine::Listener{};
        dispatchModuleEvent({OperateType::ADD, GROW_PLAN_ITEM});
    });
}

// Gives copies, which stay valid when the next answer replaces planList_.
std::vector<tutorial::GrowPlanData> ShopMgr::GetGrowPlanList() const
{
    return planList_ ? std::vector<tutorial::GrowPlanData>{planList_->growplanlist().begin(), planList_->growplanlist().end()}
                     : std::vector<tutorial::GrowPlanData>{};
}

std::int64_t ShopMgr::GetPlanListendTime() const
{
    const auto left = plansEnd_ - engine::scheduler().clock().now();
    // plansEnd_ counts only while the plans are sold; before the first list and after the end the
    // result is 0.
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
    // No answer is handled here: market_ keeps its list, and a changed stock shows only when the
    // next list comes.
    CmdPB::ask<tutorial::WorldShopPB>(CMD_BLESSING_GIFTS_MODULE, CTS_BUY_WORLD_SHOP_ITEM, wish);
}

ShopMgr& shopMgr()
{
    return gModuleMgr.sharedMgr<ShopMgr>();
}
