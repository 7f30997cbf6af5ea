/*
 * Fills one list either with what the player owns or with the goods of the item shop, one shelf at
 * a time. shopType holds the side and itemType the shelf; a tap on a tab writes them, and
 * addItemCell then builds the whole list anew from bagItems or shopItems. Notices from the item
 * centre and events of this shop lead to the same addItemCell. The constructor binds the shelf
 * bars and the list, which has to happen before viewDidLoad gives them titles and callbacks.
 */
#include "app/controllers/bag/ShopBagviewController.h"

#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/shop/ShopLogic.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/bag/SingleCell.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/city/BuildingPlace.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <map>

namespace {

const ListedScreens shopBagview{[](ScreenList& list) { list.add<ShopBagviewController>("ShopBagviewController"); }};

// What lies on which shelf of the bag.
const std::map<int, std::vector<int>> categories{
    {DetailTabs::Special_S, {1004, 2604, 2623, 1012}},
    {DetailTabs::ResChest_S,
     {objectCateID::GOLD_PACKAGE, objectCateID::FOOD_PACKAGE, objectCateID::WOOD_PACKAGE, objectCateID::STONE_PACKAGE, objectCateID::ORE_PACKAGE,
      objectCateID::SLIVER_PACKAGE, objectCateID::CASINO_TOKEN_PACKAGE}},
    {DetailTabs::SpeedUp_S, {objectCateID::SEEP_UP_ITEM, objectCateID::EXPEDITION_ITEM}},
    {DetailTabs::Treasure_S, {objectCateID::ANOTHER_PACKAGE, objectCateID::ALLIANCE_GIFT_PACKAGE}}};

} // namespace

ShopBagviewController::ShopBagviewController(int shopType) : shopType(shopType), itemType(DetailTabs::Special_S)
{
    title = textOf("items_proptitle");
    setHorizon("place_market");
    addChild(loadLayout("shop_bag")).get<BuildingPlace>("place").show(ObjectId{Build_Cate::Build_Storehouse, 1});
    bindNodes(*this, {{"list", list}, {"bag_shelves", bagShelves_}, {"shop_shelves", shopShelves_}});
    sides_ = &add<TabBar>(TabBarKind{.tags = {Bag, Shop}, .drawsSelection = true});
    sides_->setName("sides");
}

void ShopBagviewController::viewDidLoad()
{
    // Both shelf bars share this. Tabs count from 1 and shelves from Special_S, so tab 1 gives
    // Special_S itself and tab 3 gives Special_S + 2.
    const auto chosen = [this](int shelf) {
        itemType = DetailTabs::Special_S + shelf - 1;
        // Must come before addItemCell, which hands the new rows to emptyPlaces_: what it
        // remembers belongs to the shelf that is being left.
        emptyPlaces_.forget();
        addItemCell();
        list->scrollToStart();
    };
    // The titles follow the order of the tags given in the constructor, so the listener gets a
    // Side, not a position.
    sides_->setTitle({textOf("items_bag"), textOf("items_shop")}, [this](int side) { twoBtnListener(side); });
    bagShelves_->setTitle({textOf("items_type_special"), textOf("items_type_resource"), textOf("items_type_speedup"), textOf("items_type_treasure")},
                          chosen);
    shopShelves_->setTitle({textOf("items_type_special"), textOf("items_type_resource"), textOf("items_type_speedup"), textOf("items_type_war"),
                            textOf("items_type_treasure")},
                           chosen);
    // Whichever item the notice names, the list is rebuilt. There is no scrollToStart here,
    // because the player is still on the same shelf.
    keep(itemCenter().NOTICED.connect([this](ObjectId) { addItemCell(); }));
    keep(shopMgr().addModuleEventListener([this](const ShopEvent& event) {
        if (event.managerID == objectCateID::SHOP_ITEM)
            addItemCell();
    }));
    // The tab is only marked here; the call below does the first filling.
    sides_->switchTab(shopType, TabBar::Quietly);
    twoBtnListener(shopType);
}

void ShopBagviewController::twoBtnListener(int side)
{
    shopType = side;
    emptyPlaces_.forget();
    // The other side begins at its first shelf, so itemType and the tab picked below have to
    // agree. Both are set before addItemCell reads them.
    itemType = DetailTabs::Special_S;
    bagShelves_->setVisible(side == Bag);
    shopShelves_->setVisible(side == Shop);
    (side == Bag ? bagShelves_ : shopShelves_)->switchTab(1, TabBar::Quietly);
    addItemCell();
    list->scrollToStart();
}

void ShopBagviewController::addItemCell()
{
    std::vector<ItemOffer> items = shopType == Bag ? bagItems() : shopItems();
    // Runs before the rows are counted, so lab_none and the heights below go by the list as keep
    // leaves it.
    emptyPlaces_.keep(items);
    get("lab_none").setVisible(items.empty());
    constexpr float heightOfItem = 124, heightOfContent = 52;
    std::size_t contents = 0;
    for (const ItemOffer& item : items)
        contents += item.contents.size();
    // Three offers with 2, 0 and 1 contents move the start down by 3 * 52 = 156. The shop passes
    // no rows at all.
    get<BuildingPlace>("place").beginBelow(
        list->placement()->top + heightOfContent * float(contents), heightOfItem, shopType == Bag ? items.size() : 0);
    // The items are moved away here, so whatever counts them has to stand above.
    list->show<UseItemCell>(std::move(items));
}

std::vector<ItemOffer> ShopBagviewController::bagItems() const
{
    std::vector<ItemOffer> items;
    // A shelf that isn't in the table falls back to an empty list and shows nothing.
    for (const int cate : lookUp(categories, itemType, {}))
        for (const OwnedItem& owned : itemMgr().GetItemsByCateID(cate)) {
            const int item = owned.objectid.ObjectID;
            if (owned.count <= 0)
                continue;
            // A time of the item's own makes it perishing. Without one the row shows what
            // timeOfBonus gives, and isn't marked as perishing.
            ItemOffer offer{.item = item,
                            .owned = std::int64_t(owned.count),
                            .timeInfo = owned.timeInfo ? owned.timeInfo : timeOfBonus(item),
                            .isPerishing = owned.timeInfo != nullptr};
            if (isUsedFromBag(item)) {
                // The whole objectid is kept, not just its number, so the tap uses this very
                // entry. Items that aren't used from the bag keep an empty take.
                offer.take = [object = owned.objectid] { useFromBag(object); };
                // What a bonus brings is no thing.
                if (const ResultList* const result = ObjectLT::GetNeedTime(item) ? nullptr : ObjectLT::GetResult(item))
                    offer.contents = SingleCell::sure(*result);
            }
            items.push_back(std::move(offer));
        }
    return items;
}

std::vector<ItemOffer> ShopBagviewController::shopItems() const
{
    std::vector<ItemOffer> items;
    const auto* const shelves = shopMgr().GetShopInfo(objectCateID::SHOP_ITEM);
    const auto* const shelf = shelves ? lookUp(*shelves, itemType) : nullptr;
    // Either the shop itself or this shelf in it may be missing; both end in an empty list.
    if (!shelf)
        return items;
    for (const auto& good : *shelf) {
        const int shopID = good.shopid();
        const auto own = ShopLogic::GetOwnStateInfo(shopID, objectCateID::SHOP_ITEM);
        ItemOffer offer{.item = shopID,
                        .owned = own ? own->Count : 0,
                        .shopID = shopID,
                        .price = good.cond_size() > 0 ? good.cond(0).value() : 0,
                        .isUsedAtOnce = false,
                        .isForSale = true,
                        .asksHowMany = true};
        // The offer is copied as it stands here, so the copy lacks the use, time and contents that
        // are set below. A reference would dangle once the offer has moved into the list.
        offer.take = [offer] {
            constexpr std::int64_t many = 100;
            buySome(offer, many, [shopID = offer.shopID](std::int64_t count) { shopMgr().BuyInShop(objectCateID::SHOP_ITEM, shopID, count); });
        };
        // Only a good that the player already has can also be used from its row. item holds the
        // shop's number, so the object's number travels in good.
        if (own && own->Count > 0 && isUsedFromBag(own->ObjectID)) {
            offer.good = own->ObjectID;
            offer.use = [item = own->ObjectID] { useFromBag({item, 0}); };
            offer.timeInfo = timeOfBonus(own->ObjectID);
        }
        if (const ResultList* const result = ShopLT::GetResult(ShopID{objectCateID::SHOP_ITEM}, GoodID{shopID}))
            offer.contents = SingleCell::sure(*result);
        items.push_back(std::move(offer));
    }
    return items;
}
