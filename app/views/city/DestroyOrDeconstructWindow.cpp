/*
 * Lets the player demolish a building at once with a charge, or over time without one. The
 * constructor fills the fixed texts and listens for changes of the charges; UpdateInfo rewrites
 * whatever depends on their number. Both ways end in DemolishBuilding with their own mode, after
 * which the window closes and the main screen returns.
 */
#include "app/views/city/DestroyOrDeconstructWindow.h"

#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

namespace {

// The charge has two ids: this one counts what the player owns and names the icon, the next one is
// its entry in the shop.
constexpr int demolitionCharge = 102021;
constexpr int chargeInShop = 120033;

// Enters the window in the list of screens during static initialisation, with a farm as its
// example building.
const ListedScreens destroyOrDeconstruct{[](ScreenList& list) {
    list.add<DestroyOrDeconstructWindow>("DestroyOrDeconstructWindow", [] {
        return std::make_unique<DestroyOrDeconstructWindow>(ObjectId{Build_Cate::Build_Farm, 1});
    });
}};

std::int64_t ownedCharges()
{
    return playerMgr().GetGoodsCount(demolitionCharge);
}

std::chrono::seconds deconstructTime(ObjectId building)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return {};
    // The table gives the time for the building's present level; GetRealTime then adapts it to the
    // city. Without a city the time is zero.
    const int lv = BuildingLogic::GetBuildingInfo(*city, building).level;
    return BuildingLogic::GetRealTime(*city, std::chrono::seconds{BuildLT::GetDeconstructTime(building.ObjectID, lv)});
}

} // namespace

DestroyOrDeconstructWindow::DestroyOrDeconstructWindow(ObjectId building) : WindowBase(textOf("de_title"), "Medium"), building_(building)
{
    constexpr float bothWays = 420;
    view().addChild(loadLayout("chai_chu_tan_chuang"));
    fitTo(bothWays);
    const auto write = [this](std::string_view label, std::string text) { get<Label>(label).setText(std::move(text)); };
    write("lab_title_1", textOf("de_destroy"));
    write("lab_title_2", textOf("de_deconstruct"));
    write("lab_free", textOf("de_free"));
    write("lab_desc_1", textOf("de_desc_destroy"));
    write("lab_desc_2", textOf("de_desc_deconstruct"));
    write("lab_use", textOf("de_deconstruct"));
    write("lab_time", functionCommon::getTimeStringBySeconds(deconstructTime(building).count()));
    get<Image>("img_icon_1").setPicture(std::to_string(demolitionCharge));
    get<Image>("img_icon_2").setPicture("img_pullDownBuild");
    get("btn_destroy").onTap([this] { btnDestroyCallBack(); });
    get("btn_deconstruct").onTap([this] { btnDeconstructCallBack(); });

    keep(playerMgr().addObjectIDEventListener(demolitionCharge, 0, [this] { UpdateInfo(); }));
    // The listener reports later changes, so the first state has to be written here.
    UpdateInfo();
}

void DestroyOrDeconstructWindow::UpdateInfo()
{
    const std::int64_t owned = ownedCharges();
    get<Label>("lab_own").setText(textOf("troop_lab_own", {{"value", owned}}));
    get<Label>("lab_buy").setText(textOf(owned > 0 ? "items_lab_use" : "items_lab_buy"));
    get("img_num_bg1").setVisible(owned == 0);
    // With a charge in hand the button shows 0 gold, otherwise the price from the shop's table. If
    // the table has no such entry, the price on the button stays as it was.
    if (const PairList* const price = ShopLT::GetCond(ShopID{objectCateID::SHOP_ITEM}, GoodID{chargeInShop}))
        functionCommon::setPrice(get("btn_destroy"), objectCateID::GOLD, owned > 0 ? 0 : std::int64_t(price->value(objectCateID::GOLD)));
}

// Without a charge the first tap buys one; the next one uses it.
void DestroyOrDeconstructWindow::btnDestroyCallBack()
{
    // This tap demolishes nothing: it sends the purchase, marks the button as waiting and leaves
    // the window open. When the charge arrives, UpdateInfo turns the button from buying to using.
    if (ownedCharges() == 0) {
        WaitingView::startWaiting(&get("btn_destroy"));
        shopMgr().BuyInShop(objectCateID::SHOP_ITEM, chargeInShop, 1);
        return;
    }
    // building_ is read before closeWindow and no member is used after it, so the order holds even
    // if closing destroys the window.
    cityMgr().DemolishBuilding(building_, ProductionMode::PM_Instant);
    closeWindow();
    functionCommon::popToMain();
}

void DestroyOrDeconstructWindow::btnDeconstructCallBack()
{
    cityMgr().DemolishBuilding(building_, ProductionMode::PM_Resources);
    closeWindow();
    functionCommon::popToMain();
}
