#pragma once

#include <cstdint>
#include <string>

// Who has chosen no name yet is called by his number, and so is his city: "Player.1000000" in "City.1000000". Teams that nobody
// plays have numbers, too. Everybody reads that in his own language.
namespace firstNames {

std::string read(const std::string& name);  // any other name stays as it is

// What a lord has called his city; nothing while it has only its number, which says no more than he does.
std::string chosenFor(std::int64_t lord, const std::string& cityName);

// What a city is called where its lord is known: by its own name, or by his if nobody has named it.
std::string cityOf(std::int64_t lord, const std::string& lordsName, const std::string& cityName);

}
