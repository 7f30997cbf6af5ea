#pragma once

#include <string>

namespace functionCommon {

// A bonus in a scout's report: a duration, a count or a share.
std::string MailInvestiBuffDataHandle(int addition, double value);

}
