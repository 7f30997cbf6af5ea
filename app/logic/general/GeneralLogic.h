#pragma once

#include "app/config/PairList.h"
#include "app/constant/IdRange.h"
#include "app/constant/ObjectId.h"

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Goods that somebody owns, to rules that don't care whether a client or the host asks. Private id 0 stands for all of a kind.
class GoodsView {
public:
    virtual ~GoodsView() = default;
    virtual double ownedCount(ObjectId object) const = 0;
};

// Whether something can be paid, and what gold it takes to do without the rest.
namespace GeneralLogic {

struct Amount {
    std::int64_t owned;
    std::int64_t needed;

    bool operator==(const Amount&) const = default;
};

struct CondCheck {
    bool met = true;
    std::map<int, Amount> amounts;  // one for every condition
    std::int64_t gold = 0;          // buys what is missing, as far as it has a price
    bool complete = true;           // false when something missing has none
};
CondCheck CheckCond(const GoodsView& goods, const PairList& cond);

struct Price {
    bool complete = true;  // false when something has no price
    std::int64_t gold = 0;
};
Price ExchangeCoin(const PairList& missing);

// The price in gold of not waiting. Nothing when no speed-up item has a price: then there is no instant way either.
std::optional<std::int64_t> GetMinGlod(std::int64_t seconds);

using TimePrices = std::map<std::int64_t, std::int64_t>;  // seconds that one item saves, and its price
std::int64_t GetGoldFromTimeInterval(std::int64_t seconds, const TimePrices& prices);

struct SeparatedCond {
    PairList items;
    PairList prerequisites;  // those whose ids lie in the ranges
};
SeparatedCond SeparateCond(const PairList& cond, std::span<const IdRange> ranges);
bool ValueIsInList(int value, std::span<const IdRange> ranges);
PairList MergeCond(PairList cond, const PairList& more);

std::vector<std::string> Split(std::string_view text, std::string_view separator);

}
