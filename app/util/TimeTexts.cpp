/*
 * Turns durations and written dates into texts for the player. A date is cut into its numbers by
 * numbersOf, moved to the device's time zone by localTime and filled up to six parts by dateOf,
 * from which the public functions pick what they show. Text that holds no date with an hour mostly
 * comes back as it was. Durations are divided down to whole units.
 */
#include "app/util/TimeTexts.h"

#include "app/component/DeviceTime.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/event/ActivityMgr.h"
#include "launcher/Launcher.h"

#include <fmt/chrono.h>
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <vector>

namespace functionCommon {

namespace {

constexpr std::int64_t minute = 60;
constexpr std::int64_t hour = 60 * minute;
constexpr std::int64_t day = 24 * hour;

std::vector<std::string> numbersOf(const std::string& text)
{
    // The last entry is the number being collected, so several separators in a row open only one
    // new entry. "2024-05-01 8:30" gives 2024, 05, 01, 8 and 30; an entry left empty at the end is
    // dropped below.
    std::vector<std::string> numbers(1);
    for (const char letter : text) {
        if (std::isdigit(static_cast<unsigned char>(letter)))
            numbers.back() += letter;
        else if (!numbers.back().empty())
            numbers.emplace_back();
    }
    if (numbers.back().empty())
        numbers.pop_back();
    return numbers;
}

} // namespace

std::string localTime(const std::string& date)
{
    constexpr std::size_t numbersOfDate = 6;
    // Only a full date down to the second is shifted; a day without its clock can't be moved
    // between zones and stays as written.
    if (numbersOf(date).size() != numbersOfDate)
        return date;
    const std::tm local = fmt::localtime(std::time_t{convertToSecondByTimeStr(date)});
    return local.tm_gmtoff == 0 ? date : fmt::format("{:%Y-%m-%d %H:%M:%S}", local);
}

std::string localClock(std::int64_t secondOfDay)
{
    // The integer division cuts deviceTime() down to midnight in UTC. 3600 is then 01:00 for a
    // player at UTC and 03:00 for one two hours east of it.
    return fmt::format("{:%H:%M}", fmt::localtime(std::time_t{deviceTime() / day * day + secondOfDay}));
}

namespace {

// Year to second by the player's own clocks; nothing for less than a date with its hour.
std::optional<std::array<std::string, 6>> dateOf(const std::string& text)
{
    const std::vector<std::string> numbers = numbersOf(localTime(text));
    // Year, month, day and hour are the least. Missing minutes and seconds stay "0", and numbers
    // after the sixth are left out.
    if (numbers.size() < 4)
        return {};
    std::array<std::string, 6> date;
    date.fill("0");
    std::copy_n(numbers.begin(), std::min(numbers.size(), date.size()), date.begin());
    return date;
}

std::string distance(std::string_view when, std::int64_t seconds)
{
    seconds = std::max<std::int64_t>(seconds, 0);
    const auto text = [&](std::string_view unit, std::int64_t length) {
        // The key is put together from both words, and the division rounds down: 150 seconds
        // before give "before_min" with a time of 2.
        return textOf(fmt::format("{}_{}", when, unit), {{"time", seconds / length}});
    };
    if (seconds < minute)
        return text("sec", 1);
    if (seconds < hour)
        return text("min", minute);
    return seconds < day ? text("hour", hour) : text("day", day);
}

}

std::string getTimeStringBySeconds(std::int64_t seconds, TimeForm form)
{
    seconds = std::max<std::int64_t>(seconds, 0);
    // 75 seconds are "01:15"; from an hour on a battle is written like the rest.
    if (form == TimeForm::Battle && seconds < hour)
        return fmt::format("{:02}:{:02}", seconds / minute, seconds % minute);
    // 90000 seconds are 1 day and 1 hour; what is left below the hour is dropped.
    if (form == TimeForm::Rough && seconds >= day)
        return textOf("main_vip_days", {{"days", seconds / day}, {"hours", seconds % day / hour}});
    // Adds the minutes to the rough form: 90120 seconds give the text for 1 day and 1 hour,
    // followed by "02".
    if (form == TimeForm::Minutes && seconds >= day)
        return fmt::format("{} {:02}", getTimeStringBySeconds(seconds, TimeForm::Rough), seconds % hour / minute);
    return getTimeStringBySeconds(seconds);
}

std::string convertToDataByTimeStr(const std::string& text, DateForm form)
{
    const auto date = dateOf(text);
    if (!date)
        return text;
    const auto& [year, month, dayOfMonth, hours, minutes, seconds] = *date;
    switch (form) {
    case DateForm::Moment: return fmt::format("{}/{} {}:{}:{}", month, dayOfMonth, hours, minutes, seconds);
    case DateForm::Minutes: return fmt::format("{}:{}", hours, minutes);
    default: return fmt::format("{}-{}-{}", year, month, dayOfMonth);
    }
}

std::string convertToHourDataByTimeStr(const std::string& text)
{
    const auto date = dateOf(text);
    return date ? fmt::format("{}:{}:{}", (*date)[3], (*date)[4], (*date)[5]) : text;
}

std::string momentText(const std::string& date)
{
    const auto parts = dateOf(date);
    if (!parts)
        return date;
    const std::string today = fmt::format("{:%Y-%m-%d}", fmt::localtime(std::time_t{presentTime()}));
    // Both sides are texts of the form year-month-day. A date of today becomes its clock, such as
    // "08:30", another one its month and day, "05/01".
    return convertToDataByTimeStr(date) == today ? convertToDataByTimeStr(date, DateForm::Minutes) : (*parts)[1] + "/" + (*parts)[2];
}

std::string endText(const std::string& date)
{
    const std::string moment = momentText(date), time = convertToDataByTimeStr(date, DateForm::Minutes);
    // For today momentText is the clock already, which mustn't stand there twice. Text that is no
    // date comes back the same from both calls, and so is shown once as well.
    return moment == time ? time : moment + " " + time;
}

std::optional<std::string> TransitionTimeStr(const std::string& date)
{
    const std::string area = Launcher::setting("pagelanguage");
    const std::int64_t shift = area == std::to_string(channelArea::turkey) ? -hour : area == std::to_string(channelArea::china) ? 5 * hour : 0;
    // Empty where the area has no shift or the text is no date, so the caller can tell that there
    // is no second time to show.
    if (shift == 0 || !dateOf(date))
        return {};
    const std::time_t there = convertToSecondByTimeStr(date) + shift;
    return fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::localtime(there));
}

std::string convertTimeToTimeBeforeString(std::int64_t seconds)
{
    // 0 and less, as when the clock is behind the date, read as now and not as "0 seconds".
    return seconds > 0 ? distance("before", seconds) : textOf("before_now");
}

std::string convertTimeToTimeAfterString(std::int64_t seconds)
{
    return distance("after", seconds);
}

std::string convertTimeStringToTimeBeforeString(const std::string& date)
{
    return convertTimeToTimeBeforeString(deviceTime() - convertToSecondByTimeStr(date));
}

std::string convertTimeStringToTimeBeforeStringByServerTime(const std::string& date)
{
    // Counts from the server's time, so the device's clock has no part in the result.
    return convertTimeToTimeBeforeString(activityMgr().serverTime() - convertToSecondByTimeStr(date));
}

}
