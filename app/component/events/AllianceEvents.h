#pragma once

#include <cstdint>
#include <vector>

struct event_push_alliance {
    std::vector<std::int64_t> rankingList;
};

struct event_refresh_announcement {};

struct event_beremove_alliance {};
