#pragma once

#include "host/core/Request.h"

// Temple gifts, which a prayer brings for the whole alliance: everybody takes a share, a few a day.
namespace templeGifts {

void putOut(Request& request, int activity);

}
