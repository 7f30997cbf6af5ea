#pragma once

#include "app/constant/WholeDefineMail.h"

#include <string>

namespace functionCommon {

MailType getMailType(MessageType kind);  // the box that a mail goes into

// A bonus in a scout's report: a duration, a count or a share.
std::string MailInvestiBuffDataHandle(int addition, double value);

// Several lines of a chat hear of a shared battle; the one that finds this set opens it, and clears it before.
bool getShareWarBackTag();
void setShareWarBackTag(bool mayOpen);

}
