#pragma once

#include <map>
#include <optional>

#include "app/config/TableRow.h"

// An item's conditions for being used, and what using it gives. Items that start a bonus have a duration and a type.
struct ObjectRow {
    int Index;
    PairList Cond;
    ResultList Result;
    PairList SellResult;
    std::optional<int> NeedTime;
    int Type = 0;
};

class ObjectLT {
public:
    // Nothing for an item that can't be used from the bag.
    static const PairList* GetCond(int item);
    static const ResultList* GetResult(int item);
    static const PairList* GetSellResult(int item);
    static std::optional<int> GetNeedTime(int item);  // of a bonus, in seconds

    struct TypedResult {
        int key;
        double value;
        int Type;  // two bonuses of one type and addition replace each other
    };
    static std::vector<TypedResult> GetResultandType(int item);
    static const ResultList* GetBuffResult(int item) { return GetResult(item); }

    // Seconds that each speed-up item takes off a countdown. The price of finishing at once is made of them.
    static const std::map<int, int>& speedUpTimes();
};

class SpecialIDSegmentLT {
public:
    static bool CheckObjectIDInObjectNotForSale(int item);
    static bool CheckObjectIDInUnlockTechID(int technology);  // does it open a kind of troop instead of raising something?
};

struct StoreHouseRow {
    int Index;  // the number by which client and host name a library
    std::vector<int> ObjectCate;

    static StoreHouseRow read(const TableRow& row);
};
const std::vector<StoreHouseRow>& L_StoreHouse();

struct ObjectGroupSetRow {
    int Index;  // category
    int Count;  // items in one slot; 9999 means without limit

    static ObjectGroupSetRow read(const TableRow& row);
};
const std::vector<ObjectGroupSetRow>& L_ObjectGroupSet();
