/*
 * Keeps the requests that managers register for each step and sends those of one step in the order
 * they were added.
 */
#include "app/models/main/StartRequests.h"

#include <map>
#include <utility>

namespace {

std::multimap<int, std::function<void()>>& requests()
{
    // Built at first use, as static StartRequest objects may come first.
    static std::multimap<int, std::function<void()>> all;
    return all;
}

} // namespace

StartRequest::StartRequest(int step, std::function<void()> send)
{
    requests().emplace(step, std::move(send));
}

void StartRequest::sendAll(int step)
{
    const auto [first, last] = requests().equal_range(step);
    for (auto request = first; request != last; ++request)
        request->second();
}
