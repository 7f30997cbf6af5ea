#pragma once

#include "app/constant/ObjectId.h"

// Heroes, their growth and the tavern.
struct event_hero_recruit_info {};
struct event_relive_hero_success {
    ObjectId hero;
};
struct event_open_hero_skill_layer {};
struct event_pop_hero_up_back {};
struct event_close_hero_up_back {};
