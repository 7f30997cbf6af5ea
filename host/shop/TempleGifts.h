#pragma once

#include "host/core/Request.h"

// What the temple gives after a prayer, for the whole alliance: everybody takes a share, a few a day.
namespace templeGifts {

void putOut(Request& request, int activity);

}
