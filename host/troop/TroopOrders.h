#pragma once

#include "host/core/Due.h"
#include "host/troop/Troops.h"

// Troop orders: soldiers who are being trained, built or healed until a countdown ends.
namespace troopOrders {

void begin(Request& request, QueueType kind, HostTime length, const Soldiers& soldiers);
Soldiers of(const Request& request, std::int64_t timeID);
Soldiers take(Request& request, std::int64_t timeID);  // the order is over

template <class List>
void write(const Soldiers& soldiers, List& list)
{
    for (const auto& [troop, count] : soldiers) {
        auto* entry = list.Add();
        entry->set_key(troop);
        entry->set_value(count);
    }
}

}
