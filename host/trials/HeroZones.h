#pragma once

#include "host/core/Request.h"
#include "proto/ZoneChapter.pb.h"

#include <map>
#include <string>

// How far a player is in one zone of the hero trials.
struct HeroZone {
    int wins = 0;
    int stars = 0;  // the best he ever had
    int used = 0;   // tries of today that were won or swept
    int bought = 0;  // more of them, in purchases of today
    std::string finds;  // what waits there, drawn at his first try and kept until he wins
};

namespace heroZones {

HeroZone find(const Request& request, int zone);
void keep(const Request& request, int zone, const HeroZone& state);

bool isOpen(const Request& request, int zone);  // all that it asks for has been reached
int triesLeft(int zone, const HeroZone& state);

void tell(Request& request);  // all chapters, as after every change

}
