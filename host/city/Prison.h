#pragma once

#include "app/constant/ObjectId.h"
#include "host/core/Request.h"

#include <optional>

namespace prison {

// Takes a hero of somebody else's prisoner. False when there is no room for him.
bool capture(Request& captor, PlayerId owner, ObjectId hero);

struct Prisoner {
    int index = 0;
    PlayerId owner = 0;
    ObjectId hero;
    int lv = 0;
    HostTime since{};
};
std::optional<Prisoner> find(const Request& captor, int index);

}
