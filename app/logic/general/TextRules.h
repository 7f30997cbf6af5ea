#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>

// Rules for texts that models, screens and the host share.
namespace functionCommon {

// "00:01:05", with days in front when there is at least one: "2d 03:00:00".
std::string getTimeStringBySeconds(std::int64_t seconds);
inline std::string getTimeStringBySeconds(std::chrono::seconds time)
{
    return getTimeStringBySeconds(time.count());
}

// Names must not carry the sign that starts a placeholder, nor heaps of marks.
std::string KillSign(std::string text);

// Signs that stand above or below their letter may be heaped until they run across other people's rows: some stay.
std::string withFewMarks(std::string text);

// Characters that the game's fonts lack become "*".
std::string filterEmoji(std::string text);

// Seconds of a date and time as the host sends them, "2026-12-31 15:19:00" in UTC, whatever stands between the numbers; 0
// for none.
std::int64_t convertToSecondByTimeStr(std::string_view text);

}
