#pragma once

#include "host/core/Request.h"

// Consolation for a lost battle of a player's troops: three times a day, kept until he fetches it.
namespace consolation {

void offer(Request& request);

}
