#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/ChatDataPB.pb.h"

#include <cstdint>
#include <string>
#include <vector>

// Chat: what is said aloud, by players, and by the host about them.
namespace chat {

// Tells something about a player in a channel (ChatType). `kind` is a ChatCate; its fields follow the player's number.
void announce(Request& about, int channel, int kind, const std::vector<std::string>& fields = {});

// Tells the whole kingdom what a player has made, found or won, if people would turn their heads for it: common things are
// passed over.
void praise(Request& about, int kind, int object, std::int64_t number = 1);

// Whether he has said too much in the last minute, and reads so now. Whoever lets players speak asks first.
bool isSilenced(Request& request, int channel);

// A line whose content is complete. What readers see of its speaker, this request's player, is added here, and its second. A
// line of an alliance goes to `allianceID`, if it names one, else to the speaker's own. Where nobody in particular speaks, it
// is told in `kingdom`.
void say(Request& request, tutorial::ChatDataPB line, int kingdom = 0);

bool isBlocked(const Request& reader, PlayerId writer);  // this request's player doesn't want to hear him

// A line that this request's player said in the kingdom's talk when nobody was there to hear it.
void recall(const Request& speaker, tutorial::ChatDataPB line, HostTime moment);
HostTime lastMoment(const Request& request, std::int64_t room);  // of a kingdom's newest line, in whichever talk

}

// A kind of line (ChatCate) that players may send, beside the feature that it belongs to. The check proves the line and writes its
// content; without one the host says no. Channel and receiver are proved already.
class ChatKind : Registry<ChatKind> {
public:
    using Check = bool (*)(Request&, tutorial::ChatDataPB& line);

    ChatKind(int kind, Check check) : Registry(this, kind), kind(kind), check(check) {}
    using Registry::all;

    const int kind;
    const Check check;
};
