#pragma once

#include "host/core/Request.h"

#include <optional>
#include <string>

// The war of kingdoms: on Saturday evenings each kingdom's lords may go over into another one.
namespace otherKingdoms {

struct War {
    HostTime begin, end;
    std::string enemy;  // whom this player's kingdom attacks
    int invader;        // who attacks it
};
std::optional<War> warOfToday(const Request& player);
std::string nameOf(const Request& request, int kingdom);

}
