#pragma once

// Trials, arena and guides that lead there.
struct event_show_trialbattle {};
struct event_saodan_to_lost {};
struct event_refresh_facelayer_box {};
struct event_pve_army_march {
    bool shaodan = false;
};
struct event_get_free_pve_vitality {};
struct event_req_free_pve_vitality {
    int index;
};
struct event_pve_vitality_timer_refresh {};
struct event_arena_battle_record_back {};
struct event_set_arena_formation {};
