/*
 * Keeps the numbers of open questions and signals when one closes.
 */
#include "app/models/base/Questions.h"

void Questions::end(int number)
{
    if (open_.erase(number) > 0)
        ANSWERED.dispatch();
}

bool Questions::areAnswered(int first, int last) const
{
    // The set is sorted, so the first open number from `first` on decides; an empty range counts
    // as answered.
    const auto open = open_.lower_bound(first);
    return open == open_.end() || *open >= last;
}

Questions& questions()
{
    static Questions all;
    return all;
}
