#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <optional>
#include <span>

// The city's resources, which grow by themselves. An amount is worked out when somebody asks for it.
namespace production {

std::span<const int> resources();  // silver, food, wood, stone, ore
bool isResource(int object);

double amount(const Request& request, int resource);
void add(const Request& request, int resource, double count);

// How long there will be some of it at the present pace; nothing while it doesn't get less.
std::optional<HostTime> lastsFor(const Request& request, int resource);

// Counts up to now with the old speed and goes on with the new one. The host calls it after every turn that changed
// something of a player, so no feature has to remember.
void refresh(const Request& request);

}

class HostCity;

// Told when a player's stores have been reckoned anew, after each turn that changed something of his.
class StoresReckoned : Registry<StoresReckoned> {
public:
    explicit StoresReckoned(void (*tell)(Request&, const HostCity&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const HostCity&);
};
