#pragma once

#include <cstdint>

struct event_bunker_protectTroop_cannel {
    std::int64_t timeID;
};
struct event_refresh_tui_jian_ren_wu {};
