#include "app/constant/globalcmd.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/login/Accounts.h"
#include "proto/CrossServerPB.pb.h"

// What a game asks about the server that it is on.
namespace {

void tellTime(Request& request)
{
    request.reply(STC_REQUEST_SERVICETIME_BACK, due::info(request.now, request.now, request.now));
}

void tellServer(Request& request)
{
    tutorial::CrossServerInfoPB answer;
    answer.set_svrid(accounts::zoneOf(request.player));
    request.reply(STC_REQUEST_THIS_SERVER_ID_BACK, answer);
}

const Feature feature{"",
                      {{{CMD_EVENT_MODULE, CTS_REQUEST_SERVICETIME}, handle(tellTime)},
                       {{CMD_CROSS_SERVER_MODULE, CTS_REQUEST_THIS_SERVER_ID}, handle(tellServer)}}};

} // namespace
