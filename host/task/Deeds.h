#pragma once

#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

class HostCity;

// Deeds that players have done in their lives. Each feature counts its own where they happen, once:
//
//     deeds::count(request, TaskClass::PRODUCE_ARMY, 20, 0, troop);
//     deeds::count(request, CountedDeed::heroRecruited);
//
// Tasks, achievements, challenges and contests look at the totals and need no word from the feature.
struct Deed {
    TaskClass kind;
    int goods;   // a resource, or a CountedDeed
    int object;
    double number;
};

namespace deeds {

void count(const Request& request, TaskClass kind, double number = 1, int goods = 0, int object = 0);
void count(const Request& request, CountedDeed deed, double number = 1);

bool isMeant(const TaskTarget& target, const Deed& deed);  // does it count for the target

}

// How far a player is in what targets ask for. Levels, won zones, beaten monsters and the number of buildings are looked up
// in the world; deeds count from the first day. Whoever counts from a later day keeps the total of that day.
class Progress {
public:
    explicit Progress(const Request& request);
    ~Progress();

    std::int64_t of(const TaskTarget& target) const;
    bool reaches(const std::vector<TaskTarget>& targets) const;

    static bool isDeed(const TaskTarget& target);  // counted, not looked up

private:
    const HostCity& city() const;
    double total(const TaskTarget& target) const;

    Request request_;
    mutable std::unique_ptr<HostCity> city_;
    mutable std::map<int, int> levels_;  // of its buildings: dozens of targets ask for the same few
    mutable std::map<int, std::vector<Deed>> totals_;  // by class
};

// Looks at a player's totals after each turn that changed something of his.
class DeedWatcher : Registry<DeedWatcher> {
public:
    explicit DeedWatcher(void (*look)(Request&, const Progress&)) : Registry(this), look(look) {}
    using Registry::all;

    void (*const look)(Request&, const Progress&);
};

// Hears of each deed at once.
class DeedListener : Registry<DeedListener> {
public:
    explicit DeedListener(void (*hear)(Request&, const Deed&)) : Registry(this), hear(hear) {}
    using Registry::all;

    void (*const hear)(Request&, const Deed&);
};
