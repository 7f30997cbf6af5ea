/*
 * Every change goes through set, which looks the key up before it appends, so pairs keep the order
 * in which their keys first came.
 */
#include "app/config/PairList.h"

#include <algorithm>

const PairList PairList::none;

PairList::PairList(std::initializer_list<Pair> pairs)
{
    for (const Pair& pair : pairs)
        set(pair.key, pair.value);
}

const Pair* PairList::find(int key) const
{
    const auto found = std::find_if(pairs_.begin(), pairs_.end(), [key](const Pair& pair) { return pair.key == key; });
    return found == pairs_.end() ? nullptr : &*found;
}

double PairList::value(int key, double otherwise) const
{
    const Pair* pair = find(key);
    return pair ? pair->value : otherwise;
}

void PairList::set(int key, double value)
{
    if (const Pair* pair = find(key))
        pairs_[pair - pairs_.data()].value = value;
    else
        pairs_.push_back({key, value});
}

// A key that is not there yet counts as 0, so adding 5 to it stores 5.
void PairList::add(int key, double value)
{
    set(key, this->value(key) + value);
}

void PairList::add(const PairList& more)
{
    for (const auto& [key, value] : more)
        add(key, value);
}
