#include "app/controllers/bag/PropGetController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/ShopBagviewController.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopLogic.h"
#include "app/models/shop/ShopMgr.h"
#include "app/views/bag/UseItemCell.h"
#include "engine/layout/Layout.h"

namespace {

// A shop of its own goes before the shop of everything.
NodePtr<UIViewController> shopOf(const PropWish& wish)
{
    if (const auto shop = ShopLogic::GetManagerIDByPropID(wish.item))
        return std::make_unique<PropGetController>(PropGetController::Param{.managerid = *shop, .title = DescriptionLT::GetName(wish.item)});
    return std::make_unique<ShopBagviewController>(ShopBagviewController::Shop);
}

const MakerOf<PropWish, UIViewController> maker{shopOf};
const ListedScreens screens{[](ScreenList& list) {
    list.add<PropGetController>("PropGetController", [] {
        return std::make_unique<PropGetController>(PropGetController::Param{.managerid = objectCateID::BUILD_TAMPLE_SHOP_ITEM});
    });
}};

} // namespace

PropGetController::PropGetController(Param param) : param_(std::move(param))
{
    title = param_.title.empty() ? textOf("items_proptitle") : param_.title;
    addChild(loadLayout("prop_get"));
    bindNodes(*this, {{"list", list}});
}

void PropGetController::viewDidLoad()
{
    keep(gModuleMgr.sharedMgr<ItemCenter>().NOTICED.connect([this](ObjectId) { addPropCell(); }));
    addPropCell();
}

void PropGetController::addPropCell()
{
    std::vector<ItemOffer> offers;
    for (const ShopRow& row : ShopLT::ShopList(ShopID{param_.managerid})) {
        const int object = row.Result.empty() ? 0 : row.Result.front().key;
        ItemOffer offer{.item = row.Index,
                        .owned = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount({object, 0}),
                        .shopID = row.Index,
                        .price = row.Cond.empty() ? 0 : std::int64_t(row.Cond.begin()->value),
                        .isUsedAtOnce = param_.isCanUse,
                        .isForSale = true};
        offer.take = [offer, param = param_] {
            constexpr std::int64_t many = 100;
            buySome(offer, many, [offer, param](std::int64_t count) {
                gModuleMgr.sharedMgr<ShopMgr>().BuyInShop(param.managerid, offer.shopID, count, param.isCanUse);
            });
        };
        offers.push_back(std::move(offer));
    }
    list->show<UseItemCell>(std::move(offers));
}
