/*
 * Goes by the message type of a letter: boxOf picks the box for it, and enclosures finds where in
 * the message its goods stand. Neither changes the letter.
 */
#include "app/logic/mail/MailRules.h"

namespace MailRules {

MailType boxOf(int kind)
{
    switch (kind) {
    case MessageType::MAIL_CHAT: return MailType::PERSON_MAIL;
    case MessageType::MAIL_INVESTIGATE:
    case MessageType::MAIL_EARLYWARN:
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN: return MailType::INVESTIGATION_MAIL;
    case MessageType::MAIL_BATTLE_RESULT:
    case MessageType::MAIL_HERO_RELEASE:
    case MessageType::MAIL_HERO_RESCUE:
    case MessageType::MAIL_HERO_FLEE:
    case MessageType::MAIL_HERO_DEATH:
    case MessageType::MAIL_HERO_BECAPTURED:
    case MessageType::MAIL_HERO_CAPTURED:
    case MessageType::MAIL_RANSOM:
    case MessageType::MAIL_CHANGENAME:
    case MessageType::MAIL_HERORASOM:
    case MessageType::MAIL_PVP_LOST_REWARD: return MailType::BATTLE_MAIL;
    case MessageType::MAIL_GATHER: return MailType::COLLECTION_MAIL;
    case MessageType::MAIL_BATTLE_MONSTER: return MailType::MONSTER_MAIL;
    case MessageType::MAIL_SYSTEM:
    case MessageType::MAIL_ALLIANCE_EVENT_MSG:
    case MessageType::MAIL_ALLIANCE_DECLARE:
    case MessageType::MAIL_CANCEL_ALLIANCE_DECLARE:
    case MessageType::MAIL_ALLIANCE_HELP:
    case MessageType::MAIL_SYN_BATTLE:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP:
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP: return MailType::ALLIANCE_MAIL;
    // A kind that is not listed lands among the notices, so each letter has a box.
    default: return MailType::NOTICE_MAIL;
    }
}

const Enclosures& enclosures(const tutorial::Mail& letter)
{
    // The result is a reference, so the empty list must live on after the call. The other results
    // point into the letter, which must outlive them.
    static const Enclosures nothing;
    switch (letter.messagetype()) {
    // Without this line a ransom would fall to the default and offer whatever goods the letter
    // holds.
    case MessageType::MAIL_RANSOM: return nothing;
    case MessageType::MAIL_ADD_EQUIPMENT: return letter.equipment().equipdata();
    case MessageType::MAIL_GETGOLD_GIFT: return letter.getgoldgift().reward();
    case MessageType::MAIL_VERSION: return letter.version().itemlist();
    case MessageType::MAIL_THRONE_TAX: return letter.thronetax().itemlist();
    case MessageType::MAIL_THRONE_MEDAL_OF_HONOR: return letter.thronemedalofhonor().itemlist();
    case MessageType::MAIL_HERO_TARVEN_EXPLORE_REWARD: return letter.heroexploreattachment().rewarddata();
    // Its own items come first, and the rewards of the rank count only when there are none. With
    // neither, the list is empty, since protobuf gives a default message for one that is not set.
    default: return letter.item_size() > 0 ? letter.item() : letter.rankinfo().reward();
    }
}

}
