#include "app/constant/globalcmd.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"

// What a game asks about the server that it is on.
namespace {

void tellTime(Request& request)
{
    request.reply(due::info(request.now, request.now, request.now));
}

const Feature thisServer{"", {{{CMD_EVENT_MODULE, CTS_REQUEST_SERVICETIME}, handle<tutorial::TimeInfoPB>(tellTime)}}};

} // namespace
