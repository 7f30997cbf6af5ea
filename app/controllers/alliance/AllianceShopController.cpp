/*
 * Turns the shop tables and the alliance's stock into offers and shows them under three tabs, with
 * the player's three currencies above. A tab change and the events of three managers end in the
 * same refresh, which builds the sections anew from the stored tab. An offer keeps two ids apart:
 * the good, which is priced and bought, and the object, which the player sees and receives. The
 * wishes tab goes one step further, since what officers buy there is itself a good of the members'
 * shop.
 */
#include "app/controllers/alliance/AllianceShopController.h"

#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/alliance/AllianceRights.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/alliance/AllianceShopMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/alliance/AllianceShopBuyLayer.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

namespace {

using objectCateID::ALLIANCE_FUND;
using objectCateID::LOYAL_POINT;
using objectCateID::MEDAL_OF_HONOR;

// Gives the screen list a plain function without arguments for a chosen tab.
template <int tab>
std::unique_ptr<AllianceShopController> opened()
{
    return std::make_unique<AllianceShopController>(tab);
}

// Three names lead to one class. The first two bring no maker and so get the constructor's default
// tab, Shop; the third opens on the wishes.
const ListedScreens allianceShop{[](ScreenList& list) {
    list.add<AllianceShopController>("AllianceShopListController");
    list.add<AllianceShopController>("AllianceShopController");
    list.add<AllianceShopController>("AllianceCatalogueController", opened<AllianceShopController::Wishes>);
}};

const AllianceEntry shopEntry{{.place = 50, .name = "btn_shop", .title = "alliance_shop", .picture = "362", .open = [] {
                                   functionCommon::openListed("AllianceShopListController");
                               }}};

// Prices are kept as floating numbers and cut to whole ones here. A good without a price row gives
// 0.
std::int64_t priceOf(int good, int currency)
{
    const PairList* const price = AllianceLT::GetShopCond(good);
    return price ? static_cast<std::int64_t>(price->value(currency)) : 0;
}

// The first result of a good is what the buyer gets. A good without results stands for itself, so
// its own id is returned.
int contentOf(int good)
{
    const ResultList* const result = AllianceLT::GetShopResult(good);
    return result && !result->empty() ? result->front().key : good;
}

// Fills what all offers share; the callers add limits, stock and wishes. The purchase is sent with
// the good's id, not the object's.
ShopOffer offerOf(int good, int object, int currency)
{
    return {.good = good,
            .object = object,
            .price = priceOf(good, currency),
            .currency = currency,
            .buy = [good](std::int64_t count) { allianceShopMgr().GetAllianceShopItem(good, count); },
            .closesAtOnce = false};
}

std::vector<ShopOffer> goodsFor(int currency, int tab)
{
    std::vector<ShopOffer> offers;
    for (const int good : AllianceLT::AllianceShopIDList(tab)) {
        // The reference holds until the next emplace_back, which may move the vector's contents,
        // so it mustn't outlive this turn of the loop.
        ShopOffer& offer = offers.emplace_back(offerOf(good, contentOf(good), currency));
        if (const auto limit = AllianceLT::GetShopLimit(good)) {
            // With a limit of 5 and 3 owned, 2 can still be bought; with 5 owned the rest is 0 and
            // the offer is marked as owned. Goods without a limit keep the default.
            offer.most = *limit - playerMgr().GetGoodsCount(offer.object);
            offer.isOwned = offer.most <= 0;
        }
    }
    return offers;
}

std::vector<ShopOffer> stockedGoods()
{
    std::vector<ShopOffer> offers;
    // A stock entry has the good's id as key and the remaining count as value. That count bounds
    // both what is left and what one may buy.
    for (const auto& stocked : allianceShopMgr().AllianceShopItemList()) {
        const int good = static_cast<int>(stocked.key());
        ShopOffer& offer = offers.emplace_back(offerOf(good, contentOf(good), LOYAL_POINT));
        offer.most = stocked.value();
        offer.left = offer.most;
    }
    return offers;
}

// Everybody may wish, officers may buy. What members wish for most stands first.
std::vector<ShopOffer> catalogue(int tab)
{
    const auto self = playerMgr().GetPlayerid();
    const bool mayBuy = allianceBaseMgr().CheckPositionAuthority(AllianceLogic::Operation::UseAllianceFundShop);
    std::vector<ShopOffer> offers;
    for (const int good : AllianceLT::AllianceFundShopIDList(tab)) {
        // Two steps: the fund good leads to the shop good, and that one to the object shown.
        // Price, purchase and wishes go by the first id, the stock count by the second.
        const int stocked = contentOf(good);  // what is bought for the shop is itself a good there
        ShopOffer& offer = offers.emplace_back(offerOf(good, contentOf(stocked), ALLIANCE_FUND));
        offer.left = allianceShopMgr().GetShopItemCount(stocked);
        offer.verb = textOf("alliance_buy_stock");
        offer.wantedBy = allianceShopMgr().GetfavesMarkInfo(good);
        offer.isWantedByMe = std::ranges::count(offer.wantedBy, self) > 0;
        offer.mark = [good](bool isWanted) {
            isWanted ? allianceShopMgr().MarkFeavesShopItem(good) : allianceShopMgr().CancleMarkFeavesShopItem(good);
        };
        // Without the right the offer stays in the list, so that it can still be wished for, but
        // has nothing to call for buying.
        if (!mayBuy)
            offer.buy = nullptr;
    }
    // Sorted after the loop, when the wishes are known. Being stable, it keeps the table's order
    // among equals: counts of 0, 3, 1, 3 become 3, 3, 1, 0, with the earlier 3 in front.
    std::ranges::stable_sort(offers, std::greater{}, [](const ShopOffer& offer) { return offer.wantedBy.size(); });
    return offers;
}

// Whatever isn't Honour or Wishes falls through to the members' shop.
std::vector<ShopSection> sectionsOf(int tab)
{
    if (tab == AllianceShopController::Honour)
        return {{{}, goodsFor(MEDAL_OF_HONOR, AllianceDetailTabs::MedalOfHonor_AS)}};
    // The numbers 1 to 4 are tabs of the fund shop's table and have nothing to do with the Tab
    // enum.
    if (tab == AllianceShopController::Wishes)
        return {
            {textOf("battle"), catalogue(1)}, {textOf("treasure"), catalogue(2)}, {textOf("hero"), catalogue(3)}, {textOf("speed_up"), catalogue(4)}};
    // What the alliance has bought comes first: it may be gone tomorrow.
    return {{textOf("shop_items"), stockedGoods()}, {textOf("basic_gain"), goodsFor(LOYAL_POINT, AllianceDetailTabs::Normal_AS)}};
}

// The currency's id is part of the node name, and help is the stem to which _title and _desc are
// added.
struct Purse {
    int currency;
    std::string_view help;
};
// Each entry needs a node in the layout named purse_ plus its id, with a lab_num inside.
constexpr std::array purses{
    Purse{LOYAL_POINT, "alliance_help_loyal"}, Purse{MEDAL_OF_HONOR, "alliance_help_honor"}, Purse{ALLIANCE_FUND, "alliance_help_found"}};

}

AllianceShopController::AllianceShopController(int tab) : tab_(tab)
{
    title = textOf("alliance_shop");
    setHorizon("place_council");
    addChild(loadLayout("alliance_shop"));
    bindNodes(*this, {{"list", list}});
    tabs_ = &get("tabs").add<TabBarThreeBtnLayer>();
    // The titles stand in the order of the Tab enum, because the chosen index goes to showTab
    // unchanged.
    tabs_->setTitle({textOf("items_shop"), textOf("items_type_honor"), textOf("alliance_wishes")}, [this](int chosen) { showTab(chosen); });
    for (const Purse& purse : purses)
        get("purse_" + std::to_string(purse.currency)).onTap([help = std::string{purse.help}] {
            openWindow<WindowWithALabel>(textOf(help + "_title"), textOf(help + "_desc"));
        });
}

void AllianceShopController::viewDidLoad()
{
    keep(tellsOfAlliancesEnd());
    // The purses come from the first manager, stock and wishes from the second, and the right to
    // buy from the third, so a change in one of them redraws the screen.
    redrawOn(allianceExtMgr());
    redrawOn(allianceShopMgr());
    redrawOn(allianceBaseMgr());
    allianceShopMgr().RequestAllianceShop();
    showTab(tab_);
}

void AllianceShopController::showTab(int tab)
{
    // Stored first, since refreshViewdata builds the list from tab_.
    tab_ = tab;
    // The bar counts its buttons from 1, the enum from 0: Honour is 1 here and button 2 there.
    tabs_->selectBtn(tab + 1);
    static constexpr std::array about{"alliance_shop_loyalty", "alliance_shop_honour", "alliance_shop_wishes"};
    // at() throws for a tab outside 0 to 2, so a new tab needs its text in the array above.
    get<Label>("lab_about").setText(textOf(about.at(static_cast<std::size_t>(tab))));
    refreshViewdata();
    // Done here and not in refreshViewdata, so that a redraw caused by an event doesn't send the
    // reader back to the top.
    list->scrollToStart();
}

void AllianceShopController::refreshViewdata()
{
    for (const Purse& purse : purses)
        get("purse_" + std::to_string(purse.currency))
            .get<Label>("lab_num")
            .setText(functionCommon::convertkDecimalStyle(allianceExtMgr().CountOf({purse.currency, 0})));
    showSections(*list, sectionsOf(tab_));
}
