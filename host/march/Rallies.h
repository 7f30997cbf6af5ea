#pragma once

#include "host/march/Marches.h"

#include <cstdint>
#include <optional>
#include <vector>

// One lord calls, his friends come with their men, and at the end of the countdown they set out together.
struct Rally {
    std::int64_t id = 0;
    PlayerId leader = 0;
    Tile home;
    Tile target;
    int aim = 0;
    int block = 0;      // which monster or site of the throne
    PlayerId lord = 0;  // whose city
    int slots = 0;
    Due setsOut;
    bool isOut = false;  // on the way: nobody joins, nobody turns back
};

namespace rallies {

std::optional<Rally> find(const Request& request, std::int64_t id);
std::optional<Rally> rallyOf(const Request& request);  // that the player has called
std::vector<Rally> in(const Request& request, int kingdom);
std::vector<Rally> against(const Request& request, const Tile& target);

// Everybody who is there or on his way, the leader first.
struct Member {
    Army army;
    std::optional<March> march;
};
std::vector<Member> membersOf(const Request& request, const Rally& rally);
std::int64_t capacityOf(const Request& leader);  // people; 0 without a war hall
std::int64_t allianceOf(const Request& request, PlayerId player);

void changed(const Request& request, const Rally& rally);  // tells both alliances
void write(Request& request, const Rally& rally, int kind);  // to the lord whom it is against, if it is one
// Ends a rally before it has set out: everybody goes home, also those who are still on their way, and reads why unless he
// knows already.
void end(Request& request, const Rally& rally, bool isExplained = false);

}
