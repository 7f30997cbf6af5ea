#pragma once

#include "app/models/recharge/RechargeMgr.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <string>

// A package of gold with its price: an offer that ends spans the width, what is always sold is a tile.
class FirstPayCell final : public Row {
public:
    explicit FirstPayCell(bool isTile = false);

    static int rowId(const RechargeProduct& product) { return product.id; }
    void setData(const RechargeProduct& product);

private:
    void showTime();

    RechargeProduct product_{};
    bool isTile_;
    Listener tick_;
};

std::string playMoney();                             // where nobody is charged, every price has this beside it; else nothing
std::string nameOf(const RechargeProduct& product);  // two of the same offer differ

// As much gold as the money buys: some coins, then purses on a heap.
void showHeap(Node& heap, std::int64_t gold);
