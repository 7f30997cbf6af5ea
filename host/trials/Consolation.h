#pragma once

#include "host/core/Request.h"

// What a player is given after a lost battle of his troops: three times a day, kept until he fetches it.
namespace consolation {

void offer(Request& request);

}
