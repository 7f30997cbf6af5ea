#pragma once

#include <cstdint>
#include <vector>

struct event_enter_alliance {};
struct event_alliance_quit_success {};
struct event_dismiss_alliance {};
struct event_bedismiss_alliance {};
struct event_beremove_alliance {};
struct event_push_alliance {
    std::vector<std::int64_t> rankingList;
};
struct event_alliance_recruit_back {};
struct event_get_alliance_by_name {};
struct event_get_alliance_by_sign {};
struct event_set_alliancebadge_success {};
struct event_add_blacklist_success {
    std::int64_t aid;
    bool blacklist;
};

// Lists that have changed.
struct event_refresh_alliancemember_list {};
struct event_refresh_applylist {};
struct event_refresh_invitelist {};
struct event_refresh_announcement {};
struct event_refresh_message_board {};
struct event_leave_message_board_success {};
struct event_refresh_neighbor_list {};
struct event_refresh_alliance_helplist {};
struct event_refresh_alliance_giftlist {};
struct event_refresh_alliance_battle_info {
    std::int64_t aid;
};

struct event_alliance_res_need_receive {};
struct event_player_res_need_receive {};
struct event_alliance_tech_list {};
struct event_alliance_tech_donate {};
struct event_alliance_tech_activation {};
struct event_alliance_tech_action_time {};
struct event_alliance_tech_cd_remove {};
struct event_alliance_tech_resh_cd {};
