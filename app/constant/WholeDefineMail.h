/*
 * Number codes for mail and for the troop battle records that mails can carry. A mail is described
 * by several independent codes: its mailbox, its kind, its read mark and its attachment state. A
 * battle record has its own scales for steps, actions and buffs. The scales overlap in value, so a
 * number has meaning only together with its field: 2 is BATTLE_MAIL as a mailbox but MAIL_SYSTEM
 * as a kind.
 */
#pragma once

// Mailboxes (mailType).
namespace mail_type {
enum MailType : int {
    // Zero stands for the whole set, not for an unset mailbox.
    ALL_MAIL = 0,
    PERSON_MAIL = 1,
    BATTLE_MAIL = 2,
    NOTICE_MAIL = 3,
    COLLECT_MAIL = 4,
    MONSTER_MAIL = 5,
    INVESTIGATION_MAIL = 6,
    COLLECTION_MAIL = 7,
    ALLIANCE_MAIL = 8,
};
}
using mail_type::MailType;

// Kinds of mail (messageType); no 44.
namespace message_type {
enum MessageType : int {
    NOT_MESSAGE = 0,
    MAIL_CHAT = 1,
    MAIL_SYSTEM = 2,
    MAIL_ITEM = 3,
    MAIL_INVESTIGATE = 4,
    MAIL_EARLYWARN = 5,
    MAIL_THRONE_WAR = 6,
    MAIL_SOLO_EVENT_RANK = 7,
    MAIL_ALLIANCE_EVENT_RANK = 8,
    MAIL_SOLO_EVENT_GOAL = 9,
    MAIL_ALLIANCE_EVENT_GOAL = 10,
    MAIL_BATTLE_RESULT = 11,
    MAIL_ALLIANCE_EVENT_MSG = 12,
    MAIL_HERO_RELEASE = 13,
    MAIL_HERO_RESCUE = 14,
    MAIL_HERO_FLEE = 15,
    MAIL_HERO_DEATH = 16,
    MAIL_ALLIANCE_REVENUE = 17,
    MAIL_INVESTIGATE_EARLYWAPEN = 18,
    MAIL_GATHER = 19,
    MAIL_ALLIANCE_DECLARE = 20,
    MAIL_CANCEL_ALLIANCE_DECLARE = 21,
    MAIL_ALLIANCE_HELP = 22,
    MAIL_TROOP_DEATH = 23,
    MAIL_ADD_EQUIPMENT = 24,
    MAIL_GETGOLD_GIFT = 25,
    MAIL_SYN_BATTLE = 26,
    MAIL_HERO_BECAPTURED = 27,
    MAIL_HERO_CAPTURED = 28,
    MAIL_CANCEL_ALLIANCE_HELP = 29,
    MAIL_SEND_DEFAULT_ITEM = 30,
    MAIL_VERSION = 31,
    MAIL_RANSOM = 32,
    MAIL_THRONE_TAX = 33,
    MAIL_CHANGENAME = 34,
    MAIL_HERORASOM = 35,
    MAIL_THRONE_MEDAL_OF_HONOR = 36,
    MAIL_HERO_TARVEN_EXPLORE_REWARD = 37,
    MAIL_HERO_TARVEN_EXTRA_REWARD = 38,
    MAIL_LUCKY_DRAW_COUNT_REWARD = 39,
    MAIL_PVP_LOST_REWARD = 40,
    MAIL_NEW_EVENT_REWARD = 41,
    MAIL_VOUCHER_GIFT = 42,
    MAIL_BATTLE_MONSTER = 43,
    // Follows 43 directly, so a table indexed by kind needs an empty place at 44 or later entries
    // shift by one.
    MAIL_ARENA_HISTORY_RANK_CHANGE = 45,
    MAIL_ARENA_WEEK_RANKREWARD = 46,
    MAIL_MVIP_ENDED_REWARD = 47,
    MAIL_MVIP_RANK_REWARD = 48,
    MAIL_RED_PACK_TIME_OUT = 49,
    MAIL_DIAMOND_RANK = 50,
    MAIL_RECALL_ALLIANCE_HELP = 51,
    MAIL_SENDBACK_ALLIANCE_HELP = 52,
    MAIL_PVPLOST_REEWARD = 53,
    MAIL_ARENA_DAILY_RANKREWARD = 54,
};
}
using message_type::MessageType;

// Read mark (mailStatus).
namespace mail_status {
enum MailStatus : int {
    // Zero is unread, so a record with no mark set counts as unread.
    UNREAD_MAIL = 0,
    READ_MAIL = 1,
};
}
using mail_status::MailStatus;

// Attachments (attachmentStatus).
namespace attachment_status {
enum AttachmentStatus : int {
    // Zero is PROCESSOR here, so a plain nonzero test picks out UNPROCESSOR; compare by name to
    // keep the sense clear.
    PROCESSOR = 0,
    UNPROCESSOR = 1,
};
}
using attachment_status::AttachmentStatus;

// Alliance operations in mails (opType).
namespace op_type {
enum OpType : int {
    opType_Join = 1,
    opType_Quit = 2,
    opType_Out = 3,
    opType_BeOut = 4,
    opType_UpLv = 5,
    opType_DownLv = 6,
    opType_Demise = 7,
    opType_Demise_BE = 8,
    opType_Dismiss_Alliance = 9,
    opType_ShopItem = 10,
};
}
using op_type::OpType;

// Actions of a troop battle record (actionCate).
namespace action_cate {
enum ActionCate : int {
    // An attack is 0, so a truth test on the action would drop it. Values are sparse and run from
    // -1 to 505, which rules out using them directly as an array index.
    A_Atk = 0,
    A_Explosion = 1,
    A_Miss = 2,
    A_Parry = 3,
    A_BeAttack = 4,
    A_HitBack = 5,
    A_PersonDie = 6,
    A_Atk_Target = 7,
    A_Rebound = 8,
    A_ExtraAtk = 9,
    A_SkillMiss = 10,
    A_Loss = 11,
    A_LossBeAttack = 12,
    A_DieBeAttack = 13,
    A_AddHP = 106,
    A_AddSkillHP = 107,
    A_Border = 304,
    A_Ranged = 305,
    A_Siege = 306,
    A_PressingMove = 307,
    A_Move = 501,
    A_BattleBegin = 502,
    A_BattleEnd = 503,
    A_RoundBegin = 504,
    A_RoundEnd = 505,
    // Listed after the 500s though lower in value; the order of declaration is not the numeric
    // order.
    A_Text301 = 301,
    A_Text302 = 302,
    // The one negative value: it needs a signed type, and a test such as action < 100 also lets it
    // through.
    A_Hidden = -1,
};
}
using action_cate::ActionCate;

// Steps of a troop battle record (battleCate).
namespace battle_rule {
enum Battle_Rule : int {
    BattleRule_Err = 0,
    // Steps and actions number the same moments differently: the battle begins with 100 here but
    // with A_BattleBegin, 502, among the actions.
    BattleRule_BattleBegin = 100,
    BattleRule_BattleEnd = 101,
    BattleRule_RoundBegin = 102,
    BattleRule_RoundEnd = 103,
    BattleRule_ArmyMove = 104,
    BattleRule_RoundBattle = 105,
    BattleRule_NoActionMy = 1001,
    BattleRule_NoActionOt = 1002,
};
}
using battle_rule::Battle_Rule;

// Buff codes of a troop battle record.
namespace battle_buff {
enum Battle_Buff : int {
    // The P_ prefix is shared with HeroProperty, whose nonzero values start at 10000, so these
    // codes from 3010 to 3025 do not collide with it.
    P_Block = 3010,
    P_Avoid = 3011,
    P_Critcal = 3012,
    P_ArmourPiercing = 3013,
    P_DoubleAtk = 3014,
    P_Counter = 3015,
    P_Survival = 3016,
    P_Inhibit = 3020,
    P_Resistance = 3021,
    P_PriorityTarget = 3022,
    P_AtkTarget = 3023,
    P_Bloodsucking = 3024,
    P_Rebound = 3025,
};
}
using battle_buff::Battle_Buff;
