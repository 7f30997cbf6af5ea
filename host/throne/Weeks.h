#pragma once

#include "host/event/Calendar.h"

#include <cstdint>
#include <vector>

// No war for the throne is like the last one: its guards stand elsewhere, and another alliance of lords is keenest. Now and then that
// alliance wants the throne itself.
namespace throne {

struct Week {
    int text;                    // what the board says of it
    std::vector<double> guards;  // which part of its soldiers stands at each site, in the order of L_Throne
    bool isClaimed;              // the keenest alliance wants to be king
};
Week weekOf(const Request& request, int kingdom, const Occasion& war);

std::int64_t keenest(const Request& request, int kingdom, const Occasion& war);  // 0 where lords have no alliance

std::optional<Occasion> nextWar(HostTime now);  // or the one that is on

}
