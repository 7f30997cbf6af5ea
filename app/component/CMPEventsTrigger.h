#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

// Runs an action once all events of its set have come, in any order.
class CMPEventsTrigger {
public:
    struct Set {
        std::vector<std::string> events;
        std::function<void()> action;
    };

    void setupEventsTrigger(const std::vector<Set>& sets);
    void notifyEvent(const std::string& name);
    void refreshEventsTrigger();  // the actions stay; all events must come again

private:
    struct Waiting {
        std::map<std::string, bool> arrived;
        std::function<void()> action;
    };
    std::vector<Waiting> sets_;
};
