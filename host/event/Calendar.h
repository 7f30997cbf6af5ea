#pragma once

#include "host/core/Request.h"
#include "proto/TimeInfoPB.pb.h"

#include <cstdint>
#include <optional>
#include <vector>

// Seasons: what is on, and when, from L_Calendar.
enum class Season { Contest = 1, GoblinWheel, LuckyDraw, GrowthPlan, MonthlyVip, GoblinShop, LanternDays, Diamonds, GoldOffer, Throne };

// One time that something is open. Its number never comes back, so points, claims and limits are kept under it and nobody
// has to clear them.
struct Occasion {
    std::int64_t id;
    Season season;
    int content;  // which contest, which offer
    HostTime begin, end;

    tutorial::TimeInfoPB info(HostTime now) const;
    double passed(HostTime now) const;  // 1 at its end, and ever after
};

// A pure function of table and time: nothing is stored, and a restart changes nothing.
namespace calendar {

std::vector<Occasion> open(Season season, HostTime now);  // what ends first comes first
std::vector<Occasion> ofToday(Season season, HostTime now);  // also what begins later
std::optional<Occasion> current(Season season, HostTime now);
std::optional<Occasion> next(Season season, HostTime now);  // that begins later
Occasion find(std::int64_t id);                             // also when it is over
bool isKnown(std::int64_t id);                              // for numbers that players name

// Out of season, from the next question on: for tests, and for looking at it. Without a length as long as ever.
void openNow(Season season, HostTime length = {});

}
