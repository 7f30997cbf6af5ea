#pragma once

// Heroes, their growth and the tavern.
struct event_hero_recruit_info {};
struct event_relive_hero_success {};
struct event_open_hero_skill_layer {};
struct event_pop_hero_up_back {};
struct event_close_hero_up_back {};
