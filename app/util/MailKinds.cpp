/*
 * Sorts mails into boxes, writes scouted bonuses in their unit and holds one flag for shared
 * battles, which starts as set.
 */
#include "app/util/MailKinds.h"

#include "app/logic/general/TextRules.h"
#include "app/logic/mail/MailRules.h"
#include "app/util/NumberTexts.h"

namespace functionCommon {

static bool mayOpenSharedBattle = true;

MailType getMailType(MessageType kind)
{
    return MailRules::boxOf(kind);
}

std::string MailInvestiBuffDataHandle(int addition, double value)
{
    // The addition alone decides the form: whole seconds, a plain number, or by default a
    // percentage, where 0.125 becomes "12.50%".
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
