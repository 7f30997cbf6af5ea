/*
 * Tells listeners what has happened to players and their logins; the type selects who hears it, so
 * empty structs suffice for some.
 */
#pragma once

#include <cstdint>

struct event_dailylogindata_success {
    int cate;
};
struct event_login_troop_joins {  // the gift of the last day
    int troop;
};
struct event_city_exiled {};
struct event_push_set_back {};
struct event_other_city_data_receive {};
struct event_search_playerinfo_success {
    int err;
    std::int64_t playerID;
};
struct event_reqplayerdata_success {
    std::int64_t playerID;
};
