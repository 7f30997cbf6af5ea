#pragma once

#include "app/logic/general/TextRules.h"

#include <optional>

// Times as the player reads them. The plain countdown, "2d 03:00:00", is getTimeStringBySeconds(seconds) of TextRules.
namespace functionCommon {

enum class TimeForm {
    Rough = 1,    // "2d 3h"; below a day the plain form
    Battle = 2,   // "01:05"; from an hour on the plain form
    Minutes = 3,  // "2d 3h 04"; below a day the plain form
};
std::string getTimeStringBySeconds(std::int64_t seconds, TimeForm form);

// A date that the server has sent, "2016-05-03 09:07:05" in UTC, by the player's own clocks. What is no date comes back.
std::string localTime(const std::string& date);

// The time of day of a second of the host's, which counts in UTC: "18:00" by the player's own clocks.
std::string localClock(std::int64_t secondOfDay);

// Parts of such a date, by the player's own clocks too.
enum class DateForm {
    Day,      // "2016-05-03"
    Moment,   // "05/03 09:07:05"
    Minutes,  // "09:07"
};
std::string convertToDataByTimeStr(const std::string& text, DateForm form = DateForm::Day);
std::string convertToHourDataByTimeStr(const std::string& text);  // "09:07:05"
std::string momentText(const std::string& date);                  // "09:07" today, else "05/03"
std::string endText(const std::string& date);                     // "09:07" today, else "05/03 09:07"

// The same moment as people in the channel's area have it on their clocks; nothing for other areas.
std::optional<std::string> TransitionTimeStr(const std::string& date);

std::string convertTimeToTimeBeforeString(std::int64_t seconds);  // "3 minutes ago"
std::string convertTimeToTimeAfterString(std::int64_t seconds);   // "in 3 minutes"
std::string convertTimeStringToTimeBeforeString(const std::string& date);              // by this device's clock
std::string convertTimeStringToTimeBeforeStringByServerTime(const std::string& date);  // by the server's

}
