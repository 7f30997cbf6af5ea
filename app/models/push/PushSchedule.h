#pragma once

#include "app/models/push/PushLogic.h"

#include <cstdint>
#include <ctime>
#include <functional>
#include <string>
#include <vector>

// Push notifications that there are to be, kind by kind.
namespace PushSchedule {

struct Kind {
    std::string name;
    std::vector<PushEntry> entries;
};
std::vector<Kind> getPushListAndName();

// Ready, but not handed over with the others.
Kind getForgePush();
Kind getDailyPushTime(bool isTrial = false);  // at the next ten o'clock; to try it, in a minute

// Beside a manager's class, in its .cpp: reminders that only this manager can reckon, such as full vitality.
struct Reminder {
    Reminder(std::string name, std::function<std::vector<PushEntry>()> collect);
};

// Until ten in the morning, so many calendar days from today.
std::int64_t secondsToReminder(int days, const std::tm& now);

// Until a daily slot begins, by the seconds of the day; not above 0 in its first hour, when it is open.
std::int64_t secondsToSlot(std::int64_t begin, std::int64_t now);

}
