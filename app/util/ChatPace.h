#pragma once

#include <cstdint>
#include <string>

// How fast a player may write, wherever he does: after a message everybody waits for five seconds, and who writes the same
// for the fifth time in a row waits two minutes, then four, then six.
//
//     if (const auto [allowed, ban] = bijiaotext(text); !allowed) { setIntervalTime(deviceTime() + ban); setBanState(true); }
//     settext(text);
namespace functionCommon {

struct Compared {
    bool allowed;
    int banSeconds;
};
Compared bijiaotext(const std::string& text);  // with the last one
void settext(const std::string& text);         // the last one from now on
int getBanChatTime();

std::int64_t getIntervalTime();  // nobody writes before this second
void setIntervalTime(std::int64_t second);
bool getBanState();  // is that because of a repetition?
void setBanState(bool isBanned);

}
