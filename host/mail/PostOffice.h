#pragma once

#include "host/core/Request.h"
#include "proto/MailPB.pb.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Everything that is written to players goes through here: battles, scouts, gifts, alliances, marches.
namespace mail {

// `kind` is a MessageType. Fill the block that belongs to it; number, date, box and marks are the post office's. Answers the
// letter's number. The receiver may be away.
std::int64_t send(Request& request, PlayerId to, int kind, tutorial::Mail letter);
// Whether the receiver still has such a letter of this player from the last while.
bool hasWritten(const Request& request, PlayerId to, int kind, HostTime within);

// Texts of the host's own, as `words` of a letter: the texts KEY_title and KEY_content with their name, and more
// if there are any.
tutorial::WordsPB words(std::string_view key, const std::string& name, const std::vector<std::pair<std::string, std::string>>& more = {});

// A battle as the attackers see it, to all players who had soldiers in it; each reads it from his own side.
void reportBattle(Request& request, int kind, const tutorial::MailBattleResultPB& result);

}
