/*
 * Supplies the goblin's shops: the exchange and revenge shops, the savings plans and the festival
 * market. Each is an OffersController that answers what is for sale, how long it lasts and why
 * nothing is there, while the base class draws it. Data comes from shopMgr, whose changes redraw
 * the screen; each offer carries a buy function that shows the waiting view and sends the request.
 * The file also registers the screens by name and adds savings to the list of things to do.
 */
#include "app/controllers/shop/GoblinShops.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/Buildings.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/ShopOffers.h"
#include "app/views/task/ToDo.h"

#include <algorithm>

namespace {

// A category without a title of its own falls back to the general one for revenge shops.
std::string titleOf(int shop)
{
    switch (shop) {
    case objectCateID::GOBLIN_SHOP_ITEM: return textOf("obj_exchange_obj");
    case objectCateID::PVPLOST_SHOP_ITEM: return textOf("title_pvp_shop");
    case objectCateID::HERO_DEATH_SHOP_ITEM: return textOf("title_hero_shop");
    case objectCateID::TROOP_DEATH_SHOP_ITEM: return textOf("title_troop_shop");
    default: return textOf("title_revenge_shop");
    }
}

// An example has something on its shelf, also while the goblin is away.
const ListedScreens goblinShops{[](ScreenList& list) {
    list.add<ExchangeShopController>("ExchangeShopController", [] {
        return std::make_unique<ExchangeShopController>(objectCateID::GOBLIN_SHOP_ITEM);
    });
    list.add<RevengeShopController>("RevengeShopController", [] { return std::make_unique<RevengeShopController>(objectCateID::PVPLOST_SHOP_ITEM); });
    list.add<RevengeShopController>("RevengeShopController pvplost", [] {
        return std::make_unique<RevengeShopController>(objectCateID::PVPLOST_SHOP_ITEM);
    });
    list.add<RevengeShopController>("RevengeShopController hero_death", [] {
        return std::make_unique<RevengeShopController>(objectCateID::HERO_DEATH_SHOP_ITEM);
    });
    list.add<RevengeShopController>("RevengeShopController troop_death", [] {
        return std::make_unique<RevengeShopController>(objectCateID::TROOP_DEATH_SHOP_ITEM);
    });
    list.add<GrowthPlanController>("GrowthPlanController");
    list.add<RamadanShopController>("RamadanShopController");
}};

// Who holds a plan fetches his gold each day; who holds none may buy one while they are sold.
const ToDo savings(
    todoCate::growth, "lab_plane_title", "icon_growthplan",
    [] {
        // The state is 1 or 0, not the number of plans: three plans that could be bought still
        // give 1.
        return ToDo::State{
            int{std::ranges::any_of(
                shopMgr().GetGrowPlanList(),
                [](const tutorial::GrowPlanData& plan) { return plan.status() == GrowthPlan::NotClaim || plan.status() == GrowthPlan::Can_Buy; })},
            {}};
    },
    [] {
        // Either an open sale or a plan that is held is enough to get in. Without the second test,
        // an owner could no longer reach the gold once the sale is over.
        if (!shopMgr().GetGrowPlanOpen() && std::ranges::none_of(shopMgr().GetGrowPlanList(), ShopMgr::isHeld))
            return ErrHandle::PopupTip({.content = textOf("newevent_over")});
        gNavigationController->pushNew<GrowthPlanController>();
    });

}

ExchangeShopController::ExchangeShopController(int allshopid)
    : OffersController(titleOf(allshopid),
                       DescriptionLT::GetTip(Build_Cate::Build_GoblinShop) + "\n" + DescriptionLT::GetDes(Build_Cate::Build_GoblinShop),
                       "place_goblin"),
      allshopid_(allshopid)
{}

void ExchangeShopController::viewDidLoad()
{
    // Registered before the base class draws for the first time. The other shops here keep the
    // same order and also send their requests before that call.
    redrawOn(shopMgr());
    OffersController::viewDidLoad();
}

std::vector<Offer> ExchangeShopController::offers() const
{
    return ShopOffers::of(allshopid_);
}

std::int64_t ExchangeShopController::timeLeft() const
{
    return shopMgr().GetShopOpenLastTime(allshopid_);
}

// While the shop is open an empty shelf gives no reason, so the label stays hidden and the place
// keeps its picture. Once it is closed, the text makes the base class show the idle place.
std::string ExchangeShopController::whyEmpty() const
{
    return shopMgr().GetShopOpen(allshopid_) ? std::string{} : textOf("goblin_shop_close");
}

GrowthPlanController::GrowthPlanController() : OffersController(textOf("lab_plane_title"), textOf("lab_plane"), "place_savings") {}

void GrowthPlanController::viewDidLoad()
{
    redrawOn(shopMgr());
    shopMgr().getGrowPlanData();
    OffersController::viewDidLoad();
}

// Turns plans into offers. A held plan hides those that are not held, and its button claims the
// day's gold; without one, each plan is offered for sale. Each plan must have at least one
// condition, as the last one is read as the price.
std::vector<Offer> GrowthPlanController::offers() const
{
    // A copy, since the plans not held are erased from it below; the manager's own list must stay
    // whole.
    std::vector<tutorial::GrowPlanData> plans = shopMgr().GetGrowPlanList();
    if (std::ranges::any_of(plans, ShopMgr::isHeld))
        std::erase_if(plans, [](const auto& plan) { return !ShopMgr::isHeld(plan); });
    std::vector<Offer> offers;
    int length = 0;
    for (const auto& plan : plans) {
        // Plans of a week or two have no condition but their price.
        const auto& price = plan.cond(plan.cond_size() - 1);
        // With two conditions the first is the castle level and the last is the price. With one
        // there is only the price, and level 1 lets everybody in.
        const std::int64_t castle = plan.cond_size() > 1 ? plan.cond(0).value() : 1;
        const std::int64_t daily = plan.result_size() > 0 ? plan.result(0).value() : 0;
        const bool isHeld = ShopMgr::isHeld(plan);
        // The three amounts are the price, the gold for a day and the sum over the whole length:
        // 200 a day for 7 days makes 1400.
        Offer offer{.id = plan.shopid(),
                    .name = textOf("plan_daily", {{"num", functionCommon::convertkDecimalStyle(daily)}}),
                    .about = textOf("lab_plane_content", {{"glodnum1", functionCommon::convertkDecimalStyle(price.value())},
                                                          {"glodnum2", functionCommon::convertkDecimalStyle(daily)},
                                                          {"glodnum3", functionCommon::convertkDecimalStyle(daily * plan.type())},
                                                          {"lv", castle}})};
        // The exchange stores this length and yields the one before, so only the first plan of a
        // run gets a heading: 7, 7, 14 gives headings to the first and third. Plans of one length
        // must therefore stand together, or the heading is repeated.
        if (plan.type() != std::exchange(length, plan.type()))
            offer.heading = textOf("lab_day_name", {{"day", plan.type()}});
        if (isHeld) {
            offer.act = textOf(plan.status() == GrowthPlan::Claimed ? "tip_repeat_get" : "get");
            offer.left = textOf("lab_plane_remaining_day", {{"time", plan.num()}});
            offer.isOpen = plan.status() == GrowthPlan::NotClaim;
            // The id is copied because the plans are local and gone by the time somebody taps.
            offer.buy = [id = plan.shopid()] {
                WaitingView::startWaiting();
                shopMgr().getGrowPlanReward(id);
            };
        } else {
            // The price has to be set before the buy function below, which takes its own copy of
            // it.
            offer.price = {int(price.key()), price.value()};
            offer.isOpen = plan.status() == GrowthPlan::Can_Buy;
            offer.leadsToGold = true;
            offer.left = offer.isOpen ? std::string{} : textOf("lab_plane_over");
            // The castle level and the gold are checked at the tap and not in isOpen, so an offer
            // out of reach can still be tapped and then tells what is lacking. Nothing is sent in
            // either case.
            offer.buy = [id = plan.shopid(), castle, price = offer.price] {
                if (functionCommon::getMainCityLv() < castle)
                    return ErrHandle::PopupTip({.content = textOf("growthplan_lv_no_enough")});
                if (playerMgr().GetGoodsCount(price.objectid) < price.count)
                    return ErrHandle::PopGoToRecharge();
                WaitingView::startWaiting();
                shopMgr().RequestAddPlan(id);
            };
        }
        offers.push_back(std::move(offer));
    }
    return offers;
}

// Of the sale, which is no matter to whoever holds a plan.
std::int64_t GrowthPlanController::timeLeft() const
{
    // Zero makes the base class hide the countdown.
    return std::ranges::any_of(shopMgr().GetGrowPlanList(), ShopMgr::isHeld) ? 0 : shopMgr().GetPlanListendTime();
}

RamadanShopController::RamadanShopController()
    : OffersController(textOf("ramadan_shop_des"), textOf("market_about"), "place_market"), tabs_(add<TabBarFourBtnNewLayer>())
{
    constexpr float top = 108, height = 64;
    tabs_.setPlacement({.left = 8, .right = 8, .top = top});
    // The page of offers begins right under the tabs, at 108 + 64 = 172.
    beginAt(top + height);
}

void RamadanShopController::viewDidLoad()
{
    redrawOn(shopMgr());
    shopMgr().getWorldShopData();
    OffersController::viewDidLoad();
}

// Brings the tabs up to date, then lets the base class draw the offers of the chosen one.
void RamadanShopController::refreshViewdata()
{
    const auto* const market = shopMgr().GetWorldShopInfo();
    std::vector<std::string> titles;
    std::vector<bool> open;
    for (int tab = 0; tab < 4; ++tab) {
        // There are always four tabs, however many branches the market has. With two branches,
        // tabs 0 and 1 show when they begin, while 2 and 3 say that it is over and count as open.
        const bool isThere = market && tab < market->shoplist_size();
        titles.push_back(isThere ? functionCommon::convertToDataByTimeStr(market->shoplist(tab).begintime(), functionCommon::DateForm::Minutes)
                                 : textOf("world_shop_over"));
        open.push_back(!isThere || market->shoplist(tab).use());
    }
    tabs_.setTitle(titles, [this](int tab) {
        tab_ = tab;
        shopMgr().getWorldShopData();  // it may have opened meanwhile
        refreshViewdata();
    });
    tabs_.setOpenState(open);
    // tab_ starts at 0 because it is the index into the branches; the tab bar is given one more.
    tabs_.selectBtn(tab_ + 1);
    OffersController::refreshViewdata();
}

std::vector<Offer> RamadanShopController::offers() const
{
    std::vector<Offer> offers;
    const auto* const market = shopMgr().GetWorldShopInfo();
    // No market yet, or a tab beyond its branches: the list stays empty and whyEmpty decides what
    // is said.
    if (!market || tab_ >= market->shoplist_size())
        return offers;
    for (const auto& item : market->shoplist(tab_).shopitem()) {
        Offer offer = ShopOffers::offerOf(item, objectCateID::RAMADAN_SHOP_ITEM);
        // What is sold here has no name but that of its goods.
        offer.name = item.result_size() > 0 ? DescriptionLT::GetName(int(item.result(0).key())) : std::string{};
        // What is left of a common stock: 100 at most with 40 sold leaves 60.
        offer.left = textOf("all_sever_exchange_count", {{"count", item.limitdata().maxcount() - item.limitdata().count()}});
        offer.isOpen = offer.isOpen && item.canshop();
        // Replaces the function that came with the offer, since goods of the market are bought by
        // a request of their own, one piece at a time.
        offer.buy = [id = item.shopid()] {
            WaitingView::startWaiting();
            shopMgr().BuyWorlditem(id, 1);
        };
        offers.push_back(std::move(offer));
    }
    return offers;
}

// Before the market's data has come there is nothing to say yet; an empty list after that means it
// is over.
std::string RamadanShopController::whyEmpty() const
{
    return shopMgr().GetWorldShopInfo() ? textOf("newevent_over") : std::string{};
}
