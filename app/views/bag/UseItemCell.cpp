/*
 * Gathers what the player owns and can buy of a category into ItemOffers, and shows one such offer
 * as a row with up to two buttons. offersOf() merges shop and bag, and offersInPlace() puts the
 * result into the order that the caller remembers. setData() writes the plain look first, then
 * showButtons() decides which callback lies behind which button, and showPrice() may overwrite
 * icon and count, so this order must stay. A tick keeps the remaining time current between two
 * calls.
 */
#include "app/views/bag/UseItemCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/logic/general/TextRules.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/bag/ItemActions.h"
#include "app/views/bag/SingleCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr float usualRow = 116;
constexpr float tallRow = 148;  // with two buttons

// What the item shop sells one kind of. It may lie on several shelves.
std::vector<ItemOffer> offersOfShop(int cate)
{
    std::vector<ItemOffer> offers;
    const auto* const shelves = shopMgr().GetShopInfo(objectCateID::SHOP_ITEM);
    if (!shelves)
        return offers;
    for (const auto& [tab, shelf] : *shelves)
        for (const auto& good : shelf) {
            // Only a good with exactly one result and at least one condition stands for its item;
            // bundles and goods without a price become item 0.
            const int item = good.result_size() == 1 && good.cond_size() > 0 ? int(good.result(0).key()) : 0;
            // An item that lies on several shelves is listed once, with the shop id and the price
            // of the first shelf that has it.
            if (ItemLibClassify::GetCateIDOID(item) == cate && !std::ranges::count(offers, item, &ItemOffer::item))
                offers.push_back({.item = item, .owned = 0, .shopID = good.shopid(), .price = good.cond(0).value()});
        }
    return offers;
}

} // namespace

// What he owns comes first, and of that what no shop sells; the rest stands as in the shop.
std::vector<ItemOffer> offersOf(int cate)
{
    // If the shop sells 5, 3, 8 and he owns 3 and 9, the partition gives 3, 5, 8, and 9 goes in
    // front: 9, 3, 5, 8.
    std::vector<ItemOffer> offers = offersOfShop(cate), special;
    for (const OwnedItem& owned : itemMgr().GetItemsByCateID(cate)) {
        const int item = owned.objectid.ObjectID;
        // Several stacks of an item that the shop sells add up in its one offer.
        if (const auto known = std::ranges::find(offers, item, &ItemOffer::item); known != offers.end())
            known->owned += std::int64_t(owned.count);
        else if (owned.count > 0)
            special.push_back({item, std::int64_t(owned.count)});
    }
    std::stable_partition(offers.begin(), offers.end(), [](const ItemOffer& offer) { return offer.owned > 0; });
    std::ranges::sort(special, {}, &ItemOffer::item);
    offers.insert(offers.begin(), special.begin(), special.end());
    return offers;
}

std::vector<ItemOffer> offersInPlace(int cate, std::vector<int>& places)
{
    std::vector<ItemOffer> offers = offersOf(cate);
    // The key is the index in places. An unknown item gets places.size(), thus lands behind all
    // known ones, and among those the stable sort keeps the order of offersOf(). With places 3, 5,
    // 8 and the last 3 used up, offersOf() may give 5, 3, 8, and this turns it back to 3, 5, 8.
    std::ranges::stable_sort(offers, {}, [&](const ItemOffer& offer) { return std::ranges::find(places, offer.item) - places.begin(); });
    // Only after the sort, which still reads the old places. Items no longer offered lose theirs.
    places.clear();
    for (const ItemOffer& offer : offers)
        places.push_back(offer.item);
    return offers;
}

UseItemCell::UseItemCell() : Row("shang_dian_huadong")
{
    bindNodes(*this,
              {{"panel", panel},
               {"icon", icon},
               {"lab_desc", lab_desc},
               {"lab_detail", lab_detail},
               {"lab_own", lab_own},
               {"lab_time", lab_time},
               {"lab_hint", lab_hint},
               {"btn_go", btn_go},
               {"btn_use", btn_use},
               {"btn_buy", btn_buy},
               {"lab_buy", lab_buy},
               {"lab_gold", lab_gold}});
    btn_use->setTitle(textOf("items_lab_use"));
    // The callbacks are looked up at the tap, so setData() can exchange them. Calling an empty one
    // would throw; showButtons() and showPrice() hide or disable the button for that case.
    btn_use->onTap([this] { use_(); });
    btn_buy->onTap([this] { take_(); });
    btn_go->onTap([this] { go_(); });
}

void UseItemCell::setData(const ItemOffer& offer)
{
    panel->setOpacity(offer.isGone ? 0 : 1);
    icon->setIconByOid(offer.item);
    lab_desc->setText(DescriptionLT::GetName(offer.item));
    lab_detail->setText(DescriptionLT::GetDes(offer.item));
    lab_own->setText(textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(offer.owned)}}));
    lab_own->setVisible(offer.owned > 0);
    btn_use->setTitle(offer.contents.empty() ? useTitle(offer.good ? offer.good : offer.item) : textOf("open"));
    showButtons(offer);
    timeInfo_ = offer.timeInfo;
    isPerishing_ = offer.isPerishing;
    tick_ = timeInfo_ ? scheduler().every(1s, [this] { showTime(); }) : engine::Listener{};
    // At once, or the label would show the time of the previous offer until the first tick.
    showTime();
    showContents(offer.contents);
}

void UseItemCell::showButtons(const ItemOffer& offer)
{
    const bool isBought = offer.isForSale || offer.owned == 0;
    take_ = offer.take;
    // With 5 owned and not for sale, btn_use runs take and btn_buy is hidden. With none owned, or
    // for sale as well, btn_buy runs take and btn_use appears only if the offer has a use of its
    // own.
    use_ = isBought ? offer.use : offer.take;
    // Only an owned item with nothing to do here is looked up for the place where it is used;
    // without one the general hint stands alone.
    const auto* const place = isBought || use_ ? nullptr : ItemUse::of(offer.item);
    go_ = place ? place->go : nullptr;

    lab_hint->setVisible(!isBought && !use_);
    lab_hint->setText(textOf(place ? place->hint : "items_hint_there"));
    btn_go->setVisible(static_cast<bool>(go_));
    btn_use->setVisible(static_cast<bool>(use_));
    functionCommon::setButtonLook(*btn_use, offer.fitsLess ? "button_slate_small" : "button_green_small");
    applyStyle(*btn_use, offer.fitsLess ? "button.beside" : "button.asked");
    functionCommon::setUsed(*btn_use, use_ && isUsedAtOnce(offer.item, offer.owned) ? offer.item : 0);
    btn_buy->setVisible(isBought);
    lab_buy->setVisible(isBought && offer.isUsedAtOnce);
    showPrice(offer);
    panel->setHeight(isBought && use_ ? tallRow : usualRow);
}

// What isn't paid in gold is made of its pieces.
void UseItemCell::showPrice(const ItemOffer& offer)
{
    const bool isGold = offer.currency == objectCateID::GOLD;
    const std::int64_t pieces = isGold ? 0 : playerMgr().GetGoodsCount(offer.currency);
    functionCommon::setPrice(*btn_buy, offer.currency, offer.asksHowMany ? 0 : offer.price, "lab_gold");
    // Missing gold doesn't disable the button, missing pieces do.
    btn_buy->setEnabled(take_ && (isGold || pieces >= offer.price));
    get("img_gold").setVisible(isGold);
    lab_buy->setText(textOf(isGold ? "items_lab_buy_and_use" : "lab_synthesis_use"));
    lab_gold->setText(isGold ? functionCommon::convertkDecimalStyle(offer.price) : std::to_string(pieces) + "/" + std::to_string(offer.price));
    // Past this line nothing is owned, so setData() has hidden lab_own, and it must be shown again
    // for the count of pieces.
    if (isGold || offer.owned > 0 || pieces >= offer.price)
        return;
    // Who reads "3/100" wants to know of what.
    icon->setIconByOid(offer.currency);
    lab_own->setVisible(true);
    lab_own->setText(valueText(DescriptionLT::GetName(offer.currency), functionCommon::convertkDecimalStyle(pieces)));
}

void UseItemCell::showTime()
{
    // The leading :: is needed because the node has an isRunning() of its own. timeInfo_ may be
    // null here, and once the time is over the label goes with the next tick.
    lab_time->setVisible(::isRunning(timeInfo_));
    if (::isRunning(timeInfo_))
        lab_time->setText(textOf(
            isPerishing_ ? "tip_time_item_tip" : "bonus_time_item_tip", {{"time", functionCommon::getTimeStringBySeconds(timeInfo_->remaining())}}));
}

void UseItemCell::showContents(const ResultList& contents)
{
    // Lines are rebuilt only for other contents, so setting the same offer again leaves the nodes
    // alone.
    if (contents == contents_)
        return;
    contents_ = contents;
    // lines_ is emptied before the nodes go, so it never keeps pointers to removed ones.
    for (Node* const line : std::exchange(lines_, {}))
        line->remove();
    for (const Result& result : contents)
        lines_.push_back(&add<SingleCell>(result.key, result.value));
}
