/*
 * Decides what a button beside an item does and carries it out. useFromBag takes an item through
 * its feature's own way, its conditions and the question about running bonuses, and then to
 * useSome, which sends at once or lets a window ask for the count. buySome uses the same window
 * for purchases. Both wrap the caller's send so that the waiting view starts with it.
 */
#include "app/views/bag/ItemActions.h"

#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopLogic.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/bag/ItemUse.h"
#include "app/views/bag/ResourceUseLayer.h"
#include "app/views/bag/UseItemCell.h"
#include "app/views/overlay/WaitingView.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::int64_t mostAtOnce = 100;

// Nobody minds more of these.
constexpr std::array neverAsks{PropertyAdditionID::WarFreeBuff,   PropertyAdditionID::StopInvestigateBuff, PropertyAdditionID::ShowMoreTroop,
                               PropertyAdditionID::VipActiveBuff, PropertyAdditionID::ExConstructQue,      PropertyAdditionID::Protection};

// The addition for which the item would cover a running bonus; 0 for none.
int coveredAddition(int item)
{
    // Takes the first result that meets a running buff. An item without a time gives 0, whatever
    // it holds.
    const auto& buffs = buffMgr();
    for (const auto& result : ObjectLT::GetResultandType(item))
        if (ObjectLT::GetNeedTime(item) && !std::ranges::count(neverAsks, result.key) && buffs.CompareBuff(result.key, result.Type))
            return result.key;
    return 0;
}

// The addition has to come from coveredAddition for the same item, because the found result is
// used without a check for the end.
bool isSameBonus(int item, int addition)
{
    const auto results = ObjectLT::GetResultandType(item);
    const auto result = std::ranges::find(results, addition, &ObjectLT::TypedResult::key);
    return buffMgr().CompareBuffbyValue(addition, result->Type, result->value) != nullptr;
}

// A bonus is one at a time: whoever wants it longer sees first how long it lasts. VIP time adds up without a thought.
bool isUsedAlone(int item)
{
    // The time is tested first, so front() is reached only for timed items, and these need at
    // least one result.
    const ResultList* const result = ObjectLT::GetResult(item);
    return ObjectLT::GetNeedTime(item) && result->front().key != PropertyAdditionID::VipActiveBuff;
}

std::function<void(std::int64_t)> waiting(std::function<void(std::int64_t)> send)
{
    // The wait starts before the send, so that even an immediate answer finds it running.
    return [send = std::move(send)](std::int64_t count) {
        WaitingView::startWaiting();
        send(count);
    };
}

void sendUse(ObjectId item, std::int64_t count)
{
    // The piece that was tapped may be gone by the time the count is chosen. Then the first one
    // left of the same kind is used in its place.
    const auto instances = itemMgr().GetInstances(item.ObjectID);
    const bool isHeld = std::ranges::count(instances, item, &OwnedItem::objectid) > 0;
    if (!instances.empty())
        itemCenter().UseItem(item.ObjectID, isHeld ? item.PrivateID : instances.front().objectid.PrivateID, count);
}

}

bool isUsedFromBag(int item)
{
    // A registered place decides alone: with a hint the item is used elsewhere, without one in the
    // bag. Only items without a place are judged by their condition and results.
    if (const auto* const place = ItemUse::of(item))
        return place->hint.empty();
    const ResultList* const result = ObjectLT::GetResult(item);
    return ObjectLT::GetCond(item) && result && !result->empty();
}

void useFromBag(ObjectId item)
{
    // A place with a hint doesn't stop the use here. PropWindow calls this for items of all sorts,
    // and those go on to the usual conditions. The way of a place without a hint is called
    // unchecked, so it has to be set.
    if (const auto* const place = ItemUse::of(item.ObjectID); place && place->hint.empty())
        return place->go();
    // The page goes before the level error: where a condition names one, the player is led there
    // and nothing is used.
    const auto cond = ShopLogic::CheckUseCond(ObjectLT::GetCond(item.ObjectID));
    if (cond.page)
        return generalUtil::openModuleById(cond.page);
    if (!cond.usable)
        return ErrHandle::Handle(ErrDefine::Err_Hero_Level);
    // Runs at once if no bonus is covered, otherwise after the player agrees. A lone bonus is
    // limited to 1 and therefore skips the window for the count.
    askBeforeCover(item.ObjectID, [item] {
        useSome(item.ObjectID, isUsedAlone(item.ObjectID) ? 1 : mostAtOnce, [item](std::int64_t count) { sendUse(item, count); });
    });
}

bool isUsedAtOnce(int item, std::int64_t owned)
{
    // Five of a timed bonus are still used at once, one by one; five of something else ask for a
    // count.
    return !ItemUse::of(item) && owned > 0 && (owned == 1 || isUsedAlone(item));
}

std::string useTitle(int item)
{
    const ResultList* const held = ObjectLT::GetResult(item);
    const bool isBox = held && held->size() > 1 && !ObjectLT::GetNeedTime(item);
    return textOf(isBox ? "open" : "items_lab_use");
}

NodeRef<> useSome(int item, std::int64_t most, std::function<void(std::int64_t)> send, Needed needed)
{
    // The limit is cut to what is owned: 100 allowed and 37 owned let the player choose up to 37.
    // An empty reference comes back when no window was opened, whether one was sent or nothing
    // was.
    const std::int64_t owned = itemMgr().wholeCount(item);
    most = std::min(most, owned);
    if (most < 1)
        return {};
    const auto use = waiting(std::move(send));
    if (most == 1) {
        use(1);
        return {};
    }
    return NodeRef<>(
        openWindow<ResourceUseLayer>({.id = item, .title = useTitle(item), .maxNum = most, .callback = use, .needed = std::move(needed)}));
}

NodeRef<> buySome(const ItemOffer& offer, std::int64_t most, std::function<void(std::int64_t)> send, Needed needed)
{
    // 950 gold at a price of 200 pay for 4. Without a price the gold sets no limit, which also
    // avoids dividing by 0.
    const std::int64_t gold = playerMgr().GetGoodsCount(objectCateID::GOLD);
    const std::int64_t affordable = offer.price > 0 ? gold / offer.price : most;
    if (affordable == 0) {
        ErrHandle::Handle(ErrDefine::Err_Shop_Cond);
        return {};
    }
    // Unlike useSome this opens the window even for a single one, so gold is spent only after a
    // tap there.
    return NodeRef<>(openWindow<ResourceUseLayer>(
        {.isUse = false,
         .id = offer.item,
         .maxNum = std::min({most, affordable, mostAtOnce}),
         .price = offer.price,
         .currency = objectCateID::GOLD,
         .callback = waiting(std::move(send)),
         .needed = std::move(needed)}));
}

TimeInfoPtr timeOfBonus(int item)
{
    // Only the first result counts. Items without a time, and those whose bonus isn't running with
    // this very value, give nullptr.
    const auto results = ObjectLT::GetNeedTime(item) ? ObjectLT::GetResultandType(item) : std::vector<ObjectLT::TypedResult>{};
    if (results.empty())
        return nullptr;
    const auto& bonus = results.front();
    const Buff buff = buffMgr().CompareBuffbyValue(bonus.key, bonus.Type, bonus.value);
    return buff ? TimeInfoPtr{buff, buff->mutable_timeinfo()} : nullptr;
}

void askBeforeCover(int item, std::function<void()> use)
{
    // With nothing to cover, use runs before this returns. Otherwise it belongs to the left
    // button, and cancelling drops it.
    const int addition = coveredAddition(item);
    if (!addition)
        return use();
    const std::string name = textOf("buff_name_" + std::to_string(addition));
    const bool goesOn = isSameBonus(item, addition);
    openWindow<SimpleWindow>(
        {.title = textOf(goesOn ? "tip_default_title" : "buff_cover_title"),
         .content = textOf(goesOn ? "buff_longer_content" : "buff_cover_content", {{"name", name}}),
         .lBtnTitle = textOf("btn_title_sure"),
         .lBtnCallback = std::move(use),
         .rBtnTitle = textOf("btn_title_cancel")});
}
