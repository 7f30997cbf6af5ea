#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineShop.h"
#include "app/logic/general/GeneralLogic.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/StoreHouse.pb.h"

#include <cstdint>
#include <vector>

// Goods that a player owns, and how they change: items, gold and the city's resources alike. All changes of one request are
// netted and told in one push, with the place that they come from.
class Goods final : public GoodsView {
public:
    explicit Goods(const Request& request, int source = 0) : request_(request), source_(source) {}

    int source() const { return source_; }
    double ownedCount(ObjectId object) const override;
    double ownedCount(int object) const { return ownedCount(ObjectId{object, 0}); }

    // A gain or a use. More than there is can't be used: that is a mistake of the caller, who must have looked.
    void change(ObjectId object, double count);
    void change(int object, double count) { change(ObjectId{object, 0}, count); }
    void gain(const PairList& list);
    // A change by what armies and carts bring into the city, or out of it: it is no gift, and leaves what was given there.
    void carry(int object, double count);
    // Changes the plain count, also where a GoodsKind takes part in changes: for that feature itself, or it would be asked again.
    void changePlain(ObjectId object, double count);
    // Changes the plain count and tells nobody: the feature does so in a message of its own.
    void changeUntold(ObjectId object, double count);

    // Pays all or nothing.
    [[nodiscard]] bool pay(const PairList& price);
    [[nodiscard]] bool pay(int object, double count) { return pay({{object, count}}); }
    // Gold that comes home one day, or goes to another player: it leaves the purse, but isn't spent.
    [[nodiscard]] bool layOutGold(double count);

    // Tells of something that has a record of its own, such as a new hero, in the same push.
    void tell(tutorial::StoreHouseItemPB item);
    // Tells that something owned has changed; goes out by itself, after the gains, as it stands at the end.
    void tellUpdate(tutorial::StoreHouseItemPB item);
    // Has a feature tell of its part once, after the goods, however much of it changes before.
    void tellAfterwards(void (*tell)(Request&));

private:
    Request request_;
    int source_;
};

// Changes to goods in a turn that haven't been told yet.
struct PendingGoods {
    std::vector<tutorial::StoreHouseItemPB> items;
    std::vector<tutorial::StoreHouseItemPB> updates;
    std::vector<int> resources;
    std::vector<std::pair<int, double>> gainedResources;
    int resourceSource = 0;
    std::vector<void (*)(Request&)> afterwards;
};

// Objects that are more than a number, such as heroes: their feature takes the change and tells of it. `cate` is the
// object's category.
class GoodsKind : Registry<GoodsKind> {
public:
    using Change = void (*)(Request&, Goods&, ObjectId object, double count);

    GoodsKind(int cate, Change change) : Registry(this, cate), cate(cate), change(change) {}
    using Registry::all;

    const int cate;
    const Change change;
};

// Puts what a library of the store house holds into the answer. Libraries that a feature doesn't fill hold the plain
// items of their categories.
class Library : Registry<Library> {
public:
    using Fill = void (*)(Request&, tutorial::StoreHouseMsg&);

    Library(int cate, Fill fill) : Registry(this), cate(cate), fill(fill) {}
    using Registry::all;

    const int cate;
    const Fill fill;
};
