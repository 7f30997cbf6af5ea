#pragma once

#include <cstdint>
#include <string>

// First names: who has chosen none yet is called by his number, and so is his city: "Player.1000000" in "City.1000000". Teams
// that nobody plays have numbers, too. Everybody reads that in his own language.
namespace firstNames {

std::string read(const std::string& name);  // any other name stays as it is

// The name that a lord has chosen for his city; nothing while it has only its number, which says no more than he does.
std::string chosenFor(std::int64_t lord, const std::string& cityName);

// The city's name where its lord is known: its own, or his if nobody has named it.
std::string cityOf(std::int64_t lord, const std::string& lordsName, const std::string& cityName);

}
