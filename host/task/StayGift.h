#pragma once

#include "host/core/Request.h"
#include "proto/QuestPB.pb.h"

// The gift for who stays a little. Its time stands still while the player is away, and its row begins anew each day.
namespace stayGift {

tutorial::QuestCatePB list(const Request& request);  // the next one, as a task among others

}
