#pragma once

#include "app/models/mail/MailMgr.h"

// Typical letters, for whoever shows some.
namespace exampleLetters {

MailPtr battle();
MailPtr gift();
MailPtr message();
MailPtr scouted();
MailPtr warning();
MailPtr help();
MailPtr gathered();
MailPtr fallen();
MailPtr ranking();

}
