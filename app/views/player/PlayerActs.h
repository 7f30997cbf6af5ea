#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

// Acts for a player, one's own included, in the order in which they are offered: on his page, and in the small
// window about him.
namespace player_act_order {
enum PlayerActOrder : int { Look, Heroes, Bonuses, Chat, Mail, Achievements, GuestBook, Alliance, Diamonds, OwnDiamonds, Invite, GoThere, Block };
}
using player_act_order::PlayerActOrder;

// Beside a feature's class, in its .cpp:
//
//     const PlayerAct invite{PlayerActOrder::Invite, {.name = "btn_invite", .title = "chat_info_invite", .state = mayInvite,
//                                                     .act = [](std::int64_t player) { ... }, .onPage = false}};
struct PlayerAct {
    enum class State { Hidden, Off, On };
    struct Param {
        std::string_view name;   // of its button
        std::string_view title;  // a text's key
        std::string_view picture{};  // on his page
        std::function<State(std::int64_t player)> state;
        std::function<void(std::int64_t player)> act;
        bool onPage = true;
        bool inWindow = true;
        std::function<int()> count{};  // that waits behind the button on one's own page
    };
    PlayerAct(int order, Param param);

    static std::vector<Param> all();  // in their order

    // For acts that make sense with others only, and for those that are one's own affair.
    static State others(std::int64_t player);
    static State own(std::int64_t player);
};
