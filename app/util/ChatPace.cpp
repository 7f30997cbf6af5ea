/*
 * Counts how often the same text comes in a row and holds the resulting wait in variables that all
 * callers share. bijiaotext only compares: unless settext follows, the next text is measured
 * against an older one.
 */
#include "app/util/ChatPace.h"

#include "app/component/DeviceTime.h"

namespace functionCommon {

namespace {

constexpr int sameTextsAllowed = 4;
constexpr int firstBan = 120;

std::string lastText;
int repeated = 0;  // times that the last text came again
int bans = 0;      // for this very text
int banSeconds = firstBan;
std::int64_t nextSecond = 0;
bool isBannedForRepeating = true;

}

Compared bijiaotext(const std::string& text)
{
    if (text == lastText) {
        ++repeated;
    } else {
        repeated = 0;
        bans = 0;
        banSeconds = firstBan;
        // Another text also lifts a wait that was still running.
        nextSecond = deviceTime();
    }
    if (repeated < sameTextsAllowed)
        return {true, banSeconds};
    // The count isn't reset here, so each further copy is refused at once and adds another 120
    // seconds.
    banSeconds = firstBan * ++bans;
    return {false, banSeconds};
}

void settext(const std::string& text)
{
    lastText = text;
}

int getBanChatTime()
{
    return banSeconds;
}

std::int64_t getIntervalTime()
{
    return nextSecond;
}

void setIntervalTime(std::int64_t second)
{
    nextSecond = second;
}

bool getBanState()
{
    return isBannedForRepeating;
}

void setBanState(bool isBanned)
{
    isBannedForRepeating = isBanned;
}

}
