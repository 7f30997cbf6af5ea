/*
 * Keeps what the player owns as counts per category, then object id, then private id. Refresh and
 * clearLibrary set up the empty categories that AddItem needs, since it drops an object whose
 * category is missing. Reads go from ItemMgr to the ItemCate and its holders. GetItem, and
 * ownedCount through it, first ask the counters that OwnGoods collects from other managers, while
 * GetInstances and GetItemsByCateID read the held goods alone.
 */
#include "app/models/bag/ItemMgr.h"

#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/OwnGoods.h"
#include "app/models/base/ModuleMgr.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

#include <utility>

namespace {

constexpr int unlimited = 9999;

std::map<int, OwnGoods::Count>& counters()
{
    // A local static exists from the first call on, so OwnGoods objects in other .cpp files can
    // register during static initialization, whatever its order.
    static std::map<int, OwnGoods::Count> byCate;
    return byCate;
}

} // namespace

OwnGoods::OwnGoods(const std::vector<int>& cates, Count count)
{
    for (const int cate : cates)
        counters()[cate] = count;
}

std::optional<double> OwnGoods::count(int cate, ObjectId object)
{
    const Count* const counter = engine::lookUp(counters(), cate);
    // Nothing means that no counter is registered for the category; a counter that answers 0 still
    // gives a value.
    return counter ? std::optional{(*counter)(object)} : std::nullopt;
}

ItemHolder::ItemHolder(double ownedCount, TimeInfoPtr ownedTime) : count(ownedCount), timeInfo(std::move(ownedTime))
{
    if (!timeInfo)
        return;
    timer_ = std::make_unique<TimerItem>();
    timer_->start(timeInfo);
}

ItemCate::State ItemCate::GetState() const
{
    // An unlimited pile takes one slot, even when empty. Otherwise the division keeps its
    // fraction: 150 pieces in piles of 100 give 1.5 slots.
    return {maxstackable_ == unlimited ? 1 : itemcount_ / maxstackable_, itemcount_};
}

std::optional<OwnedItem> ItemCate::GetItem(ObjectId object) const
{
    const auto* const holders = engine::lookUp(itemholders_, object.ObjectID);
    if (!holders)
        return std::nullopt;
    if (object.PrivateID != 0) {
        const ItemHolder* const holder = engine::lookUp(*holders, object.PrivateID);
        return holder ? std::optional{OwnedItem{object, holder->count, holder->timeInfo}} : std::nullopt;
    }
    // Several instances have no common time, so only a single one passes its own on. Instances of
    // 3 and 2 pieces give a count of 5 without a time.
    OwnedItem all{object, 0, holders->size() == 1 ? holders->begin()->second.timeInfo : nullptr};
    for (const auto& [privateId, holder] : *holders)
        all.count += holder.count;
    return all;
}

std::vector<OwnedItem> ItemCate::GetInstances(int objectId) const
{
    std::vector<OwnedItem> instances;
    if (const auto* const found = engine::lookUp(itemholders_, objectId))
        for (const auto& [privateId, holder] : *found)
            instances.push_back({{objectId, privateId}, holder.count, holder.timeInfo});
    return instances;
}

std::vector<OwnedItem> ItemCate::GetAllItems() const
{
    std::vector<OwnedItem> items;
    for (const auto& [objectId, holders] : itemholders_)
        for (const auto& [privateId, holder] : holders)
            items.push_back({{objectId, privateId}, holder.count, holder.timeInfo});
    return items;
}

void ItemCate::AddItem(ObjectId object, double count, TimeInfoPtr timeInfo)
{
    // This creates an empty entry for an unknown object, which the check at the end removes again
    // if nothing was added. GetItem relies on that: an empty entry would count as owned with 0.
    auto& holders = itemholders_[object.ObjectID];
    const auto found = holders.find(object.PrivateID);
    if (found == holders.end()) {
        if (count > 0) {
            holders.try_emplace(object.PrivateID, count, std::move(timeInfo));
            itemcount_ += count;
        } else {
            engine::logWarning("{} of {}/{} are gone, but none was held", -count, object.ObjectID, object.PrivateID);
        }
    } else {
        itemcount_ += count;
        // The holder and the category's total change by the same amount. The holder keeps its
        // first time; the one passed in serves new holders only.
        found->second.count += count;
        if (found->second.count == 0)
            holders.erase(found);
    }
    if (holders.empty())
        itemholders_.erase(object.ObjectID);
}

void ItemMgr::Refresh()
{
    for (const int library : ItemLibClassify::GetLibraryList())
        clearLibrary(library);
}

void ItemMgr::clearLibrary(int library)
{
    // Assigning a fresh ItemCate discards everything held in the category, so a library must be
    // filled again afterwards.
    for (const int cate : ItemLibClassify::GetCateIDListOfStore(library))
        cates_.insert_or_assign(cate, ItemCate{ItemLibClassify::GetPileNumByCID(cate).value_or(unlimited)});
}

const ItemCate* ItemMgr::cateOf(int objectId) const
{
    return engine::lookUp(cates_, ItemLibClassify::GetCateIDOID(objectId));
}

std::optional<OwnedItem> ItemMgr::GetItem(ObjectId object) const
{
    // A counter's answer is final: at 0 the object is not owned, and the held goods are not
    // searched.
    if (const auto count = OwnGoods::count(ItemLibClassify::GetCateIDOID(object.ObjectID), object))
        return *count > 0 ? std::optional{OwnedItem{object, *count}} : std::nullopt;
    const ItemCate* cate = cateOf(object.ObjectID);
    return cate ? cate->GetItem(object) : std::nullopt;
}

std::vector<OwnedItem> ItemMgr::GetInstances(int objectId) const
{
    const ItemCate* cate = cateOf(objectId);
    return cate ? cate->GetInstances(objectId) : std::vector<OwnedItem>{};
}

std::vector<OwnedItem> ItemMgr::GetItemsByCateID(int cate) const
{
    const ItemCate* const found = engine::lookUp(cates_, cate);
    return found ? found->GetAllItems() : std::vector<OwnedItem>{};
}

double ItemMgr::ownedCount(ObjectId object) const
{
    const auto item = GetItem(object);
    return item ? item->count : 0;
}

void ItemMgr::AddItem(ObjectId object, double count, TimeInfoPtr timeInfo)
{
    ItemCate* const cate = engine::lookUp(cates_, ItemLibClassify::GetCateIDOID(object.ObjectID));
    if (!cate) {
        engine::logWarning("The item can not add to the itemcate: {}", object.ObjectID);
        return;
    }
    cate->AddItem(object, count, std::move(timeInfo));
}

ItemMgr& itemMgr()
{
    return gModuleMgr.sharedMgr<ItemMgr>();
}
