/*
 * Answers questions about goods from the shop tables and from what the player has, and keeps no
 * state of its own. priceOf and GetManagerIDByPropID look for a shop row that brings a given item
 * alone. GetOwnStateInfo goes the other way, from a good to its item, and hands out the conditions
 * that CheckUseCond can weigh against heroes, castle and goods.
 */
#include "app/models/shop/ShopLogic.h"

#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Log.h"

#include <algorithm>
#include <array>

namespace {

// Each sells the props of one need, for gold.
constexpr std::array propShops{
    objectCateID::BUILD_TAMPLE_SHOP_ITEM,      objectCateID::BUILD_PRISON_SHOP_ITEM,      objectCateID::BUILD_BATTLE_HALL_SHOP_ITEM,
    objectCateID::HERO_GET_EXP_SHOP_ITEM,      objectCateID::VIP_GET_EXP_SHOP_ITEM,       objectCateID::VIP_ACTIVITY_SHOP_ITEM,
    objectCateID::BATTLE_SLOT_SHOP_ITEM,       objectCateID::ORCA_RECONSTRUCTION_SHOP,    objectCateID::FAIRY_RECONSTRUCTION_SHOP,
    objectCateID::ACADEMY_RECONSTRUCTION_SHOP, objectCateID::DEFAULT_RECONSTRUCTION_SHOP,
};

// The first fitting row in the table's order wins. Only the number of entries is tested, not the
// amount, so a row that brings five pieces of the item fits as well.
const ShopRow* soldAlone(int item)
{
    for (const ShopRow& row : ShopLT::ShopList(ShopID{objectCateID::SHOP_ITEM}))
        if (row.Result.size() == 1 && row.Result.front().key == item)
            return &row;
    return nullptr;
}

// Nothing means that this kind of condition isn't known here, which differs from a known value of
// 0.
std::optional<std::int64_t> reached(const Pair& cond)
{
    if (cond.key == objectCateID::HERO_LV)
        return heroMgr().GetMaxHeroLV();
    if (cond.key == Build_Cate::Build_Castle)
        return cityMgr().GetBuildCastleLv();
    if (specialID::PropsID.contains(cond.key))
        return playerMgr().GetGoodsCount(cond.key);
    return std::nullopt;
}

}

// An item that isn't sold alone gives std::nullopt, not a price of 0.
std::optional<std::int64_t> ShopLogic::priceOf(int item)
{
    const ShopRow* const row = soldAlone(item);
    return row ? std::optional(std::int64_t(row->Cond.value(objectCateID::GOLD))) : std::nullopt;
}

std::optional<int> ShopLogic::GetManagerIDByPropID(int item)
{
    const auto sells = [item](int shop) {
        return std::ranges::any_of(ShopLT::ShopList(ShopID{shop}), [item](const ShopRow& row) {
            return row.Result.size() == 1 && row.Result.front().key == item;
        });
    };
    // If several of these shops sell the item, the order of propShops decides.
    const auto shop = std::ranges::find_if(propShops, sells);
    return shop == propShops.end() ? std::nullopt : std::optional(*shop);
}

std::optional<ShopLogic::OwnState> ShopLogic::GetOwnStateInfo(int shopID, int managerID)
{
    const ResultList* const result = ShopLT::GetResult(ShopID{managerID}, GoodID{shopID});
    // A good that brings several things, or several pieces, has no single item whose count would
    // describe it.
    if (!result || result->size() != 1 || result->front().value != 1)
        return std::nullopt;
    const int item = result->front().key;
    return OwnState{item, playerMgr().GetGoodsCount(item), ObjectLT::GetCond(item)};
}

ShopLogic::UseCond ShopLogic::CheckUseCond(const PairList* cond)
{
    UseCond answer;
    // A null list is treated as an empty one: not usable, page 0.
    for (const Pair& pair : cond ? *cond : PairList{}) {
        // A jump makes the thing usable whatever came before it. Conditions after it can't take
        // that back, since they are joined with ||.
        if (pair.key == objectCateID::PAGE_JUMP)
            answer = {true, static_cast<int>(pair.value)};
        else if (const auto value = reached(pair))
            answer.usable = answer.usable || pair.value <= static_cast<double>(*value);
        else
            engine::logWarning("nobody knows whether {} has reached {}", pair.key, pair.value);
    }
    return answer;
}
