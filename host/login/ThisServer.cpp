#include "app/constant/globalcmd.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"

// What a game asks about the server that it is on.
namespace {

void tellTime(Request& request)
{
    request.reply(STC_REQUEST_SERVICETIME_BACK, due::info(request.now, request.now, request.now));
}

// Says a number back, so that a game can tell whether anything gets lost on the way.
void echo(Request& request, CommandMessage& message)
{
    CommandMessage answer{CMD_GAME_INIT, STC_SEND_TESTNUMBER_BACK, request.player};
    answer.WriteInt(message.ReadInt());
    request.send(std::move(answer));
}

const Feature feature{"",
                      {{{CMD_EVENT_MODULE, CTS_REQUEST_SERVICETIME}, handle(tellTime)}, {{CMD_GAME_INIT, CTS_SEND_TESTNUMBER}, handleRaw(echo)}}};

} // namespace
