#pragma once

#include "app/config/PairList.h"
#include "host/core/Request.h"

#include <string_view>

// What a service gives comes by mail: the player may be away. `words` are the letter's own texts.
void sendGift(Request& request, std::string_view words, const PairList& goods);
