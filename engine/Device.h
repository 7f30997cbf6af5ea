#pragma once

#include <chrono>
#include <string>
#include <string_view>

// The device: what the program asks of the machine it runs on.
namespace engine {

// "en", "ar", "zh-cn", "zh-tw"...: the first language of the user's settings.
std::string deviceLanguage();

std::string md5(std::string_view content);  // in hexadecimal; for checking files, not for secrets

// Local time as on a calendar: January is 1, Sunday 0.
struct CalendarTime {
    int year = 1970;
    int month = 1;
    int day = 1;
    int hour = 0;
    int minute = 0;
    int second = 0;
    int weekday = 4;
};
CalendarTime localTime(std::chrono::system_clock::time_point time);

}  // namespace engine
