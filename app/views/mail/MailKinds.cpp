/*
 * Picks by the addition's number how a value is written: as a time, as a plain number or, for
 * unlisted numbers, as a percentage.
 */
#include "app/views/mail/MailKinds.h"

#include "app/logic/general/TextRules.h"
#include "app/util/NumberTexts.h"

namespace functionCommon {

std::string MailInvestiBuffDataHandle(int addition, double value)
{
    switch (addition) {
    case 429:
    case 434:
    case 437: return getTimeStringBySeconds(static_cast<std::int64_t>(value));
    case 430:
    case 435:
    case 438: return numberText(value);
    default: return convertPercent(value, 2);
    }
}

}
