/*
 * Number codes for activities, new-player events, rankings and ranking tabs. Each enum is unscoped
 * with int beneath, so its values convert to int without a cast. The using lines bring in just the
 * type names; a value still needs its namespace or type in front, as in solo_type::Ramadan, which
 * keeps it apart from bubble::Ramadan.
 */
#pragma once

// Kinds of activities.
namespace solo_type {
// Values start at 1, so a zero-initialised variable holds none of these kinds.
enum soloType : int {
    Solo_Player = 1,
    Solo_Alliance = 2,
    Comment_Star = 3,
    Solo_Recharge = 4,
    Mvip = 5,
    Lucky_TurnTable = 6,
    Newplayer_Event = 7,
    PVE_vitality_free = 8,
    Ramadan = 9,
    Cross_Server_Attack = 10,
    Cross_Server_Def = 11,
};
}
using solo_type::soloType;

// New-player events (type).
namespace new_activity_type {
enum NewActivityType : int {
    NewEvent_Login = 1,
    NewEvent_Pow = 2,
    NewEvent_City = 3,
    NewEvent_Money = 4,
    NewEvent_Change = 5,
    NewEvent_Achievement = 6,
};
}
using new_activity_type::NewActivityType;

// Rankings (rankingType).
namespace ranking_list_type {
enum RankingListType : int {
    RL_SOLO_EVENT = 0,
    RL_ALLIANCE_EVENT = 1,
    RL_AllianceMemberEvent = 2,
    RL_THRONE_WAR_WIN_AID = 3,
    PL_THRONE_WAR_HONOR = 4,
    // The six rankings from 10 to 15 have _PID partners exactly 6 higher: RL_KillsRank is 11 and
    // RL_KillsRank_PID is 17. Later pairs do not follow that step.
    RL_PowerRank = 10,
    RL_KillsRank = 11,
    RL_DestroyRank = 12,
    RL_AttackRank = 13,
    RL_WinRank = 14,
    RL_RatioRank = 15,
    RL_PowerRank_PID = 16,
    RL_KillsRank_PID = 17,
    RL_DestroyRank_PID = 18,
    RL_AttackRank_PID = 19,
    RL_WinRank_PID = 20,
    RL_RatioRank_PID = 21,
    RL_PowerRank_PID_Current = 30,
    RL_THRONE_WAR_WIN_PID = 31,
    RL_THRONE_WAR_KILLS_PID = 32,
    RL_EquipmentPower_PID = 33,
    RL_EquipmentPower_Cross = 34,
    RL_Equipment_PID = 35,
    RL_AchievementPoint = 36,
    RL_AchievementPoint_Cross = 37,
    RL_PVEHero_ZoneTeamPowerRank_Cross = 38,
    RL_PVEHero_ArenaTeamPowerRank_Cross = 39,
    RL_PVEHero_PowerSumRank_Cross = 40,
    RL_LuckyDraw_Count = 41,
    RL_Mvip_Rank = 42,
    RL_DiamondRank = 43,
};
}
using ranking_list_type::RankingListType;

// Tabs of a ranking screen.
namespace rank_type {
enum RankType : int {
    all = 0,
    person = 1,
    alliance = 2,
};
}
using rank_type::RankType;
