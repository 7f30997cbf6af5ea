/*
 * Joins four of a kind into one, as often as the player's count says. show() works everything out
 * from the chosen good and the number owned, and runs again whenever the count changes. Joining
 * only notes what is made and how many there were, then sends the request; a later show() sees the
 * number risen and lets the hall strike.
 */
#include "app/controllers/equip/ObjCombineController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/controllers/equip/OwnedGoods.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Quality.h"
#include "app/views/overlay/WaitingView.h"

#include <fmt/format.h>

namespace {

// Also the number of source cells in the layout, source_1 to source_4.
constexpr int each = 4;  // of a kind make one
constexpr float sideOfSource = 92;

const ListedScreens objCombine{[](ScreenList& list) {
    for (const char* const name : {"ObjCombineController", "AkeyCombineLayer"})
        list.add<ObjCombineController>(name, [] { return std::make_unique<ObjCombineController>(objectCateID::GEM); });
    list.add<ObjCombineController>("ObjCombineController materials", [] { return std::make_unique<ObjCombineController>(objectCateID::MATERIAL); });
}};

} // namespace

void buyMaterials()
{
    gNavigationController->pushNew<PropGetController>(PropGetController::Param{
        .managerid = objectCateID::MATERIAL_GET_MORE_SHOP_ITEM, .title = textOf("btn_title_buy_material"), .isCanUse = true});
}

// The category settles title, list and texts. The goods are held as a function, so that each call
// lists what is owned at that time.
ObjCombineController::ObjCombineController(int cate, int chosen)
    : GoodsPage(textOf(cate == objectCateID::GEM ? "gem_combine" : "material_combine"),
                textOf(cate == objectCateID::GEM ? "gems_list" : "materials_list"), "joining"),
      cate_(cate),
      goods_([cate] { return ownedGoods(cate); })
{
    // count_ is null until this has run, so it must come before the connection below.
    bindNodes(*this, {{"count", count_}});
    // Goods of a kind carry 0 as their second number here, the same as in ownedGoods, or the
    // choice would match no cell.
    if (chosen != 0)
        chooseFirst({chosen, 0});
    keep(count_->changed().connect([this](std::int64_t) { show(); }));
}

void ObjCombineController::show()
{
    const int source = chosen() ? chosen()->ObjectID : 0;
    // 0 when nothing is chosen and also when the good can't be joined any further; the texts below
    // tell the two apart by `source`.
    const int made = source ? EquipGemLT::GetGemMergeID(source).value_or(0) : 0;
    // If there were 2 before and there are 3 now, the joining has succeeded. joining_ is cleared
    // first, so that a later gain of the same good doesn't strike again.
    if (joining_ != 0 && playerMgr().GetGoodsCount(joining_) > before_) {
        joining_ = 0;
        hall().strike();
    }
    const auto owned = source ? playerMgr().GetGoodsCount(source) : 0;
    // Whole fours only: 11 owned make 2, and 3 are left over.
    const std::int64_t most = made ? owned / each : 0;
    // With 3 owned the first three cells show the good and the fourth stays empty, so the player
    // sees what is lacking.
    for (int part = 1; part <= each; ++part)
        showCell(get(fmt::format("source_{}", part)), owned >= part ? source : 0, sideOfSource);
    hall().lay(made, functionCommon::GetPropertyColor(made));
    count_->setMost(most);
    // Starts again at 1, or at 0 if none can be made, for another good, for a count that no longer
    // fits after a joining, and for a 0 that may have become possible. Otherwise the player's
    // count stays.
    if (shown_ != source || count_->count() > most || count_->count() == 0)
        count_->setCount(std::min<std::int64_t>(most, 1));
    shown_ = source;
    // With one or none to make there is nothing to choose.
    count_->setVisible(most > 1);

    if (source == 0)
        tell({}, textOf(cate_ == objectCateID::GEM ? "desc_gem" : "desc_materials"));
    else if (made == 0)
        tell(DescriptionLT::GetName(source), textOf("cannot_combine_already"));
    else
        tell(DescriptionLT::GetName(source),
             most > 0 ? textOf("combine_after", {{"name", DescriptionLT::GetName(made)}})
                      : textOf(cate_ == objectCateID::GEM ? "combine_gem_not_enough_tip" : "combine_material_not_enough_tip"));
    // The number owned has to be noted before the request, or show() could not see it rise. The
    // count is read at the tap and is at least 1.
    const auto join = [this, made] {
        WaitingView::startWaiting();
        joining_ = made;
        before_ = playerMgr().GetGoodsCount(made);
        equipCardMgr().MergeGemOrMaterial(made, std::max<std::int64_t>(1, count_->count()));
    };
    offer(1, {.title = textOf("btn_title_combine"), .run = join, .isEnabled = most > 0});
    if (cate_ == objectCateID::GEM)
        offer(2, {.title = textOf("btn_title_buy_gem"), .run = buyJewels, .style = "button_slate"});
    else
        offer(2, {.title = textOf("btn_title_buy_material"), .run = buyMaterials, .style = "button_slate"});
}
