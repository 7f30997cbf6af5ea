#pragma once

#include <string>

// Trials, arena and guides that lead there.
struct event_addguide_to_trail {
    std::string trialsType;  // "pvp" or "pve"
};
struct event_start_guide_pve {};
struct event_get_free_pve_vitality {};
struct event_req_free_pve_vitality {
    int index;
};
struct event_pve_vitality_timer_refresh {};
