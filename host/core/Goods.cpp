/*
 * Changes what a player owns in the database at once, and gathers in the turn what he is to be
 * told of it. Goods::change hands a resource to production, an object with a GoodsKind to that
 * kind, and the rest to the item table. The notes lie in the turn's PendingGoods until
 * Request::sendGoods takes them out and pushes them, which Host has done after the step itself and
 * its listeners. If the step fails before that, the notes end with the turn and nobody hears of
 * them.
 */
#include "host/core/Goods.h"

#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/core/Feature.h"
#include "host/core/Production.h"
#include "proto/BuildPB.pb.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace {

// changeUntold leaves no row at zero or below, so what a player has used up has no row here.
const Feature goodsFeature{R"(
    CREATE TABLE IF NOT EXISTS item (
        player INTEGER NOT NULL,
        object INTEGER NOT NULL,
        private INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (player, object, private)) WITHOUT ROWID;
)",
                           {}};

// A GoodsKind stands for a whole category, or for one object in a category of plain things.
const GoodsKind* kindOf(int object)
{
    // The first kind that matches wins, by its category or by the object's own number. Without a
    // match the caller treats the object as a plain count.
    const int cate = ItemLibClassify::GetCateIDOID(object);
    for (const GoodsKind* kind : GoodsKind::all())
        if (kind->cate == cate || kind->cate == object)
            return kind;
    return nullptr;
}

void note(PendingGoods& pending, ObjectId object, std::int64_t count, int source)
{
    // Entries are joined only if object and source agree. A gain of 5 and a use of 5 from one
    // source leave an entry of 0, which sendGoods drops; from two sources they go out as 5 and -5.
    for (auto& item : pending.items)
        if (toObjectId(item.objectid()) == object && item.sourcetype() == source) {
            item.set_count(item.count() + count);
            return;
        }
    auto& item = pending.items.emplace_back();
    setObjectId(item.mutable_objectid(), object);
    item.set_count(count);
    item.set_sourcetype(source);
}

void note(PendingGoods& pending, int resource, double count, int source)
{
    // Only the resource's number is kept, and once, since sendGoods asks production for the amount
    // as it is by then. A loss therefore needs no entry of its own below.
    if (std::find(pending.resources.begin(), pending.resources.end(), resource) == pending.resources.end())
        pending.resources.push_back(resource);
    if (count > 0) {
        pending.gainedResources.emplace_back(resource, count);
        // The message has room for one source, so that of the last gain stands for them all.
        pending.resourceSource = source;
    }
}

} // namespace

double Goods::ownedCount(ObjectId object) const
{
    if (production::isResource(object.ObjectID))
        return production::amount(request_, object.ObjectID);
    // A PrivateID of 0 asks for every row of the object. With 2 under private number 0 and 3 under
    // 7, asking for 0 gives 5 and asking for 7 gives 3.
    return request_.db()
        .value<double>("SELECT sum(count) FROM item WHERE player = ? AND object = ? AND (private = ? OR ? = 0)", request_.player, object.ObjectID,
                       object.PrivateID, object.PrivateID)
        .value_or(0);
}

void Goods::change(ObjectId object, double count)
{
    // What is lost may count for more by today's tables than it once gave.
    if (object.ObjectID == objectCateID::POWER && count < 0)
        count = std::max(count, -ownedCount(object));
    // After the cap above, a loss of 40 from a POWER of 30 goes on as 30, and a loss from nothing
    // ends here.
    if (count == 0)
        return;
    // Host calls the TurnEnd listeners for the players in this set, so whoever gains or loses
    // something must be in it.
    request_.turn().players.insert(request_.player);
    if (production::isResource(object.ObjectID)) {
        production::change(request_, object.ObjectID, count);
        return note(request_.turn().goods[request_.player], object.ObjectID, count, source_);
    }
    // From here on the kind's handler has to store the change and tell of it: nothing is noted for
    // it here.
    if (const GoodsKind* kind = kindOf(object.ObjectID))
        return kind->change(request_, *this, object, count);
    changePlain(object, count);
}

void Goods::carry(int object, double count)
{
    if (!production::isResource(object))
        return change(object, count);
    if (count == 0)
        return;
    request_.turn().players.insert(request_.player);
    production::add(request_, object, count);
    note(request_.turn().goods[request_.player], object, count, source_);
}

void Goods::changePlain(ObjectId object, double count)
{
    changeUntold(object, count);
    // Rounded as in changeUntold, so that the player hears of just what was stored: 0.4 gives
    // neither row nor note, 2.5 gives 3 and -2.5 gives -3.
    if (const auto whole = std::llround(count))
        note(request_.turn().goods[request_.player], object, whole, source_);
}

void Goods::changeUntold(ObjectId object, double count)
{
    const auto whole = static_cast<std::int64_t>(std::llround(count));
    if (whole == 0)
        return;
    // A use of something without a row inserts a negative count, which the check below finds, just
    // as it finds a row that has sunk below zero.
    request_.db().run("INSERT INTO item (player, object, private, count) VALUES (?, ?, ?, ?) "
                      "ON CONFLICT DO UPDATE SET count = count + excluded.count",
                      request_.player, object.ObjectID, object.PrivateID, whole);
    {
        // The braces end this query before the row that it stands on may be deleted.
        auto row = request_.db().query(
            "SELECT count FROM item WHERE player = ? AND object = ? AND private = ?", request_.player, object.ObjectID, object.PrivateID);
        if (row.step() && row.get<std::int64_t>(0) < 0)
            throw std::logic_error{"more of " + std::to_string(object.ObjectID) + " is used than there is"};
    }
    request_.db().run("DELETE FROM item WHERE player = ? AND object = ? AND private = ? AND count = 0", request_.player, object.ObjectID,
                      object.PrivateID);
}

void Goods::gain(const PairList& list)
{
    for (const Pair& pair : list)
        change(pair.key, pair.value);
}

bool Goods::pay(const PairList& price)
{
    // The whole price is looked at before anything is taken, so a refusal leaves no part of it
    // paid.
    for (const Pair& pair : price)
        if (pair.value < 0 || std::ceil(ownedCount(pair.key)) < pair.value)
            return false;
    // A stock may have a fraction. With 9.3 owned and a price of 10, rounding up lets the payment
    // pass, and the smaller number, 9.3, is taken, so that the stock ends at 0 and not below.
    for (const Pair& pair : price)
        change(pair.key, -std::min(pair.value, ownedCount(pair.key)));
    return true;
}

bool Goods::layOutGold(double count)
{
    if (count < 0 || ownedCount(objectCateID::GOLD) < count)
        return false;
    // changePlain doesn't enter the player as change does, so it happens here, or his TurnEnd
    // listeners might not be called.
    request_.turn().players.insert(request_.player);
    changePlain({objectCateID::GOLD, 0}, -count);
    return true;
}

void Goods::tell(tutorial::StoreHouseItemPB item)
{
    item.set_sourcetype(source_);
    // An item told here needs a count other than 0, since sendGoods drops those with 0.
    request_.turn().goods[request_.player].items.push_back(std::move(item));
}

void Goods::tellUpdate(tutorial::StoreHouseItemPB item)
{
    item.set_sourcetype(source_);
    auto& updates = request_.turn().goods[request_.player].updates;
    // Only the latest state of an object goes out, so an earlier update of the same one is
    // removed.
    std::erase_if(updates, [&](const auto& earlier) { return toObjectId(earlier.objectid()) == toObjectId(item.objectid()); });
    updates.push_back(std::move(item));
}

void Goods::tellAfterwards(void (*tell)(Request&))
{
    auto& afterwards = request_.turn().goods[request_.player].afterwards;
    // Functions are compared by their address: a feature must hand over the same one each time to
    // be called once.
    if (std::find(afterwards.begin(), afterwards.end(), tell) == afterwards.end())
        afterwards.push_back(tell);
}

// Turn's goods hold PendingGoods, which is only complete in Goods.h, so Turn is built and
// destroyed where that is known.
Turn::Turn(Host& host, engine::Database& db, HostTime now) : host(host), db(db), now(now) {}
Turn::~Turn() = default;

void Request::sendGoods()
{
    // The entry leaves the turn before it is sent. If a feature called at the end changes goods
    // again, a new entry begins, and tellAll finds it in its next round.
    const auto entry = turn_.goods.extract(player);
    if (!entry)
        return;
    PendingGoods& pending = entry.mapped();
    std::erase_if(pending.items, [](const auto& item) { return item.count() == 0; });
    if (!pending.items.empty()) {
        tutorial::StoreHouseMsg message;
        for (auto& item : pending.items)
            *message.add_item() = std::move(item);
        push(CMD_STORE_HOUSE, STC_USE_OR_ADD_OBJECT_BACK, message);
    }
    if (!pending.updates.empty()) {
        tutorial::StoreHouseMsg message;
        for (auto& item : pending.updates)
            *message.add_item() = std::move(item);
        push(CMD_STORE_HOUSE, STC_USE_UPDATE_OBJECT_BACK, message);
    }
    if (!pending.resources.empty()) {
        tutorial::CityDataListPB message;
        auto* city = message.add_citydatalist();
        setObjectId(city->mutable_cityid(), cityID);
        production::describe(*this, pending.resources, *city->mutable_cityresource());
        // Each gain goes out and is rounded by itself: 0.4 twice gives two entries of 0. The
        // amounts above come from production and don't depend on these.
        for (const auto& [resource, count] : pending.gainedResources) {
            auto* gain = message.add_addresourcelist();
            gain->set_key(resource);
            gain->set_value(std::llround(count));
        }
        message.set_systemcate(pending.resourceSource);
        push(CMD_CITY_RESOURCE_MODULE, STC_UPDATE_CITY_RESOURCE_DATA, message);
    }
    for (const auto tell : pending.afterwards)
        tell(*this);
}
