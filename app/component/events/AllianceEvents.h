#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct event_push_alliance {
    std::vector<std::int64_t> rankingList;
};

struct event_refresh_announcement {};

// The player belongs to another alliance than before, or to none (0). Whoever keeps something that came with the old one
// forgets it here, and asks anew.
struct event_own_alliance {
    std::int64_t before;
    std::int64_t aid;
};
struct event_enter_alliance {
    std::int64_t AllianceID;
};
struct event_beremove_alliance {};
struct event_bedismiss_alliance {};

// An alliance by that name or tag was looked for; 0 for none.
struct event_get_alliance_by_name {
    std::string name;
    std::int64_t aid;
};
struct event_get_alliance_by_sign {
    std::string sign;
    std::int64_t aid;
};
