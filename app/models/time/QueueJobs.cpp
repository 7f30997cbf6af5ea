/*
 * Keeps, by queue kind, the functions that collect the jobs under way.
 */
#include "app/models/time/QueueJobs.h"

#include "engine/base/Enrol.h"

namespace {

std::map<int, QueueJobs::Collect>& collectors()
{
    // Created on first use, since QueueJobs constants in other .cpp files may be initialised
    // before this one.
    static std::map<int, QueueJobs::Collect> byKind;
    return byKind;
}

} // namespace

QueueJobs::QueueJobs(QueueType kind, Collect collect)
{
    engine::enrol(collectors(), kind, std::move(collect), "owners of jobs");
}

const std::map<int, QueueJobs::Collect>& QueueJobs::all()
{
    return collectors();
}
