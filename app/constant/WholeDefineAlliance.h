#pragma once

// Alliance ranks (post, alliancePost), also object ids with names.
namespace position_num {
enum PositionNum : int {
    AORG_APOS_NONE = 2508,
    AORG_APOS_MEMBER = 2509,
    AORG_APOS_ELITE = 2510,
    AORG_APOS_VICEPRESIDENT = 2511,
    AORG_APOS_PRESIDENT = 2512,
};
}
using position_num::PositionNum;

// Alliance notices (id of "NotifyPB").
namespace alliance_notify_enum {
enum AllianceNotifyEnum : int {
    Notify_None = 0,
    Notify_Join = 1,
    Notify_Demise = 2,
    Notify_AppointVice = 3,
    Notify_AppointElite = 4,
    Notify_AppointMember = 5,
    Notify_PlayerBeRemoved = 6,
    Notify_Dismiss = 7,
    Notify_PlayerQuit = 8,
    Notify_Fund = 9,
    Notify_Badge = 10,
    Notify_NameAndSign = 11,
    Notify_DeclareBattle = 12,
    Notify_Gift = 13,
    Notify_Invited = 14,
    Notify_CancelInvite = 15,
    Notify_RejectApply = 16,
    Notify_BeApply = 17,
    Notify_CancelApply = 18,
    Notify_RejectInvite = 19,
};
}
using alliance_notify_enum::AllianceNotifyEnum;

// Kinds of alliance reward boxes.
namespace alliance_pay_type {
enum alliancePayType : int {
    loginType = 1,
    activeType = 2,
};
}
using alliance_pay_type::alliancePayType;

// donateType of a technology donation.
namespace donate_type {
enum DonateType : int {
    Donate_Resource = 2000,
    Donate_Gold = 2001,
};
}
using donate_type::DonateType;

// activeBuffType of a technology boost.
namespace active_buff_type {
enum ActiveBuffType : int {
    ActiveBuff_Normal = 1,
    ActiveBuff_Super = 2,
};
}
using active_buff_type::ActiveBuffType;

// Buttons of a row about a member.
namespace member_cell_type {
enum MemberCellType : int {
    member_manage = 0,
    member_reinfoce = 1,
    member_look = 2,
};
}
using member_cell_type::MemberCellType;
