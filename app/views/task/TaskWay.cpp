/*
 * Keeps the finders that TaskWay constructors register and answers a target with the first one
 * that fits.
 */
#include "app/views/task/TaskWay.h"

namespace {

struct Entry {
    TaskClass kind;
    TaskWay::Find find;
    TaskWay::IsMeant isMeant;
};

std::vector<Entry>& entries()
{
    // Made on first use, since constants elsewhere may register before this file's own globals
    // exist.
    static std::vector<Entry> all;
    return all;
}

} // namespace

TaskWay::TaskWay(TaskClass kind, Find find, IsMeant isMeant)
{
    entries().push_back({kind, find, isMeant});
}

Way TaskWay::to(const TaskTarget& target)
{
    for (const Entry& entry : entries())
        if (entry.kind == target.targetClass && (!entry.isMeant || entry.isMeant(target.object)))
            return entry.find(target);
    return {};
}
