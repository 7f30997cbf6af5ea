#pragma once

#include <cstdint>

// Events, rankings and sharing.
struct event_solo_event_data {};
struct event_mvip_event_data {};
struct event_mvipData_event_data {};
struct event_new_event_data_back {};
struct event_refresh_sever_time {};
struct enent_lostrewarddata_back {};

struct event_request_diamond_data {};
struct event_request_send_diamond_data {};
struct event_receive_diamond_data {
    std::int64_t playerID;
};
struct event_ramadan_data_back {};
struct event_ramadan_reward_back {
    int ramadanpos;
};

struct event_discuss_back {};  // the back key while the forum is open
struct event_request_shared_data_success {};
struct event_request_bunding_email_data_success {};
