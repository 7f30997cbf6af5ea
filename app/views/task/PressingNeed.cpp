/*
 * Picks the need to name: the lowest order among those that have words and aren't resting.
 */
#include "app/views/task/PressingNeed.h"

#include "engine/base/Scheduler.h"

const PressingNeed* PressingNeed::first()
{
    const PressingNeed* first = nullptr;
    for (const PressingNeed* const need : all())
        if ((!first || need->order < first->order) && need->quietUntil_ <= engine::scheduler().now() && !need->text().empty())
            first = need;
    return first;
}

void PressingNeed::answer() const
{
    // The rest begins before go(), so first() passes over this need from then on.
    quietUntil_ = engine::scheduler().now() + rest;
    go();
}
