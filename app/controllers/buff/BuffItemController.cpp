/*
 * Lists the items that give one kind of bonus, to be used or bought. The addition given to the
 * constructor decides where they come from: the harvest kinds are looked up in the bag, the others
 * in the shop's table. Both ways end in the same ItemOffer, which carries its own action for the
 * tap. Notices from the bag and from the running bonuses lead back to refresh(), which builds the
 * offers anew.
 */
#include "app/controllers/buff/BuffItemController.h"

#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/buff/CityLookController.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/buff/BuffShopCell.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

// The city's look has a screen of its own. Whoever wishes for an addition needn't know that, as
// the choice is made here.
const MakerOf<AdditionWish, UIViewController> raised{[](const AdditionWish& wish) -> std::unique_ptr<UIViewController> {
    if (wish.addition == PropertyAdditionID::CityAppearance)
        return std::make_unique<CityLookController>();
    return std::make_unique<BuffItemController>(wish.addition);
}};
// Two names for one class: the first opens it with goods from the shop, the second with a harvest
// bonus and so with the bag's items.
const ListedScreens buffItem{[](ScreenList& list) {
    list.add<BuffItemController>("BuffItemController", [] { return std::make_unique<BuffItemController>(PropertyAdditionID::TroopAttackBuff); });
    list.add<BuffItemController>("BuffResourcesController", [] { return std::make_unique<BuffItemController>(PropertyAdditionID::FoodProduction); });
}};

// Chooses the texts and the alliance panel in the constructor and the source of the offers in
// refresh(). An addition that joins this list changes all of them at once, and then needs a text
// "buff_add_" with its number.
bool isForHarvest(int addition)
{
    using namespace PropertyAdditionID;
    return addition == FoodProduction || addition == WoodProduction || addition == StoneProduction || addition == OreProduction ||
           addition == SliverProduction;
}

}

BuffItemController::BuffItemController(int addition) : addition_(addition)
{
    const std::string id = std::to_string(addition);
    title = textOf("buff_name_" + id);
    addChild(loadLayout("buff_items"));
    bindNodes(*this, {{"place", place}, {"list", list}, {"panel_alliance", panel_alliance}});
    // An addition that buffKinds() doesn't hold leaves the place without a house.
    if (const auto kind = std::ranges::find(buffKinds(), addition, &BuffKind::addition); kind != buffKinds().end())
        place->showObject(kind->house, kind->picture);
    panel_alliance->setVisible(isForHarvest(addition));
    if (isForHarvest(addition)) {
        get<Label>("lab_desc").setText(textOf("buff_res_desc1", {{"name", title}, {"add", textOf("buff_add_" + id)}}));
        get<Label>("lab_more").setText(textOf("buff_res_desc2", {{"name", title}}));
        // Membership is asked at the tap, so joining or leaving an alliance while the screen is
        // open counts. An id of 0 means none.
        get<Button>("btn_alliance").onTap([] {
            if (ownAlliance::id() != 0)
                functionCommon::openListed("AllianceShopListController");
            else
                generalUtil::jumpToAlliance();
        });
    } else {
        get<Label>("lab_desc").setText(textOf("buff_desc_" + id));
    }
}

void BuffItemController::viewDidLoad()
{
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    redrawOn(buffMgr());
    refresh();
}

void BuffItemController::refresh()
{
    constexpr float heightOfOffer = 124;
    std::vector<ItemOffer> offers = isForHarvest(addition_) ? owned() : offered();
    // Three offers ask for 372 in height. The size has to be read before the next line moves the
    // offers away.
    place->shareRoom(*list, heightOfOffer * float(offers.size()), heightOfOffer);
    list->show<UseItemCell>(std::move(offers));
}

std::vector<ItemOffer> BuffItemController::offered() const
{
    std::vector<ItemOffer> offers;
    // Null means that nothing is sold for this addition, and gives an empty list. Only pointers
    // are copied here; the rows stay where they are.
    const auto* const goods = ShopLT::GetBuffShopItemList(addition_);
    for (const ShopRow* const good : goods ? *goods : std::vector<const ShopRow*>{}) {
        // Just the first result and the first condition count, so a row must have at least one of
        // each.
        const int item = good->Result.front().key;
        const Pair& price = good->Cond.front();
        ItemOffer offer{.item = item,
                        .owned = playerMgr().GetGoodsCount(item),
                        .shopID = good->Index,
                        .price = std::int64_t(price.value),
                        .currency = price.key,
                        .timeInfo = timeOfBonus(item)};
        // What lies in the bag is used before anything is bought. The actions run long after this
        // loop, so they capture the number or the row's pointer and not the local offer.
        if (offer.owned > 0)
            offer.take = [item] { useFromBag({item, 0}); };
        else
            offer.take = [good] { buyAndUse(*good); };
        offers.push_back(std::move(offer));
    }
    return offers;
}

std::vector<ItemOffer> BuffItemController::owned() const
{
    std::vector<ItemOffer> offers;
    for (const OwnedItem& owned : itemMgr().GetItemsByCateID(objectCateID::BUFF_ITEM)) {
        const int item = owned.objectid.ObjectID;
        const ResultList* const result = ObjectLT::GetResult(item);
        // The first result alone tells which bonus an item belongs to. It is read last, after the
        // count and isUsedFromBag() have let the item through.
        if (owned.count > 0 && isUsedFromBag(item) && result->front().key == addition_)
            offers.push_back({.item = item,
                              .owned = std::int64_t(owned.count),
                              .take = [object = owned.objectid] { useFromBag(object); },
                              .timeInfo = timeOfBonus(item)});
    }
    return offers;
}

void buyAndUse(const ShopRow& good)
{
    // Checked before the question, so nobody confirms what he can't pay: with 300 owned and a
    // price of 500 it ends here with the error.
    if (playerMgr().GetGoodsCount(good.Cond.front().key) < good.Cond.front().value)
        return ErrHandle::Handle(ErrDefine::Err_Shop_Cond);
    // The index is copied because the answer may come after this function has returned.
    askBeforeCover(good.Result.front().key, [shopID = good.Index] {
        WaitingView::startWaiting();
        shopMgr().BuyInShop(objectCateID::SHOP_ITEM, shopID, 1, ShopMgr::Then::Use);
    });
}
