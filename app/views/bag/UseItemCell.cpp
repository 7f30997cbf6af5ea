#include "app/views/bag/UseItemCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/ResourceUseLayer.h"
#include "app/views/overlay/WaitingView.h"

#include <algorithm>

namespace {

constexpr std::int64_t mostAtOnce = 100;

// What the item shop sells one kind of. It may lie on several shelves.
std::vector<ItemOffer> offersOfShop(int cate)
{
    std::vector<ItemOffer> offers;
    const auto* const shelves = gModuleMgr.sharedMgr<ShopMgr>().GetShopInfo(objectCateID::SHOP_ITEM);
    if (!shelves)
        return offers;
    for (const auto& [tab, shelf] : *shelves)
        for (const auto& good : shelf) {
            const int item = good.result_size() == 1 && good.cond_size() > 0 ? int(good.result(0).key()) : 0;
            if (ItemLibClassify::GetCateIDOID(item) == cate && !std::ranges::count(offers, item, &ItemOffer::item))
                offers.push_back({.item = item, .owned = 0, .shopID = good.shopid(), .price = good.cond(0).value()});
        }
    return offers;
}

std::function<void(std::int64_t)> waiting(std::function<void(std::int64_t)> send)
{
    return [send = std::move(send)](std::int64_t count) {
        WaitingView::startWaiting();
        send(count);
    };
}

} // namespace

std::vector<ItemOffer> offersOf(int cate)
{
    std::vector<ItemOffer> offers = offersOfShop(cate);
    for (const OwnedItem& owned : gModuleMgr.sharedMgr<ItemMgr>().GetItemsByCateID(cate)) {
        const int item = owned.objectid.ObjectID;
        if (const auto known = std::ranges::find(offers, item, &ItemOffer::item); known != offers.end())
            known->owned += std::int64_t(owned.count);
        else if (owned.count > 0)
            offers.push_back({item, std::int64_t(owned.count)});
    }
    std::ranges::sort(offers, {}, &ItemOffer::item);
    return offers;
}

void useSome(int item, std::int64_t most, std::function<void(std::int64_t)> send)
{
    const auto owned = std::int64_t(gModuleMgr.sharedMgr<ItemMgr>().ownedCount({item, 0}));
    most = std::min({most, owned, mostAtOnce});
    if (most < 1)
        return;
    const auto use = waiting(std::move(send));
    if (most == 1)
        return use(1);
    functionCommon::addWidgetToCurWindow(
        std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{.id = item, .maxNum = most, .callback = use}));
}

void useFromBag(int item)
{
    useSome(item, mostAtOnce, [item](std::int64_t count) {
        const auto instances = gModuleMgr.sharedMgr<ItemMgr>().GetInstances(item);
        if (!instances.empty())
            gModuleMgr.sharedMgr<ItemCenter>().UseItem(item, instances.front().objectid.PrivateID, count);
    });
}

void buySome(const ItemOffer& offer, std::int64_t most, std::function<void(std::int64_t)> send)
{
    const std::int64_t gold = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::GOLD);
    const std::int64_t affordable = offer.price > 0 ? gold / offer.price : most;
    if (affordable == 0)
        return ErrHandle::Handle(ErrDefine::Err_Shop_Cond);
    functionCommon::addWidgetToCurWindow(std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{
        .isUse = false, .id = offer.item, .maxNum = std::min({most, affordable, mostAtOnce}), .callback = waiting(std::move(send))}));
}

UseItemCell::UseItemCell() : Row("shang_dian_huadong")
{
    bindNodes(*this, {{"icon", icon}, {"lab_desc", lab_desc}, {"lab_detail", lab_detail}, {"lab_own", lab_own}, {"btn_use", btn_use},
                      {"btn_buy", btn_buy}, {"lab_buy", lab_buy}, {"lab_gold", lab_gold}});
    btn_use->setTitle(textOf("items_lab_use"));
    for (Button* const button : {btn_use, btn_buy})
        button->onTap([this] { take_(); });
}

void UseItemCell::setData(const ItemOffer& offer)
{
    take_ = offer.take;
    icon->setIconByOid(offer.item);
    lab_desc->setText(DescriptionLT::GetName(offer.item));
    lab_detail->setText(DescriptionLT::GetDes(offer.item));
    lab_own->setText(textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(offer.owned)}}));
    lab_gold->setText(functionCommon::convertkDecimalStyle(offer.price));
    lab_buy->setText(textOf(offer.isUsedAtOnce ? "items_lab_buy_and_use" : "items_lab_buy"));
    btn_use->setEnabled(static_cast<bool>(offer.take));
    const bool isUsed = offer.owned > 0 && !offer.isForSale;
    lab_own->setVisible(offer.owned > 0);
    btn_use->setVisible(isUsed);
    btn_buy->setVisible(!isUsed);
    lab_buy->setVisible(!isUsed);
}
