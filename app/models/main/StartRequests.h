#pragma once

#include <functional>

// Start requests of the main screen when it opens, so that every screen and badge finds its data. The steps go out a
// tenth of a second apart, in this order; each answer goes to the manager that asked.
namespace start_step {
enum StartStep : int {
    Always = 0,  // at once, also on the way back from a battle, when nothing else is asked again
    Shops,
    Mail,
    AllianceHelp,
    AllianceGifts,
    AllianceWars,
    Chat,
    MapSites,
    Embassy,
    Rankings,
    AllianceResources,
    ChallengesAndBlessings,
    Notices,
    ServerTime,
    GrowthPlan,
    Heroes,
    Achievements,
    Trials,
    WorldShop,
    OtherServers,
    Turntable,
    AllianceActiveness,
    AllianceWelfare,
    Surroundings,
    Chests = 26,
    LostReward,
    NewPlayerEvent,
    SeasonalEvent,
    MarchLooks,
    Last = MarchLooks,
};
}
using start_step::StartStep;

// Beside a manager's class, in its .cpp:
//
//     const StartRequest mails{StartStep::Mail, [] { mailMgr().requestFirstPages(); }};
struct StartRequest {
    StartRequest(int step, std::function<void()> send);

    static void sendAll(int step);
};
