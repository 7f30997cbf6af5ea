#pragma once

// The kinds of due things that no player sees in a queue. Those that he sees have the numbers of QueueType.
namespace due_kinds {
enum HostDueKind : int {
    BuffEnds = 1000,
    CityBurns = 1001,
    SentenceEnds = 1002,
    AltarWorks = 1003,
    StoresGrow = 1004,
    ProsperityReturns = 1006,
    FoodEnds = 1007,
    GroundComesAgain = 1100,
    GroundComesAgainNearby = 1101,
    WanderersMove = 1102,
    GatheringEnds = 1103,
    RallySetsOut = 1104,
    LordStrikesBack = 1105,
    FriendsJoinRally = 1106,
    FriendsDefend = 1107,
    FriendsBringGoods = 1108,
    ThroneWarTurns = 1110,
    GuardianRises = 1111,
    HeroRises = 1010,
    DailyQuestsDealt = 1050,
    AllianceQuestsDealt = 1051,
    ChallengeEnds = 1052,
    LiveSkill = 1011,
    Adventure = 1012,
    StaminaGrows = 1200,
    ArenaPrize = 1201,
    ArenaRest = 1202,
    MonthlyVipEnds = 1700,
    ContestEnds = 1701,
    LuckyDrawEnds = 1702,
    DiamondsEnd = 1703,
    FirstDaysEnd = 1704,
    RedBagEnds = 1400,
    OfficerAnswers = 1300,
    LordJoins = 1301,
    LordHelps = 1302,
};
}
using due_kinds::HostDueKind;
