#pragma once

#include <string>

namespace tutorial {
class Mail;
}

inline constexpr const char* screenOfLetters = "MailNewController";

// What strikes the player, or ends without him: who is there hears of it at once, and whoever was away when he comes back.
std::string newsIn(const tutorial::Mail& letter);

// Some letters can't wait until somebody looks.
void tellOf(const tutorial::Mail& letter);
