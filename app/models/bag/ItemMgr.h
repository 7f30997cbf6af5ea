#pragma once

#include "app/logic/general/GeneralLogic.h"
#include "app/models/time/TimerItem.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

struct OwnedItem {
    ObjectId objectid;
    double count = 0;
    TimeInfoPtr timeInfo{};  // nothing for a thing that lasts
};

// Some pieces of one object with a time of their own.
class ItemHolder {
public:
    ItemHolder(double count, TimeInfoPtr timeInfo);

    double count;
    TimeInfoPtr timeInfo;

private:
    std::unique_ptr<TimerItem> timer_;
};

// All owned objects of one category.
class ItemCate {
public:
    struct State {
        double slotsnum;
        double itemcount;
    };

    explicit ItemCate(int maxstackable) : maxstackable_(maxstackable) {}

    State GetState() const;
    std::optional<OwnedItem> GetItem(ObjectId object) const;
    std::vector<OwnedItem> GetInstances(int objectId) const;
    std::vector<OwnedItem> GetAllItems() const;
    void AddItem(ObjectId object, double count, TimeInfoPtr timeInfo);

private:
    int maxstackable_;
    double itemcount_ = 0;
    std::map<int, std::map<int, ItemHolder>> itemholders_;  // by object id and private id
};

// Everything owned that no feature's manager models itself.
class ItemMgr final : public GoodsView {
public:
    ItemMgr() { Refresh(); }
    void Refresh();
    void clearLibrary(int library);

    // For private id 0 the count of all instances. Nothing when none is held.
    std::optional<OwnedItem> GetItem(ObjectId object) const;
    std::vector<OwnedItem> GetInstances(int objectId) const;
    std::vector<OwnedItem> GetItemsByCateID(int cate) const;
    double ownedCount(ObjectId object) const override;
    std::int64_t wholeCount(int objectId) const { return static_cast<std::int64_t>(ownedCount({objectId, 0})); }  // as many as can be given away

    // A negative count takes away. What is not held yet comes into being with a count above 0, and goes with exactly 0.
    void AddItem(ObjectId object, double count, TimeInfoPtr timeInfo = {});

private:
    const ItemCate* cateOf(int objectId) const;

    std::map<int, ItemCate> cates_;
};

ItemMgr& itemMgr();
