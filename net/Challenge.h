#pragma once

#include "net/Pipe.h"

#include <string>
#include <string_view>

// The challenge that a player signs to enter names the host that asks. So a host that he visits can't have him sign what
// another one has asked, and enter there in his place.
std::string makeChallenge(const Pipe& line);
bool isOwnChallenge(std::string_view challenge, const Pipe& line);  // hosts of before name nobody
