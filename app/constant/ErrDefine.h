/*
 * Gives names to the numbers that replies, the server switch, login, the kick-off notice and raw
 * chat carry as result, state or reason. Each enum stands in its own namespace and only its type
 * name is brought out, so code writes ErrDefine::Err_Gold or err_define::Err_Gold. The enums are
 * unscoped with int beneath, so a value compares with a bare number without a cast. One number can
 * mean different things: 1 is Err_Fault, Login_Failed, Kick_Network and ACTION_BACK_SUCCESS.
 */
#pragma once

// Error codes of replies (err), and the codes behind bare numbers and text keys "tip_errdefine_N".
namespace err_define {
// The number is also the end of the text key, so Err_Gold leads to "tip_errdefine_102";
// renumbering an entry changes both what a reply means and which text is looked up.
enum ErrDefine : int {
    Err_None = 0,
    Err_Fault = 1,  // the host could not do it, through no fault of the player
    Err_Not_Enough = 24,
    Err_Not_Found_Player = 101,
    Err_Gold = 102,
    Err_Resource = 103,
    Err_Silver = 104,
    Err_Buff_Use = 150,
    Err_BattleVersion = 160,
    Err_Collect_Little = 203,
    Err_Cross_Service = 301,
    Err_Cross_Other_Service = 302,
    Err_IsNot_Current_Service = 303,
    Err_Kingdom_Full = 304,
    Err_Hero_Level = 351,
    Err_HeroIsNotIdle = 1501,
    Err_City_Position_Max = 1502,
    Err_Not_Hero = 1503,
    Err_Shop_Cond = 1701,
    Err_Shop_Close = 1702,
    Err_Hero_Exp = 1703,
    // Stands among the shop codes 1701 to 1704, away from the hero codes 351, 1501 and 1503, so a
    // range test on this stretch would count it as a shop error.
    Err_Shop_Limit = 1704,
    Err_DiamondRank_TimeEnd = 1710,
    Err_Red_Pack_Had_Over = 1727,
    Err_ChangeName_Item = 2202,
    Err_Name_Length = 2203,
    Err_Name_Taken = 2204,
    Err_Quest = 2750,
    Task_Status_Error = 2755,
    Err_Not_Found_City = 3000,
    Err_Not_Found_Building = 3001,
    Err_Building_Queue_Is_Full = 3002,
    Err_Building_OnlyOne = 3003,
    Err_Building_State = 3008,
    Err_Building_Lock = 3009,
    Err_Building_Tag_Engaged = 3016,
    Err_Building_Paralysis = 3019,
    Err_Building_MaxCount = 3029,
    Err_Active_List_Same = 3036,
    Err_Recruit_Resource = 3105,
    Err_Technology_level = 3107,
    Err_Train_Tech_Sealed = 3108,
    Err_Upgrade_Tech_Sealed = 3109,
    Err_No_Protect_Queue = 3116,
    Err_Protect_Queue_Is_Full = 3117,
    Err_Protect_OverSize = 3118,
    Err_No_Timeval = 3119,
    Err_TroopEmpty = 3120,
    Err_NoEnough_Troop = 3121,
    Err_Troop_Queue_Is_Full = 3122,
    Err_Troop_OverSize = 3123,
    Err_March_Distance = 3130,
    Err_March_Friend = 3131,
    Err_March_Protected = 3132,
    Err_March_Own_Peace = 3133,
    Err_March_Count = 3134,
    Err_March_OverSize = 3135,
    Err_March_Gone = 3136,
    Err_March_Target = 3137,
    Err_No_War_Hall = 3138,
    Err_Embassy_Full = 3139,
    Err_No_Embassy = 3140,
    Err_Carts_Resting = 3141,
    Err_Armies_Out = 3142,
    Err_First_Goods = 3143,
    Err_Castle_Low = 3144,
    Err_Rally_Full = 3145,
    Err_Pray_ID = 3201,
    Err_Pray_Cond = 3202,
    Err_Pray_Queue_Full = 3203,
    Err_Pray_Time = 3204,
    Err_CanNot_Receive = 3205,
    Err_Not_Claimed_Reward = 3206,
    Err_Not_Found_TimeID = 10000,
    Err_Not_Cancel_Time = 10004,
    Err_Text_Length = 30001,
    Err_List_Full = 30002,
    Err_Report_Gone = 30003,
    Err_Much_Written = 30004,
    // This code and those after it don't fit into 16 bits, whose highest value is 65535, so they
    // must stay a full int on the way from the reply to the text.
    Err_Site_Exsit = 89001,
    Err_SiteNum = 89002,
    Err_Block_Not_Idle = 89019,
    Err_No_Alliance = 91000,
    Err_Alliance_Right = 91001,
    Err_Has_Alliance = 91002,
    Err_Alliance_Full = 91003,
    Err_Alliance_Name = 91004,
    Err_Alliance_Tag = 91005,
    Err_Tag_Letters = 91006,
    Err_Not_Member = 91007,
    Err_Leader_Leaves = 91008,
    Err_Rank_Full = 91009,
    Err_Board_Barred = 91010,
    Err_No_Resource_Help = 91011,
    Err_Asked_Already = 91012,
    Err_Too_Early = 91013,
    Err_Research_Closed = 91014,
    Err_Research_Active = 91015,
    Err_Wish_Gone = 91016,
    Err_Arena_ChallengeCount_Buy_LimitCount = 92001,
    Err_Arena_Resting = 92002,
    Err_Arena_Moved = 92003,
    Err_Zone_Closed = 92011,
    Err_Vitality = 92012,
    Err_No_Tries = 92013,
    Err_Battle_Report = 92014,
    Err_Recruit_Times = 100122,
};
}
using err_define::ErrDefine;

// Error code of the raw server-switch state.
namespace cross_server_err_define {
enum CrossServerErrDefine : int {
    ERROR_SWITCH_SRV_SUCC = 0,
};
}
using cross_server_err_define::CrossServerErrDefine;

// State code of the raw server-switch message.
namespace cross_server_state {
// 0 means finished here and success in CrossServerErrDefine, so a bare 0 says nothing until it is
// known which of the two fields it came from.
enum CrossServerState : int {
    STATE_CODE_SWITCH_SRV_FINISH = 0,
    STATE_CODE_SWITCH_SRV_INNERGW_SYNC = 3,
};
}
using cross_server_state::CrossServerState;

// errorcode of the login reply; any other value refuses.
namespace login_error {
// The explicit numbers keep the gap at 2; without them Login_Full would become 2 and no longer
// match the reply.
enum LoginError : int {
    Login_OK = 0,
    Login_Failed = 1,  // by a fault of the host
    Login_Full = 3,
    Login_Accepted = 4,
    PROOF_REFUSED = 5,
    MAINTENANCE = 6,
    CLIENT_TOO_OLD = 7,
};
}
using login_error::LoginError;

// State code of the kick-off notice.
namespace kick_state {
// 0 is a real reason here, so a state left at zero reads as Kick_OtherLogin, not as "no reason".
enum KickState : int {
    Kick_OtherLogin = 0,
    Kick_Network = 1,
};
}
using kick_state::KickState;

// First byte of raw chat replies.
namespace action_back {
// 0 is the failure here, the reverse of Err_None and Login_OK, so testing this byte for zero as
// success would turn the result round.
enum ActionBack : int {
    ACTION_BACK_FAILED = 0,
    ACTION_BACK_SUCCESS = 1,
};
}
using action_back::ActionBack;
