#pragma once

#include "app/component/Screens.h"

#include <vector>

// Events of owned things for which no manager speaks.
struct event_item_notify_show {
    std::vector<Gain> info;
    int type = 0;  // 1: waits while a hero's growth is shown
};
struct event_item_notify_show_close {};
struct event_get_newhead_icon {
    int iconid;
};
struct event_spent {};  // gold or anything else that is owned has become less, or money is about to
struct event_vip_up {};
struct event_receive_treasure {
    std::int64_t count;
};
struct event_refresh_chapter_list {};
struct event_boom_data_back {};
struct event_show_no_online_res {};
