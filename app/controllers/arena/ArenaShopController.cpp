/*
 * Sells goods for arena coins and lets the player pay to have them renewed. The constructor builds
 * the layout and binds its nodes; viewDidLoad then subscribes to the shop, the arena, the coin
 * count and a one-second timer, and asks for the data. Shop and coin events lead to refresh, which
 * turns the shelf into offers for the list, while arena events and the timer touch only the texts
 * and the refresh button. Purchases and renewals just send requests, and the screen changes when
 * the managers report back.
 */
#include "app/controllers/arena/ArenaShopController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/alliance/AllianceShopBuyLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>
#include <chrono>

namespace {

// The arena's shop button opens this screen by the same string, so the two have to stay alike.
const ListedScreens arenaShop{[](ScreenList& list) { list.add<ArenaShopController>("ArenaShopController"); }};

constexpr int shop = objectCateID::SHOP_ARENA;

std::int64_t coins()
{
    return playerMgr().GetGoodsCount(objectCateID::Arena_Money);
}

// Only the first condition counts as the price; a good without conditions costs 0.
std::int64_t priceOf(const tutorial::ShopItemPB& good)
{
    return good.cond().empty() ? 0 : good.cond(0).value();
}

// With a maximum of 10 and a count of 3, 7 are left; a count above the maximum gives 0, not a
// negative number.
std::int64_t leftOf(const tutorial::ShopItemPB& good)
{
    return std::max<std::int64_t>(0, std::int64_t(good.limitdata().maxcount()) - good.limitdata().count());
}

// What no store can hold any more isn't paid for.
void buy(int good, int object, std::int64_t count)
{
    static constexpr std::array resources{objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE};
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const auto stored =
        city && std::ranges::count(resources, object) ? BuildingLogic::GetResourceInfo(*city, object) : BuildingLogic::ResourceInfo{1, 0, 0};
    // A store counts as full from equality on: 5000 of 5000 is refused, 4999 still goes through,
    // however much the purchase brings.
    if (stored.TotalCapacity <= stored.TotalOwn)
        return ErrHandle::PopupTip({.content = textOf("tip_error_capacity_isfull", {{"name", DescriptionLT::GetName(object)}})});
    shopMgr().BuyInShop(shop, good, count);
}

ShopOffer offerOf(const tutorial::ShopItemPB& good)
{
    const int object = good.result().empty() ? 0 : int(good.result(0).key());
    // The purchase holds copies of the id and the object, so it doesn't depend on the message,
    // which new shop data may replace.
    return {.good = good.shopid(),
            .object = object,
            .price = priceOf(good),
            .currency = objectCateID::Arena_Money,
            .amount = good.result().empty() ? 1 : std::int64_t(good.result(0).value()),
            .most = leftOf(good),
            .left = leftOf(good),
            .buy = [id = good.shopid(), object](std::int64_t count) { buy(id, object, count); }};
}

}

ArenaShopController::ArenaShopController()
{
    title = textOf("arena_shop_title");
    setHorizon("horizon_camp");
    addChild(loadLayout("arena_shop"));
    bindNodes(*this, {{"list", list}, {"lab_money", lab_money}, {"lab_time", lab_time}, {"btn_refresh", btn_refresh}});
    list->setColumns(3);
    btn_refresh->onTap([this] { renew(); });
}

void ArenaShopController::viewDidLoad()
{
    auto& shops = shopMgr();
    keep(shops.addModuleEventListener([this](const ShopEvent& event) {
        if (event.managerID == shop)
            refresh();
    }));
    keep(arenaMgr().addModuleEventListener([this](const ArenaEvent&) { refreshTime(); }));
    // Prices that one can't pay are red.
    keep(playerMgr().addObjectIDEventListener(objectCateID::Arena_Money, 0, [this] { refresh(); }));
    keep(scheduler().every(std::chrono::seconds{1}, [this] { refreshTime(); }));
    // Asked for after the listeners are in place, so that no answer goes unheard.
    shops.ReqShopInfo(shop);
    if (auto& arena = arenaMgr(); !arena.isArenaBaseDataReady().baseData)
        arena.ReqArenaBaseDataMgr();  // it knows the price of new goods
    refresh();
}

void ArenaShopController::refresh()
{
    const auto* const shelf = shopMgr().GetShopInfo(shop);
    constexpr int goods = 1;  // the only tab
    // Without a shelf, tab is an empty iterator that may not be compared; testing shelf first
    // prevents that. If the tab is missing, the list stays as it is.
    if (const auto tab = shelf ? shelf->find(goods) : decltype(shelf->end()){}; shelf && tab != shelf->end()) {
        std::vector<ShopOffer> offers;
        std::ranges::transform(tab->second, std::back_inserter(offers), offerOf);
        list->show<AllianceShopCell>(std::move(offers));
    }
    refreshTime();
}

void ArenaShopController::refreshTime()
{
    const auto& arena = arenaMgr();
    lab_money->setText(functionCommon::convertkDecimalStyle(coins()));
    lab_time->setText(textOf("arena_shop_time", {{"time", functionCommon::getTimeStringBySeconds(arena.refreshShopTime())}}));
    functionCommon::setPrice(*btn_refresh, objectCateID::Arena_Money, arena.refreshShopcond());
    // The button works only with a positive price, so a price of 0 can't be used to renew for
    // nothing.
    btn_refresh->setEnabled(arena.refreshShopcond() > 0);
}

void ArenaShopController::renew()
{
    const auto& arena = arenaMgr();
    if (coins() < arena.refreshShopcond())
        return ErrHandle::PopupTip({.content = textOf("arena_shop_no_money")});
    WaitingView::startWaiting();
    arena.ReqArenaRefreShop();
}
