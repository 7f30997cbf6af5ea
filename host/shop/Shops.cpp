#include "host/shop/Shops.h"

#include "app/config/object/ObjectLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"

#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/bag/Items.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/hero/Heroes.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "proto/ShopPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

// Every shop that has a table. What a good costs and holds, and how often one may buy it, stands there.
namespace {

using tutorial::ShopPB;

constexpr std::int64_t mostAtOnce = 9999;

// How long a good's limit counts.
enum LimitKind { Ever = 0, InThisOffer = 1, Unlimited = 2, EachDay = 3 };

// Nobody pays for fireworks before they can be lit.
constexpr int fireworks = 120023;

const ShopID* shopOf(int good)
{
    static const auto shops = [] {
        std::map<int, ShopID> byGood;
        for (const ShopID shop : ShopLT::ShopManager())
            for (const GoodID id : ShopLT::GetShopIDList(shop))
                if (id != GoodID{fireworks})
                    byGood.emplace(static_cast<int>(id), shop);
        return byGood;
    }();
    const auto found = shops.find(good);
    return found == shops.end() ? nullptr : &found->second;
}

// What the buyer must have reached, and what is paid.
GeneralLogic::SeparatedCond condOf(const ShopRow& good)
{
    static constexpr std::array reached{specialID::BuildingID};
    return GeneralLogic::SeparateCond(good.Cond, reached);
}

std::int64_t bought(const Request& request, const ShopRow& good)
{
    auto row = request.db().query("SELECT count, day FROM shop_bought WHERE player = ? AND good = ?", request.player, good.Index);
    if (!row.step() || (good.limitKind == EachDay && row.get<std::int64_t>(1) != players::dayOf(request.now)))
        return 0;
    return row.get<std::int64_t>(0);
}

void addPairs(google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& list, int key, double value)
{
    auto* pair = list.Add();
    pair->set_key(key);
    pair->set_value(std::llround(value));
}

// The whole shelf. The shop closes at midnight and opens again at once, so that limits of a day are seen anew.
ShopPB shelf(const Request& request, ShopID shop)
{
    ShopPB answer;
    answer.set_managerid(static_cast<int>(shop));
    const HostTime midnight = std::chrono::days{players::dayOf(request.now)};
    const auto day = due::info(request.now, midnight, midnight + std::chrono::days{1});
    answer.set_systime(due::info(request.now, request.now, request.now).begintime());
    answer.set_begintime(day.begintime());
    answer.set_endtime(day.endtime());
    for (const ShopRow& good : ShopLT::ShopList(shop)) {
        if (!shopOf(good.Index))
            continue;
        auto* item = answer.add_shopitem();
        item->set_shopid(good.Index);
        item->set_detailtab(good.DetailTab);
        for (const Pair& pair : good.Cond)
            addPairs(*item->mutable_cond(), pair.key, pair.value);
        for (const Pair& pair : good.oldCond)
            addPairs(*item->mutable_oldcond(), pair.key, pair.value);
        for (const Result& result : good.Result)
            addPairs(*item->mutable_result(), result.key, result.value);
        if (good.limitKind != Unlimited) {
            item->mutable_limitdata()->set_count(bought(request, good));
            item->mutable_limitdata()->set_maxcount(good.limitCount);
        }
    }
    return answer;
}

void tellShelf(Request& request, const ShopPB& wish)
{
    const auto shops = ShopLT::ShopManager();
    const ShopID shop{wish.managerid()};
    if (std::find(shops.begin(), shops.end(), shop) == shops.end()) {
        ShopPB closed;
        closed.set_managerid(wish.managerid());
        request.refuse(STC_REQUEST_SHOP_DATA_BACK, closed, ErrDefine::Err_Shop_Close);
    }
    request.reply(STC_REQUEST_SHOP_DATA_BACK, shelf(request, shop));
}

// Some goods are only for those who don't have something: a price of 0 of it says so.
bool hasWhatItForbids(const Request& request, const PairList& cond)
{
    return std::any_of(cond.begin(), cond.end(), [&](const Pair& pair) {
        return pair.value == 0 && ItemLibClassify::GetCateIDOID(pair.key) == objectCateID::HERO && heroes::has(request, pair.key);
    });
}

// Takes the price. An error code, or 0.
int payFor(Request& request, const ShopRow& good, std::int64_t count)
{
    const auto cond = condOf(good);
    if (BuildingLogic::checkBuildingCond(HostCity{request}, cond.prerequisites).state != OperateState::NotCond)
        return ErrDefine::Err_CanNot_Receive;
    if (hasWhatItForbids(request, cond.items))
        return ErrDefine::Err_Shop_Cond;
    const std::int64_t before = bought(request, good);
    if (good.limitKind != Unlimited && before + count > good.limitCount)
        return ErrDefine::Err_CanNot_Receive;
    PairList price;
    for (const Pair& pair : cond.items)
        price.set(pair.key, pair.value * static_cast<double>(count));
    if (!Goods{request}.pay(price))
        return price.contains(objectCateID::GOLD) ? ErrDefine::Err_Shop_Cond : ErrDefine::Err_Not_Enough;
    if (good.limitKind != Unlimited)
        request.db().run("INSERT OR REPLACE INTO shop_bought (player, good, count, day) VALUES (?, ?, ?, ?)", request.player, good.Index,
                         before + count, players::dayOf(request.now));
    return ErrDefine::Err_None;
}

// Takes the price, and says what was bought.
const ShopRow& pay(Request& request, const ShopPB& wish, int action)
{
    const ShopID* const shop = shopOf(wish.shopid());
    ShopPB answer;
    answer.set_shopid(wish.shopid());
    if (!shop || wish.count() < 1 || wish.count() > mostAtOnce)
        request.refuse(action, answer, ErrDefine::Err_Shop_Close);
    answer.set_managerid(static_cast<int>(*shop));
    const ShopRow& good = *ShopLT::GetGood(*shop, GoodID{wish.shopid()});
    if (const int err = payFor(request, good, wish.count()))
        request.refuse(action, answer, err);
    return good;
}

void buy(Request& request, const ShopPB& wish)
{
    const ShopRow& good = pay(request, wish, STC_REQUEST_SHOP_BUY_BACK);
    Goods goods{request, SystemCate::ShopSys};
    items::unpack(goods, good.Result, wish.count());
    if (*shopOf(good.Index) == ShopID{objectCateID::SHOP_ITEM})
        deeds::count(request, TaskClass::ITEM_BOUGHT, static_cast<double>(wish.count()));
    ShopPB answer = shelf(request, *shopOf(good.Index));
    answer.set_shopid(good.Index);
    if (wish.use())
        for (const Result& result : good.Result)
            if (const int err = items::use(request, result.key, std::llround(result.value) * wish.count()))
                request.refuse(STC_REQUEST_SHOP_BUY_BACK, answer, err);
    request.reply(STC_REQUEST_SHOP_BUY_BACK, answer);
}

void buySpeedUp(Request& request, const ShopPB& wish)
{
    const ShopRow& good = pay(request, wish, STC_GET_AND_USE_SPEED_ITEM_BACK);
    ShopPB answer = shelf(request, *shopOf(good.Index));
    const auto countdown = due::find(request, wish.timeid());
    if (!countdown || !DueKind::of(countdown->kind).changed)
        request.refuse(STC_GET_AND_USE_SPEED_ITEM_BACK, answer, ErrDefine::Err_Not_Found_TimeID);
    std::chrono::seconds saved{0};
    for (const Result& result : good.Result) {
        const auto time = ObjectLT::speedUpTimes().find(result.key);
        if (time == ObjectLT::speedUpTimes().end())
            request.refuse(STC_GET_AND_USE_SPEED_ITEM_BACK, answer, ErrDefine::Err_Not_Enough);
        saved += std::chrono::seconds{time->second} * std::llround(result.value) * wish.count();
    }
    due::moveEnd(request, *countdown, std::max(request.now, countdown->end - saved));
    request.reply(STC_GET_AND_USE_SPEED_ITEM_BACK, answer);
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS shop_bought (
        player INTEGER NOT NULL,
        good INTEGER NOT NULL,
        count INTEGER NOT NULL,
        day INTEGER NOT NULL,
        PRIMARY KEY (player, good)) WITHOUT ROWID;
)",
                      {{{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_DATA}, handle(tellShelf)},
                       {{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY}, handle(buy)},
                       {{CMD_SHOP_MODULE, CTS_GET_AND_USE_SPEED_ITEM}, handle(buySpeedUp)}}};

} // namespace

void shops::markCastleRewards(Request& request, int lv)
{
    const ShopID shop{objectCateID::CITY_LV_REWARD_SHOP_ITEM};
    for (const GoodID good : ShopLT::GetShopIDList(shop)) {
        if (lv-- <= 0)
            return;
        const ShopRow& row = *ShopLT::GetGood(shop, good);
        request.db().run("INSERT INTO shop_bought (player, good, count, day) VALUES (?, ?, ?, ?)", request.player, row.Index,
                         row.limitCount, players::dayOf(request.now));
    }
}

int shops::soldAs(int goodToBuy)
{
    const ShopID* const shop = shopOf(goodToBuy);
    const ShopRow* const good = shop ? ShopLT::GetGood(*shop, GoodID{goodToBuy}) : nullptr;
    const bool isOne = good && good->Result.size() == 1 && good->Result.front().value == 1 && good->Result.front().rate >= 1;
    return isOne ? good->Result.front().key : 0;
}

int shops::useUp(Request& request, int item, int goodToBuy, std::int64_t count)
{
    if (goodToBuy == 0)
        return Goods{request}.pay(item, static_cast<double>(count)) ? ErrDefine::Err_None : ErrDefine::Err_Not_Enough;
    // It must hold just this, or a cheap chest would pay for a dear tool.
    if (soldAs(goodToBuy) != item)
        return ErrDefine::Err_Shop_Close;
    return payFor(request, *ShopLT::GetGood(*shopOf(goodToBuy), GoodID{goodToBuy}), count);
}

void shops::restock(const Request& request, int shop)
{
    for (const GoodID good : ShopLT::GetShopIDList(ShopID{shop}))
        request.db().run("DELETE FROM shop_bought WHERE player = ? AND good = ?", request.player, static_cast<int>(good));
}

void shops::openRevenge(Request&, int) {}
