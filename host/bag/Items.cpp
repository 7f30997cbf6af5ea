/*
 * Shows a player what lies in his storehouse and lets him use it. items::use checks conditions and
 * ownership before it takes the price and the items; then it either unpacks the contents into his
 * goods or, for items with a time, turns them into a personal buff. It returns an error code, 0
 * for success, and the request handler turns any other code into a refusal.
 */
#include "host/bag/Items.h"

#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/bag/TimedGoods.h"
#include "host/buff/Buffs.h"
#include "host/chat/Chat.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/hero/Heroes.h"
#include "host/task/Deeds.h"

#include <algorithm>

namespace {

constexpr std::int64_t mostAtOnce = 9999;

// The result refers into lots, so lots must outlive it and must not be empty.
const Result& drawn(const std::vector<Result>& lots)
{
    std::vector<double> weights;
    for (const Result& lot : lots)
        weights.push_back(lot.rate);
    return lots[chance::drawn(weights)];
}

// Some items ask for a hero's level, which is not used up.
bool isMet(const Request& request, const Pair& cond)
{
    // Other conditions are prices, which items::use leaves to pay.
    if (cond.key != objectCateID::HERO_LV)
        return true;
    const auto heroes = heroes::all(request);
    // One hero of that level is enough; a level of 0 or less is met even without heroes.
    return cond.value <= 0 || std::any_of(heroes.begin(), heroes.end(), [&](const Hero& hero) { return hero.lv() >= cond.value; });
}

// Of what lay in a chest the kingdom hears when it is precious.
void praise(Request& request, int thing)
{
    const int cate = ItemLibClassify::GetCateIDOID(thing);
    if (cate == objectCateID::GEM || cate == objectCateID::MATERIAL)
        chat::praise(request, cate == objectCateID::GEM ? ChatCate::OpenGem : ChatCate::OpenMaterial, thing);
}

void sendLibrary(Request& request, const tutorial::StoreHouseMsg& wish)
{
    tutorial::StoreHouseMsg answer;
    answer.set_cate(wish.cate());
    bool filled = false;
    for (const Library* library : Library::all())
        if (library->cate == wish.cate()) {
            library->fill(request, answer);
            filled = true;
        }
    // Categories that no Library answers for are read straight from the item table.
    if (!filled) {
        for (const auto& [objectID, privateID, count] :
             rows<int, int, std::int64_t>(request, "SELECT object, private, count FROM item WHERE player = ?", request.player)) {
            const ObjectId object{objectID, privateID};
            // The query asks for all his items, so those of other libraries are sorted out here.
            if (ItemLibClassify::GetLibraryOID(object.ObjectID) != wish.cate())
                continue;
            auto* item = answer.add_item();
            setObjectId(item->mutable_objectid(), object);
            item->set_count(count);
            if (const auto time = timedGoods::timeOf(request, object))
                *item->mutable_timeinfo() = time->info(request.now);
        }
    }
    request.reply(answer);
}

void use(Request& request, const tutorial::UsePB& wish)
{
    tutorial::UsePB answer = wish;
    if (const int err = items::use(request, wish.useid(), wish.count(), wish.pid()))
        request.refuse(answer, err);
    request.replyFirst(answer);
}
const Feature itemFeature{
    "", {{{CMD_STORE_HOUSE, CTS_REQUEST_ITEM_STORE_HOUSE}, handle(sendLibrary)}, {{CMD_STORE_HOUSE, CTS_REQUEST_USE_OBJECT}, handle(use)}}};

} // namespace

namespace items {

PairList unpack(Goods& goods, const ResultList& contents, std::int64_t times)
{
    PairList found;
    const auto take = [&](int object, double count) {
        goods.change(object, count);
        found.add(object, count);
    };
    std::vector<Result> lots;
    for (const Result& result : contents) {
        // A rate of 1 or more is certain and given in one go: 3 boxes with 100 of a thing each
        // give 300. The others form one pot, from which each box yields exactly one, even if their
        // rates add up to less than 1.
        if (result.rate >= 1)
            take(result.key, result.value * static_cast<double>(times));
        else
            lots.push_back(result);
    }
    for (std::int64_t i = 0; i < times && !lots.empty(); ++i) {
        const Result& result = drawn(lots);
        take(result.key, result.value);
    }
    return found;
}

int use(Request& request, int item, std::int64_t count, int instance)
{
    const PairList* cond = ObjectLT::GetCond(item);
    const ResultList* result = ObjectLT::GetResult(item);
    // count comes from the player's message, so it is bounded before it multiplies prices and
    // times or sets the number of draws.
    if (!cond || !result || result->empty() || count < 1 || count > mostAtOnce)
        return ErrDefine::Err_Not_Enough;
    PairList price;
    for (const Pair& pair : *cond) {
        if (!isMet(request, pair))
            return ErrDefine::Err_Hero_Level;
        if (pair.key != objectCateID::HERO_LV)
            price.add(pair.key, pair.value * static_cast<double>(count));
    }
    const auto time = ObjectLT::GetNeedTime(item);

    // What a box held by luck is shown to him like that of a chest; a package of wood holds what its name says.
    const bool isSurprise = !time && std::ranges::any_of(*result, [](const Result& thing) { return thing.rate < 1; });
    Goods goods{request, isSurprise ? SystemCate::ChestSys : SystemCate::StoreHouseSys};
    const ObjectId used{item, instance};
    // Asked before pay, so that nobody pays for items he doesn't have.
    if (goods.ownedCount(used) < static_cast<double>(count))
        return ErrDefine::Err_Not_Enough;
    // If gold is part of the price, the error names gold, whatever was lacking.
    if (!goods.pay(price))
        return price.contains(objectCateID::GOLD) ? ErrDefine::Err_Gold : ErrDefine::Err_Not_Enough;
    goods.change(used, -static_cast<double>(count));
    deeds::count(request, TaskClass::ITEM_USED, static_cast<double>(count), 1, ItemLibClassify::GetCateIDOID(item));
    if (!time) {
        for (const Pair& thing : unpack(goods, *result, count))
            praise(request, thing.key);
        return ErrDefine::Err_None;
    }
    PairList additions;
    // count lengthens the time and not the strength: 3 items of 3600 seconds add 10800 seconds at
    // the strength of one. Rates play no part here.
    for (const Result& addition : *result)
        additions.set(addition.key, addition.value);
    buffs::add(request, buffType::BT_Personal, additions, std::chrono::seconds{*time} * count);
    return ErrDefine::Err_None;
}

}
