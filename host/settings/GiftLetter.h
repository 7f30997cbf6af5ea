#pragma once

#include "app/config/PairList.h"
#include "host/core/Request.h"

#include <string_view>

// Gifts of a service come by mail: the player may be away. `words` are the letter's own texts.
void sendGift(Request& request, std::string_view words, const PairList& goods);
