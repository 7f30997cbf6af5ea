/*
 * Lists the castle gifts that are not used up yet, each open from its castle level on. refresh
 * builds the whole list anew from the shop's items and the city's castle level, once at the start
 * and again when either manager reports a change. Of the shop's events, only those for this shop
 * count.
 */
#include "app/views/shop/LVGiftLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/OfferCell.h"
#include "engine/layout/Layout.h"

namespace {

constexpr int gifts = objectCateID::CITY_LV_REWARD_SHOP_ITEM;

const MakerOf<CastleGiftsWish> page{[](const CastleGiftsWish&) { return std::make_unique<LVGiftLayer>(); }};

}

LVGiftLayer::LVGiftLayer()
{
    addChild(loadLayout("castle_gifts"));
    bindNodes(*this, {{"list", list}});
    keep(shopMgr().addModuleEventListener([this](const ShopEvent& event) {
        if (event.managerID == gifts)
            refresh();
    }));
    keep(cityMgr().addModuleEventListener([this] { refresh(); }));
    refresh();
}

void LVGiftLayer::refresh()
{
    std::vector<Offer> offers;
    const int castle = cityMgr().GetBuildCastleLv();
    const auto* const tabs = shopMgr().GetShopInfo(gifts);
    // Without shop data or a tab 0 the list is still shown, with no offers in it.
    if (tabs && tabs->contains(0))
        for (const auto& gift : tabs->at(0)) {
            // A gift taken once of a maximum of one is left out.
            if (gift.limitdata().count() >= gift.limitdata().maxcount())
                continue;
            // The first condition's value is the level needed, or 1 if there is none. With a
            // castle at 5, a gift for 6 is listed but can't be tapped.
            const std::int64_t level = gift.cond_size() > 0 ? gift.cond(0).value() : 1;
            // No price is given, so OfferCell treats the gift as free and puts act on its button.
            offers.push_back(
                {.id = gift.shopid(),
                 .name = DescriptionLT::GetName(gift.shopid()),
                 .goods = gainsOf(gift.result()),
                 .left = textOf("recharge_lv", {{"lv", level}}),
                 .act = textOf("bonus_get_reward"),
                 .isOpen = castle >= level,
                 .buy = [id = gift.shopid()] {
                     WaitingView::startWaiting();
                     shopMgr().BuyInShop(gifts, id, 1);
                 }});
        }
    list->show<OfferCell>(std::move(offers));
}
