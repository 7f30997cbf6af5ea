#include "app/controllers/arena/ArenaShopController.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/ResourceUseLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <chrono>

namespace {

const ListedScreens listed{[](ScreenList& list) { list.add<ArenaShopController>("ArenaShopController"); }};

constexpr int shop = objectCateID::SHOP_ARENA;

std::int64_t coins()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::Arena_Money);
}

std::int64_t priceOf(const tutorial::ShopItemPB& good)
{
    return good.cond().empty() ? 0 : good.cond(0).value();
}

std::int64_t leftOf(const tutorial::ShopItemPB& good)
{
    return std::max<std::int64_t>(0, std::int64_t(good.limitdata().maxcount()) - good.limitdata().count());
}

}

ArenaShopController::ArenaShopController()
{
    title = textOf("arena_shop_title");
    addChild(loadLayout("arena_shop"));
    bindNodes(*this, {{"list", list}, {"lab_money", lab_money}, {"lab_time", lab_time}, {"btn_refresh", btn_refresh}});
    list->setColumns(3);
    btn_refresh->onTap([this] { renew(); });
}

void ArenaShopController::viewDidLoad()
{
    auto& shops = gModuleMgr.sharedMgr<ShopMgr>();
    keep(shops.addModuleEventListener([this](const ShopEvent& event) {
        if (event.managerID == shop)
            refresh();
    }));
    keep(gModuleMgr.sharedMgr<ArenaMgr>().addModuleEventListener([this](const ArenaEvent&) { refreshTime(); }));
    keep(scheduler().every(std::chrono::seconds{1}, [this] { refreshTime(); }));
    shops.ReqShopInfo(shop);
    if (auto& arena = gModuleMgr.sharedMgr<ArenaMgr>(); !arena.isArenaBaseDataReady().baseData)
        arena.ReqArenaBaseDataMgr();  // it knows the price of new goods
    refresh();
}

void ArenaShopController::refresh()
{
    const auto* const shelf = gModuleMgr.sharedMgr<ShopMgr>().GetShopInfo(shop);
    constexpr int goods = 1;  // the only tab
    if (const auto tab = shelf ? shelf->find(goods) : decltype(shelf->end()){}; shelf && tab != shelf->end())
        list->show<ArenaShopCell>(tab->second);
    refreshTime();
}

void ArenaShopController::refreshTime()
{
    const auto& arena = gModuleMgr.sharedMgr<ArenaMgr>();
    lab_money->setText(functionCommon::convertkDecimalStyle(coins()));
    lab_time->setText(textOf("arena_shop_time", {{"time", functionCommon::getTimeStringBySeconds(arena.refreshShopTime())}}));
    btn_refresh->setTitle(std::to_string(arena.refreshShopcond()));
    btn_refresh->setEnabled(arena.refreshShopcond() > 0);
}

void ArenaShopController::renew()
{
    const auto& arena = gModuleMgr.sharedMgr<ArenaMgr>();
    if (coins() < arena.refreshShopcond())
        return ErrHandle::PopupTip({.content = textOf("arena_shop_no_money")});
    WaitingView::startWaiting();
    arena.ReqArenaRefreShop();
}

ArenaShopCell::ArenaShopCell() : Row("arena_shop_cell")
{
    icon = &get("panel_icon").add<PveEquipCell>(110.0f);
    icon->setPlacement({.middleX = true, .middleY = true});
    onTap([this] { buy(); });
}

void ArenaShopCell::setData(const tutorial::ShopItemPB& good)
{
    good_ = good;
    const int object = good.result().empty() ? 0 : int(good.result(0).key());
    icon->refreshData({.objectID = {object, 0}});
    icon->setTouchable(false);
    get<Label>("lab_name").setText(DescriptionLT::GetName(object));
    auto& lab_price = get<Label>("lab_price");
    lab_price.setText(functionCommon::convertkDecimalStyle(priceOf(good)));
    applyStyle(lab_price, coins() < priceOf(good) ? "label.missing" : "label.count");
    auto& lab_left = get<Label>("lab_left");
    lab_left.setText(std::to_string(leftOf(good)));
    applyStyle(lab_left, leftOf(good) > 0 ? "label.count" : "label.missing");
}

void ArenaShopCell::buy() const
{
    const std::int64_t most = std::min(leftOf(good_), priceOf(good_) > 0 ? coins() / priceOf(good_) : leftOf(good_));
    if (most <= 0)
        return ErrHandle::PopupTip({.content = textOf(leftOf(good_) > 0 ? "arena_shop_no_money" : "lab_tip_max_buy")});
    const auto buy = [id = good_.shopid()](std::int64_t count) {
        WaitingView::startWaiting();
        gModuleMgr.sharedMgr<ShopMgr>().BuyInShop(shop, id, count);
    };
    functionCommon::addWidgetToCurWindow(std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{.isUse = false,
                                                                                                    .id = int(good_.result(0).key()),
                                                                                                    .maxNum = most,
                                                                                                    .price = priceOf(good_),
                                                                                                    .currency = objectCateID::Arena_Money,
                                                                                                    .callback = buy}));
}
