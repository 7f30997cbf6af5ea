#pragma once

#include <cmath>

// Prices and prizes as messages carry them, in whole numbers: addPairs(*answer.mutable_reward(), row.Reward).
template <class List, class Goods>
void addPairs(List& list, const Goods& goods)
{
    for (const auto& pair : goods) {
        auto* const entry = list.Add();
        entry->set_key(pair.key);
        entry->set_value(std::llround(pair.value));
    }
}
