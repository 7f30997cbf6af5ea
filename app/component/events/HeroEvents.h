#pragma once

#include "app/constant/ObjectId.h"

#include <cstdint>

// Heroes, their growth and the tavern.
struct event_get_herodata_back {
    std::int64_t playerID;
    ObjectId heroID;
};
struct event_hero_recruit_info {};
struct event_name_hero_success {};
struct event_relive_hero_success {};
struct event_open_hero_skill_layer {};
struct event_pop_hero_up_back {};
struct event_close_hero_up_back {};

struct event_pve_skill_buy_success {};
