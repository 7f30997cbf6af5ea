#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"

// A number that comes back as it was sent: by it a client sees whether its line keeps everything, and in order.
namespace {

void echo(Request& request, CommandMessage& question)
{
    CommandMessage answer = request.emptyAnswer();
    answer.WriteInt(question.ReadInt());
    request.reply(std::move(answer));
}

const Feature testNumber{"", {{{CMD_GAME_INIT, CTS_SEND_TESTNUMBER}, handleRaw(echo, [](CommandMessage& answer, int) { answer.WriteInt(0); })}}};

}
