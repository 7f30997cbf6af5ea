#include "app/util/MailKinds.h"

#include "app/logic/general/TextRules.h"
#include "app/util/NumberTexts.h"

namespace functionCommon {

static bool mayOpenSharedBattle = true;

MailType getMailType(MessageType kind)
{
    switch (kind) {
    case MessageType::MAIL_CHAT:
        return MailType::PERSON_MAIL;
    case MessageType::MAIL_INVESTIGATE:
    case MessageType::MAIL_EARLYWARN:
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN:
        return MailType::INVESTIGATION_MAIL;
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
    case MessageType::MAIL_PVP_LOST_REWARD:
        return MailType::BATTLE_MAIL;
    case MessageType::MAIL_GATHER:
        return MailType::COLLECTION_MAIL;
    case MessageType::MAIL_BATTLE_MONSTER:
        return MailType::MONSTER_MAIL;
    case MessageType::MAIL_SYSTEM:
    case MessageType::MAIL_ALLIANCE_EVENT_MSG:
    case MessageType::MAIL_ALLIANCE_DECLARE:
    case MessageType::MAIL_CANCEL_ALLIANCE_DECLARE:
    case MessageType::MAIL_ALLIANCE_HELP:
    case MessageType::MAIL_SYN_BATTLE:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP:
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP:
        return MailType::ALLIANCE_MAIL;
    default:
        return MailType::NOTICE_MAIL;
    }
}

std::string MailInvestiBuffDataHandle(int addition, double value)
{
    switch (addition) {
    case 429:
    case 434:
    case 437:
        return getTimeStringBySeconds(static_cast<std::int64_t>(value));
    case 430:
    case 435:
    case 438:
        return numberText(value);
    default:
        return convertPercent(value, 2);
    }
}

bool getShareWarBackTag()
{
    return mayOpenSharedBattle;
}

void setShareWarBackTag(bool mayOpen)
{
    mayOpenSharedBattle = mayOpen;
}

}
