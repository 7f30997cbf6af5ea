/*
 * Keeps the counters that managers register for parts of the main screen and adds them up on
 * request; a part without counters gives 0.
 */
#include "app/models/main/MainNews.h"

#include <map>
#include <utility>

namespace {

std::multimap<int, std::function<int()>>& counts()
{
    // Built at first use, so a Count in another .cpp can register at any time during startup.
    static std::multimap<int, std::function<int()>> all;
    return all;
}

} // namespace

MainNews::Count::Count(int part, std::function<int()> count)
{
    counts().emplace(part, std::move(count));
}

int MainNews::count(int part)
{
    int sum = 0;
    const auto [first, last] = counts().equal_range(part);
    for (auto count = first; count != last; ++count)
        sum += count->second();
    return sum;
}

MainNews& mainNews()
{
    static MainNews news;
    return news;
}
