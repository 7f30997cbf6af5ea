#pragma once

// Trials, arena and guides that lead there.
struct event_get_free_pve_vitality {
    int index;
};
struct event_req_free_pve_vitality {
    int index;
};
struct event_pve_vitality_timer_refresh {};
