#pragma once

#include "app/logic/player/People.h"
#include "host/core/Request.h"

// Lords whom nobody plays (L_People). Each kingdom has them, with a city of its own for each.
namespace people {

void settle(const Request& request, int kingdom);  // their cities stand where the table says
// A lord begins to live when somebody first looks at him, and grows no older in between. What battles took from him is
// back after a week.
void meet(const Request& request, PlayerId lord);

}
