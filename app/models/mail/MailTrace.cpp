/*
 * Collects how a mailbox arrives in one string and sends it when an empty page or a refusal comes.
 */
#include "app/models/mail/MailTrace.h"

#include "app/component/global.h"
#include "app/models/platform/ErrorReport.h"
#include "launcher/Launcher.h"

#include <sstream>

namespace {

bool isReported()
{
    std::istringstream accounts{Launcher::setting("mailReports")};
    for (std::string account; std::getline(accounts, account, ',');)
        if (account == global.openid)
            return true;
    return false;
}

}

void MailTrace::came(int start, const tutorial::MailList& page)
{
    if (!isReported())
        return;
    // A page of 20 letters and size 20 from start 40 adds "|20^60"; an empty one adds "|0" and
    // sends.
    text_ += "|" + std::to_string(page.mail_size());
    if (page.size() > 0)
        text_ += "^" + std::to_string(start + page.size());
    else
        sendErrReport("MAIL_REPORT1:" + text_);
}

void MailTrace::refused()
{
    if (isReported())
        sendErrReport("MAIL_REPORT:2" + text_);
}
