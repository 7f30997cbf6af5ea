/*
 * Keeps goods that vanish after a time by tying each single item to a countdown. The countdown's
 * number serves as the item's private ID, so both must be created and removed together. Adding
 * begins the countdown before the item is booked under its number. Using one early drops the
 * countdown before the item, while a countdown that runs out takes whatever is still owned.
 * Ordinary changes in the count of the two registered objects are led into the same paths.
 */
#include "host/bag/TimedGoods.h"

#include "app/constant/ShopGoods.h"
#include "app/constant/objectCateID.h"
#include "host/core/Goods.h"

#include <cmath>

namespace {

constexpr int thingIsGone = 1005;
constexpr HostTime theyKeep = std::chrono::days{2};

void isGone(Request& request, const Due& due)
{
    const ObjectId object{static_cast<int>(due.subject), static_cast<int>(due.timeID)};
    Goods goods{request};
    goods.changePlain(object, -goods.ownedCount(object));
}
const DueKind end{thingIsGone, isGone};

// Gives private ID 0 if the player has none with a running countdown. Of two that end together the
// lower timeID goes first.
ObjectId firstToGo(const Request& request, int object)
{
    auto row = request.db().query("SELECT private FROM item JOIN due ON timeID = private WHERE item.player = ? AND object = ? "
                                  "ORDER BY end, timeID LIMIT 1",
                                  request.player, object);
    return row.step() ? ObjectId{object, row.get<int>(0)} : ObjectId{object, 0};
}

// Whoever doesn't say which one uses the one that would be gone first.
void changeOneByOne(Request& request, Goods& goods, ObjectId object, double count)
{
    // At most one of the two loops runs: for a count of -2 this one starts at -2 and ends at once,
    // and the other removes two items.
    for (auto gained = std::llround(count); gained > 0; --gained)
        timedGoods::add(request, object.ObjectID, theyKeep);
    for (auto used = std::llround(-count); used > 0; --used) {
        const ObjectId one = object.PrivateID ? object : firstToGo(request, object.ObjectID);
        due::drop(request, one.PrivateID);
        goods.changePlain(one, -1);
    }
}
const GoodsKind boxes{objectCateID::HOLIDAY_BOX, changeOneByOne};
const GoodsKind portals{SpecialItem::TIME_SENIOR_PORTIAL, changeOneByOne};

}

namespace timedGoods {

void add(Request& request, int object, HostTime keeps)
{
    const auto timeID = due::begin(request, thingIsGone, keeps, object);
    const ObjectId one{object, static_cast<int>(timeID)};
    Goods goods{request};
    // Booked without a message, because the one built below must also carry the time that is left.
    goods.changeUntold(one, 1);
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), one);
    item.set_count(1);
    *item.mutable_timeinfo() = timeOf(request, one)->info(request.now);
    goods.tell(std::move(item));
}

// The private ID alone proves nothing, as other kinds of countdown are numbered too. Kind and
// object must both match.
std::optional<Due> timeOf(const Request& request, ObjectId object)
{
    const auto due = object.PrivateID ? due::find(request, object.PrivateID) : std::nullopt;
    return due && due->kind == thingIsGone && due->subject == object.ObjectID ? due : std::nullopt;
}

}
