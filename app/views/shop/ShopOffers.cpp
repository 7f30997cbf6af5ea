/*
 * Turns the items of a shop into offers for OfferCell. of finds the tab of an open shop and passes
 * each item to offerOf, which works out its name, price, old price and how many are left. The buy
 * action holds the shop's and the item's ids, not the item, so it doesn't depend on the item's
 * life.
 */
#include "app/views/shop/ShopOffers.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/overlay/WaitingView.h"

#include <algorithm>

namespace {

constexpr std::int64_t asGoodAsUnlimited = 999;

}

Offer ShopOffers::offerOf(const tutorial::ShopItemPB& item, int managerID)
{
    // A maximum of 5 with 3 bought leaves 2; with 6 bought it leaves 0, not -1.
    const std::int64_t left = std::max<std::int64_t>(0, item.limitdata().maxcount() - item.limitdata().count());
    Offer offer{.id = item.shopid(), .goods = gainsOf(item.result())};
    // An item without texts of its own is named after its first good. Without goods it keeps its
    // own id, as front() needs an element.
    const bool hasOwnName = DescriptionLT::hasTexts(offer.id) || offer.goods.empty();
    offer.name = DescriptionLT::GetName(hasOwnName ? offer.id : offer.goods.front().objectid);
    if (item.cond_size() > 0)
        offer.price = {int(item.cond(0).key()), item.cond(0).value()};
    // The old price counts only in the same currency, since OfferCell compares the bare amounts.
    if (item.oldcond_size() > 0 && item.oldcond(0).key() == offer.price.objectid)
        offer.oldPrice = item.oldcond(0).value();
    if (item.limitdata().maxcount() < asGoodAsUnlimited)
        offer.left = textOf("exchange_count", {{"count", left}});
    // An item without limit data is open whatever left says.
    offer.isOpen = left > 0 || !item.has_limitdata();
    offer.buy = [managerID, id = item.shopid()] {
        WaitingView::startWaiting();
        shopMgr().BuyInShop(managerID, id, 1);
    };
    return offer;
}

std::vector<Offer> ShopOffers::of(int managerID, int tab)
{
    std::vector<Offer> offers;
    const auto& shops = shopMgr();
    const auto* const tabs = shops.GetShopOpen(managerID) ? shops.GetShopInfo(managerID) : nullptr;
    // Without tabs the iterator is only a placeholder; tabs is tested first, so it is never
    // compared.
    if (const auto shelf = tabs ? tabs->find(tab) : decltype(tabs->end()){}; tabs && shelf != tabs->end())
        for (const auto& item : shelf->second)
            offers.push_back(offerOf(item, managerID));
    return offers;
}
