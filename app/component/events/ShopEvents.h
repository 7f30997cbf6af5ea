#pragma once

#include <cstdint>

// Shops, chests, red packets and growth plans.
struct event_growth_plan_data_back {};
struct event_growth_plan_buy_back {};
struct event_select_free_box_back {};
struct event_Drop_Out_Chests_Get_Back {};
struct event_roulettedata_success {};

struct event_buy_redpack {
    int result;
    int id = 0;
    std::int64_t gold = 0;
};
struct event_get_redpack {
    int err;
    std::int64_t id = 0;
};
struct event_send_redpack {};
struct event_get_redpack_record {};
struct event_send_redpack_record {};
