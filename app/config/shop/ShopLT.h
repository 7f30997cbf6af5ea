#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "app/config/Table.h"

// A shop and a good of it are both object ids; as types of their own they can't be swapped.
enum class ShopID : int {};
enum class GoodID : int {};

struct ShopRow {
    int Index;
    PairList Cond;  // the price; a level gift has the castle level that it needs
    ResultList Result;
    int limitKind, limitCount;  // column LimitCount
    int ShopState;
    PairList oldCond;
    int first;
    ResultList firstResult;
    int DetailTab;

    static ShopRow read(const TableRow& row);
};

struct ReplaceCondRow {
    int Index;
    int Count;
    int Replace;  // the gold that stands in for one unit of Count

    static ReplaceCondRow read(const TableRow& row);
};

// The goods of every shop, the gold that replaces what is missing, and the recharge levels.
// Nothing is answered for a shop or good that doesn't exist, and it is logged.
class ShopLT {
public:
    static const ShopRow* GetGood(ShopID shop, GoodID good);
    static const PairList* GetCond(ShopID shop, GoodID good);
    static const ResultList* GetResult(ShopID shop, GoodID good);
    static std::optional<std::pair<int, int>> GetLimitCount(ShopID shop, GoodID good);  // kind and count
    static std::optional<int> GetDetailTab(ShopID shop, GoodID good);

    static const std::vector<GoodID>& GetShopIDList(ShopID shop);  // in the order of the shelf
    static const std::deque<ShopRow>& ShopList(ShopID shop);

    static std::optional<int> GetBuffID(ShopID shop);
    static std::vector<ShopID> ShopManager();

    static const std::vector<const ShopRow*>* GetBuffShopItemList(int tab);
    static const std::deque<ShopRow>& GetBuffShopList();

    static const std::deque<ReplaceCondRow>& ReplaceCond();
    static std::optional<int> GetGoldCount(int object, int count);

    static std::int64_t GetEXP(int lv);  // recharge that fills a level; 0 from the top on
    static const ResultList* GetGoldReward(int lv);
    static int GetGoeGoldMaxLv();
};
