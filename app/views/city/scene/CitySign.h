#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>
#include <string_view>

// What a speech bubble over the city says: one picture or one word.
struct CitySign {
    std::string_view picture = {};
    std::string text = {};
    bool isQuiet = false;  // it tells what the place is for, and nothing waits there
};

// Its point is at the node's position. It pops up, and hops now and then, unless it is quiet: then it stays small.
Node& addCitySign(Node& parent, const CitySign& sign);
