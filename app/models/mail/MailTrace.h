#pragma once

#include "proto/MailPB.pb.h"

#include <string>

// How a mailbox came, page by page: "|" and how many letters, "^" and where the next page begins. It goes to the makers of the
// game for the accounts that the setting mailReports names, and for nobody else.
class MailTrace {
public:
    void came(int start, const tutorial::MailList& page);  // an empty page is the last one
    void refused();

private:
    std::string text_;
};
