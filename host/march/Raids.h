#pragma once

#include "host/march/Lords.h"

#include <vector>

// Lords whom nobody plays attack players, so that walls are of use to whoever plays alone or with a few friends.
namespace raids {

// He is there, and sees it happen. The host may still work off the time when his machine slept, or nobody played.
bool looksOn(const Request& player);

// One of them calls a rally against this player's city, unless something speaks against it.
bool call(Request& player);

// The rule that all raiders go by: there is no sport in a city at peace, in a small one, or in one without soldiers.
bool isWorthIt(const Request& player);
double guardOf(const Request& player);  // the power of his soldiers, wherever they are, as far as his wall has room for them
std::vector<PlayerId> equalsOf(const Request& player, std::vector<PlayerId> lords);  // some who are at home, with castles like his
lords::Levy levyOf(const Request& lord, double power);  // under a captain
void rest(const Request& player, HostTime length);      // so long nobody calls

}
