#pragma once

#include <string>

// Who has chosen no name yet is called by his number, and so is his city: "Player.1000000" in "City.1000000". Everybody reads
// that in his own language.
namespace firstNames {

std::string read(const std::string& name);  // any other name stays as it is

}
