#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>
#include <string_view>

// A speech bubble over the city: one picture or one word.
struct CitySign {
    std::string_view picture = {};
    std::string text = {};
    bool isQuiet = false;  // it tells what the place is for, and nothing waits there
};

// The bubble's point is at the node's position. It pops up, and hops now and then, unless it is quiet: then it stays small.
Node& addCitySign(Node& parent, const CitySign& sign);
