#pragma once

#include "app/constant/ObjectId.h"
#include "host/core/Request.h"

#include <optional>
#include <span>

namespace tutorial {
class CityResourcePB;
}

// Every player has one city.
inline constexpr ObjectId cityID{30000, 1};

// The city's resources, which grow by themselves. An amount is worked out when somebody asks for it.
namespace production {

std::span<const int> resources();  // silver, food, wood, stone, ore
bool isResource(int object);

double amount(const Request& request, int resource);
double given(const Request& request, int resource);  // of it, what the city hasn't earned
// Given, or used up: what was given is used first.
void change(const Request& request, int resource, double count);
// Earned, or taken out of the city: what was given stays.
void add(const Request& request, int resource, double count);
void describe(const Request& request, std::span<const int> resources, tutorial::CityResourcePB& record);

// How long there will be more than `kept` of it at the present pace; nothing while it doesn't get less.
std::optional<HostTime> lastsFor(const Request& request, int resource, double kept = 0);

// Counts up to now at the old pace and goes on at the new one.
void setPace(const Request& request, int resource, double perHour, double capacity);

}
