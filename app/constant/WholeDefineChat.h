/*
 * Number codes for chat: the channel, the conversation, the kind of message, its bubble, marquee
 * entries and translation sources. The enums are separate scales that all convert to int, so the
 * compiler does not stop one code from being passed as another through an int. The same number
 * means different things by field: 2 is UNION_CHAT as a channel but Chat_Share_Resource as a
 * message kind.
 */
#pragma once

// Chat channels (chatType, type of a red bag).
namespace chat_type {
enum ChatType : int {
    COUNTRY_CHAT = 1,
    UNION_CHAT = 2,
    PERSONAL_CHAT = 3,
    SYSTEM_MESSAGE_CHAT = 4,
    MARQUEE_CHAT = 5,
};
}
using chat_type::ChatType;

// Conversations that are no partner.
namespace conversation_key {
enum ConversationKey : int {
    // These keys lie far from the channel numbers 1 to 5 of ChatType, so a channel must be mapped
    // and not cast to a key.
    Talk_Alliance = 998,
    Talk_Kingdom = 999,
};
}
using conversation_key::ConversationKey;

// Kinds of chat messages (messageId).
namespace chat_cate {
enum ChatCate : int {
    // Plain text is 0, so a message whose kind was left at zero reads as text. The numbering has
    // gaps, such as 8 and 9, and an int cast to this type may hold such a value; a switch needs a
    // default branch.
    Chat_Text = 0,
    Chat_Share_City = 1,
    Chat_Share_Resource = 2,
    Chat_Share_Monster = 3,
    Chat_SharePVPBattleRecord = 4,
    Chat_ShareBattleRecord = 5,
    Chat_RedPack = 6,
    Chat_Recruit_Send = 7,
    Chat_Join = 10,
    Chat_Quit = 11,
    Chat_Out = 12,
    Chat_Demise = 13,
    Chat_AppointVice = 14,
    Chat_AppointElite = 15,
    Chat_BeHit = 16,
    Chat_Alliance_BeAttack = 17,
    Chat_Alliance_Donate_Gold = 18,
    Chat_Add_ResourceHelp = 19,
    Chat_RedPack_System = 20,
    MergeGemstone = 40,
    MergeMaterial = 41,
    MergeEquipment = 42,
    GatherMaterial = 43,
    KillSaveGem = 44,
    OpenMaterial = 45,
    OpenGem = 46,
    CompleteQuest = 47,
    KillMonster = 48,
    BlessingGift = 49,
    Chat_TroopUp = 50,
    Chat_Troop_Intensive_Lv = 51,
    Roulette_NoColor = 52,
    Chat_Send_Diamond = 53,
    Chat_Throne_King_Login = 54,
    Chat_Player_Send = 70,
    Chat_Throne_Begin = 71,
    Chat_Throne_Winner = 72,
    Chat_Throne_Win_NPC = 73,
    Chat_Throne_NPC_Begin_Attack = 74,
    Chat_Throne_NPC_Begin_Refresh = 75,
    Chat_Hero_Recruit = 76,
    Chat_Hero_UpgradeStar = 77,
    Chat_Hero_UpgradeLayer = 78,
    Chat_ArenaChangeTop = 79,
    Chat_ArenaChangeCount = 80,
    Chat_ArenaWinningStreak = 81,
    Chat_FinishArenaWinningStreak = 82,
    Chat_Fireworks = 83,
    Chat_Voice = 130,
};
}
using chat_cate::ChatCate;

// Chat bubbles (bubble); 0 is the plain one.
namespace bubble {
enum Bubble : int {
    Blue = 1,
    Ramadan = 2,
};
}
using bubble::Bubble;

// Entries of the marquee line.
namespace marquee_type {
enum marqueeType : int {
    playerSendType = 1,
    GMNoticeType = 2,
    otherType = 3,
};
}
using marquee_type::marqueeType;

namespace translate_type {
enum TranslateType : int {
    realmsg = 0,
    mailhmsg = 1,
};
}
using translate_type::TranslateType;
