#pragma once

#include <optional>
#include <string>

// Why something can't be said, as the player reads it.
struct Refusal {
    std::string title;
    std::string text;
};

// All rules for a line of the chat or of a guest book. What may be said becomes what is sent: its first line, without the words
// that nobody should read. Whoever then sends it calls `chatMgr.pace.said(waitingTime())`.
std::optional<Refusal> refuseToSay(std::string& text, int castleLevel, bool withHorn = false);
