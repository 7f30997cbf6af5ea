#pragma once

#include "host/march/Marches.h"

#include <span>

// Fights outside of cities.
namespace openLand {

// The holder of the place has to be beaten first; he then goes home with what he has. True when the band may stay.
bool take(Request& request, Band& band, const Tile& tile);

std::vector<Party> partiesOf(std::span<const Army> armies);
// After a battle: leaders who were caught belong to their armies no more.
void countLeaders(Request& request, std::span<Army> armies);

}
