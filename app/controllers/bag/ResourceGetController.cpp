/*
 * Shows one resource at a time, with the packages that hold it, the shop's offers and a tab for
 * each entry of kinds. resource_ decides what is listed; the constructor checks it and a tap on a
 * tab changes it, after which addItemCell builds the list again. Item events also lead to
 * addItemCell, changed amounts only rewrite the tabs' titles, and refreshViewdata fills the
 * recharge offer. A tap on an offer uses an owned package first and otherwise buys for immediate
 * use.
 */
#include "app/controllers/bag/ResourceGetController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/recharge/FirstPayCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>
#include <limits>

namespace {

struct Kind {
    int resource;
    int package;  // the category of what holds it
    std::string_view picture;
};
// The order is that of the tabs, and the amounts in refreshPlayerProperty follow it. A resource
// that isn't listed here can't be chosen.
constexpr std::array kinds{
    Kind{objectCateID::STONE, objectCateID::STONE_PACKAGE, "resource_stone"}, Kind{objectCateID::WOOD, objectCateID::WOOD_PACKAGE, "resource_wood"},
    Kind{objectCateID::ORE, objectCateID::ORE_PACKAGE, "resource_ore"}, Kind{objectCateID::FOOD, objectCateID::FOOD_PACKAGE, "resource_food"},
    Kind{objectCateID::SILVER, objectCateID::SLIVER_PACKAGE, "resource_silver"}};

const MakerOf<ResourceWish, UIViewController> resourceShop{[](const ResourceWish& wish) {
    return std::make_unique<ResourceGetController>(wish.resource);
}};
const ListedScreens resourceGet{[](ScreenList& list) {
    list.add<ResourceGetController>("ResourceGetController", [] { return std::make_unique<ResourceGetController>(objectCateID::FOOD); });
}};

// Any number: the player decides.
constexpr auto noLimit = std::numeric_limits<std::int64_t>::max();

// The main screen shows food in red while the army eats up the store. Long before, it leaves too little to build with.
std::string aboutFood(const CityItem& city)
{
    // A known end of the store goes first; yield and use are compared only without one.
    if (const auto left = BuildingLogic::foodLasts(city))
        return textOf("food_army_eats", {{"time", functionCommon::getTimeStringBySeconds(left->count(), functionCommon::TimeForm::Rough)}});
    const std::int64_t yield = BuildingLogic::GetResourceInfo(city, objectCateID::FOOD).TotalOutPut;
    const auto eaten = std::int64_t(city.troopUpKeep());
    // Speaks up when the army eats more than half the yield: at a yield of 100, 50 eaten gives no
    // text and 51 does.
    if (eaten * 2 <= yield)
        return {};
    return textOf("food_army_eats_most",
                  {{"eaten", functionCommon::convertkDecimalStyle(eaten)}, {"yield", functionCommon::convertkDecimalStyle(yield)}});
}

// Fields bring all but silver.
std::string aboutResource(int resource)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city && resource == objectCateID::FOOD)
        return aboutFood(*city);
    // Without a city food ends up here too and gives no text.
    return resource == objectCateID::SILVER ? DescriptionLT::GetDes(resource) : std::string{};
}

void take(const ItemOffer& offer)
{
    if (offer.owned > 0)
        return useFromBag({offer.item, 0});
    buySome(offer, noLimit,
            [shopID = offer.shopID](std::int64_t count) { shopMgr().BuyInShop(objectCateID::SHOP_ITEM, shopID, count, ShopMgr::Then::Use); });
}

} // namespace

// An unknown resource becomes stone, so that resource_ is always one of kinds and the search in
// addItemCell finds an entry.
ResourceGetController::ResourceGetController(int resource)
    : resource_(std::ranges::count(kinds, resource, &Kind::resource) ? resource : int{objectCateID::STONE})
{
    title = textOf("items_type_resource");
    setHorizon("place_market");
    addChild(loadLayout("resource_get"));
    bindNodes(*this, {{"list", list}});
    // keepsListener matters because refreshPlayerProperty sets new titles without passing the
    // listener again.
    TabBarKind bar{.drawsSelection = true, .keepsListener = true};
    for (const Kind& kind : kinds) {
        bar.tags.push_back(kind.resource);
        bar.pictures.push_back(kind.picture);
    }
    tabs_ = &add<TabBar>(std::move(bar));
}

void ResourceGetController::viewDidLoad()
{
    tabs_->setTitle(std::vector<std::string>(kinds.size()), [this](int tag) {
        resource_ = tag;
        // The remembered empty places belong to the former resource, so they go before the new
        // list is built.
        emptyPlaces_.forget();
        addItemCell();
        list->scrollToStart();
    });
    for (const Kind& kind : kinds)
        keep(playerMgr().addObjectIDEventListener(kind.resource, 0, [this] { refreshPlayerProperty(); }));
    keep(itemCenter().NOTICED.connect([this](ObjectId) { addItemCell(); }));
    redrawOn(rechargeMgr());
    refreshPlayerProperty();
    refreshViewdata();
    // Chosen quietly because addItemCell follows here anyway.
    tabs_->switchTab(resource_, TabBar::Quietly);
    addItemCell();
}

// Whoever is short of something sees first what ends soonest.
void ResourceGetController::refreshViewdata()
{
    Node& offer = get("offer");
    offer.removeChildren();
    const auto& packages = rechargeMgr().GetRechargeList();
    // The old offer is already removed at this point, so an empty list leaves nothing behind, and
    // front below is sure to have a package.
    if (packages.empty())
        return;
    if (const std::string note = playMoney(); !note.empty())
        applyStyle(offer.add<Label>(note), "label.tile");
    offer.add<FirstPayCell>().setData(packages.front());
}

void ResourceGetController::refreshPlayerProperty()
{
    std::vector<std::string> amounts;
    for (const Kind& kind : kinds)
        amounts.push_back(functionCommon::convertNumberWithUnit(double(playerMgr().GetGoodsCount(kind.resource))));
    tabs_->setTitle(amounts);
}

void ResourceGetController::addItemCell()
{
    std::vector<ItemOffer> offers = offersInPlace(std::ranges::find(kinds, resource_, &Kind::resource)->package, places_);
    for (ItemOffer& offer : offers) {
        // Set before the lambda copies the offer, or its copy would reach buySome without it.
        offer.asksHowMany = true;
        offer.take = [offer] { take(offer); };
    }
    // Has to run before show, which is given the offers by move.
    emptyPlaces_.keep(offers);
    const std::string about = aboutResource(resource_);
    get("lab_about").setVisible(!about.empty());
    get<Label>("lab_about").setText(about);
    list->show<UseItemCell>(std::move(offers));
}
