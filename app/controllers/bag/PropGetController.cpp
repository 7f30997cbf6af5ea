/*
 * Lists the goods of one shop, chosen by Param, and lets the player use or buy them. Two
 * registrations make it reachable, from a PropWish and by name. addPropCell rebuilds the header
 * and the list when items change, and for some shops on army or hero events too; offerOf turns a
 * row into an offer whose take leads back to the controller. There a chain of checks decides what
 * a tap does, unless Param brings its own take.
 */
#include "app/controllers/bag/PropGetController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/ShopBagviewController.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopLogic.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <utility>

namespace {

// A shop of its own goes before the shop of everything.
NodePtr<UIViewController> shopOf(const PropWish& wish)
{
    if (const auto shop = ShopLogic::GetManagerIDByPropID(wish.item))
        return std::make_unique<PropGetController>(PropGetController::Param{.managerid = *shop, .title = DescriptionLT::GetName(wish.item)});
    return std::make_unique<ShopBagviewController>(ShopBagviewController::Shop);
}

// A look that the player's armies have already.
bool hasLook(const ShopRow& row)
{
    // Expects a row with a Result, whose first key is turned into a look; a key without one counts
    // as not owned, so the row stays on sale.
    const auto& looks = armyMgr().getMarchviewList();
    const auto look = PlayerLT::getMarchIDByIndex(row.Result.front().key);
    return look && std::ranges::count(looks, *look, &ArmyMgr::MarchView::iconID) > 0;
}

bool isHighestVip()
{
    const auto level = playerMgr().GetGoodsCount(objectCateID::VIP_LV);
    // The level counts as the highest when the table has no experience for it, or 0.
    return VIPLT::GetEXP(static_cast<int>(level)).value_or(0) == 0;
}

const MakerOf<PropWish, UIViewController> propShop{shopOf};
const ListedScreens propGet{[](ScreenList& list) {
    // Opened by name there is no Param to pass, so the shop is fixed here.
    list.add<PropGetController>("PropGetController", [] {
        return std::make_unique<PropGetController>(PropGetController::Param{.managerid = objectCateID::BUILD_TAMPLE_SHOP_ITEM});
    });
}};

} // namespace

PropGetController::PropGetController(Param param) : param_(std::move(param))
{
    title = param_.title.empty() ? textOf("items_proptitle") : param_.title;
    setHorizon("place_market");
    addChild(loadLayout("prop_get"));
    bindNodes(*this, {{"list", list}, {"panel_header", panel_header}});
    // btnMoreInfoCallback calls moreInfo unchecked, and an empty std::function throws, so the
    // button is offered only with one.
    hasMoreInfo = static_cast<bool>(param_.moreInfo);
    if (!param_.noneOwned.empty())
        get<Label>("lab_none").setText(textOf(param_.noneOwned));
    get<Button>("btn_find").onTap(param_.find);
}

void PropGetController::viewDidLoad()
{
    keep(itemCenter().NOTICED.connect([this](ObjectId) { addPropCell(); }));
    if (sellsLooks())
        keep(armyMgr().addModuleEventListener([this](const ArmyEvent&) { addPropCell(); }));
    if (param_.header)
        keep(heroMgr().addModuleEventListener([this](const HeroEvent&) { addPropCell(); }));
    addPropCell();
}

void PropGetController::addPropCell()
{
    panel_header->removeChildren();
    if (param_.header)
        panel_header->addChild(param_.header());
    std::vector<ItemOffer> offers;
    std::size_t first = 0;
    for (const ShopRow& row : ShopLT::ShopList(ShopID{param_.managerid}))
        if (!sellsLooks() || !hasLook(row)) {
            // Counts only the rows kept so far: if the first look is owned and skipped and the
            // third is sought, first is 1, its row in the list.
            if (param_.sought && row.Result.front().key == param_.sought)
                first = offers.size();
            offers.push_back(offerOf(row));
        }
    if (!param_.noneOwned.empty())
        std::erase_if(offers, [](const ItemOffer& offer) { return offer.owned <= 0; });
    get("lab_none").setVisible(offers.empty());
    get("btn_find").setVisible(offers.empty() && param_.find);
    list->show<UseItemCell>(std::move(offers));
    // exchange clears sought, so the list jumps there once and later redraws don't pull the player
    // back.
    if (std::exchange(param_.sought, 0))
        list->scrollToRow(first);
}

ItemOffer PropGetController::offerOf(const ShopRow& row) const
{
    const int object = row.Result.empty() ? 0 : row.Result.front().key;
    ItemOffer offer{.item = row.Index,
                    .owned = playerMgr().GetGoodsCount({object, 0}),
                    .shopID = row.Index,
                    .price = row.Cond.empty() ? 0 : std::int64_t(row.Cond.begin()->value),
                    .isUsedAtOnce = param_.isCanUse,
                    .isForSale = !param_.isCanUse,
                    .asksHowMany = !sellsLooks()};
    // The copy is captured before take is assigned, so the offer inside doesn't contain itself.
    offer.take = [this, offer, object] { take(offer, object); };
    return offer;
}

void PropGetController::take(const ItemOffer& offer, int object) const
{
    // The order decides: a given take replaces all that follows, the highest VIP level stops both
    // using and buying in its shop, and owned goods are used before more are bought.
    if (param_.take)
        return param_.take(offer);
    if (param_.managerid == objectCateID::VIP_GET_EXP_SHOP_ITEM && isHighestVip())
        return void(::screens().showTip({.title = textOf("tip_default_title"), .content = textOf("vip_lv_max")}));
    if (param_.isCanUse && offer.owned > 0)
        return useFromBag({object, 0});
    if (sellsLooks()) {
        // Looks skip buySome, as one is enough, so the gold is checked here before the request.
        if (playerMgr().GetGoodsCount(objectCateID::GOLD) < offer.price)
            return ErrHandle::Handle(ErrDefine::Err_Shop_Cond);
        WaitingView::startWaiting();
        return shopMgr().BuyInShop(param_.managerid, offer.shopID, 1);
    }
    constexpr std::int64_t most = 100;
    const auto then = param_.isCanUse ? ShopMgr::Then::Use : ShopMgr::Then::Keep;
    // The callback holds copies of the ids rather than the controller, so it doesn't need this
    // screen to be still there.
    buySome(offer, most,
            [shop = param_.managerid, shopID = offer.shopID, then](std::int64_t count) { shopMgr().BuyInShop(shop, shopID, count, then); });
}

// Looks of armies, of which nobody needs one twice.
bool PropGetController::sellsLooks() const
{
    return param_.managerid == objectCateID::MARCH_VIEW_SHOP_ITEM;
}
