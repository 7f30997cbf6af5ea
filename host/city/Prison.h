#pragma once

#include "app/constant/ObjectId.h"
#include "host/core/Request.h"

namespace prison {

// Takes a hero of somebody else's prisoner. False when there is no room for him.
bool capture(Request& captor, PlayerId owner, ObjectId hero);

}
