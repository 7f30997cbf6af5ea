/*
 * Moves the machine by its table: the first row that names the event and lists the present state,
 * or "*", wins, so the order of rows decides where they overlap.
 */
#include "app/component/StateMachine.h"

#include <algorithm>

bool StateMachine::fire(Name event)
{
    const Row* row = rowFor(event);
    if (!row) {
        engine::logInfo("{}: {} means nothing in state {}", owner_, event, state_);
        return false;
    }
    if (state_ != row->to) {
        // Set before the action runs, so that an event fired inside it is judged from the new
        // state.
        state_ = row->to;
        if (const auto entering = entering_.find(state_); entering != entering_.end())
            entering->second();
    }
    // Found by the event, so it runs even if the entering action has already moved the machine on.
    if (const auto after = after_.find(event); after != after_.end())
        after->second();
    return true;
}

const StateMachine::Row* StateMachine::rowFor(Name event) const
{
    const auto found = std::find_if(rows_.begin(), rows_.end(), [&](const Row& row) {
        return row.event == event && std::any_of(row.from.begin(), row.from.end(), [&](Name from) { return from == any || from == state_; });
    });
    return found == rows_.end() ? nullptr : &*found;
}
