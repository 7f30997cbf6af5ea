#include "host/chat/Chat.h"

namespace chat {

void announce(Request&, int, int, const std::vector<std::string>&) {}

void say(Request&, const tutorial::ChatDataPB&) {}

}
