/*
 * Keeps for each set which of its events have come and runs its action when the last one does.
 * After that the set stays silent until refreshEventsTrigger() or a new setup.
 */
#include "app/component/CMPEventsTrigger.h"

#include <algorithm>

void CMPEventsTrigger::setupEventsTrigger(const std::vector<Set>& sets)
{
    sets_.clear();
    for (const Set& set : sets) {
        Waiting waiting{{}, set.action};
        // A name listed twice in a set makes one entry, so it needs to come once.
        for (const std::string& name : set.events)
            waiting.arrived[name] = false;
        sets_.push_back(std::move(waiting));
    }
}

void CMPEventsTrigger::notifyEvent(const std::string& name)
{
    std::vector<std::function<void()>> complete;  // an action may set up the sets anew
    for (Waiting& set : sets_) {
        const auto found = set.arrived.find(name);
        // A repeated event is passed over, so a complete set doesn't run its action again.
        if (found == set.arrived.end() || found->second)
            continue;
        found->second = true;
        if (std::all_of(set.arrived.begin(), set.arrived.end(), [](const auto& event) { return event.second; }))
            complete.push_back(set.action);
    }
    for (const auto& action : complete)
        action();
}

void CMPEventsTrigger::refreshEventsTrigger()
{
    for (Waiting& set : sets_)
        for (auto& event : set.arrived)
            event.second = false;
}
