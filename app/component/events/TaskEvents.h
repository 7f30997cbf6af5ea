#pragma once

#include "engine/base/Clock.h"

// Tasks, the to-do list and the guide.
struct event_task_inter_maincity {
    int taskID;
};
struct event_revenge_suggested {
    int kind;
    engine::Duration time;
};
struct event_guide {};  // a lesson begins or ends
struct event_show_zhitou {};  // the strip shows its hand again

struct event_limit_challenge_list_receive {};
struct event_begin_limit_challenge_receive {};
struct event_limit_challenge_reward_receive {};
struct event_limit_challenge_stop_fire {};  // the strip takes its hand away
struct event_limit_challenge_stop_chat {
    bool state = false;
};
