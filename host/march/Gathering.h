#pragma once

#include "host/march/Marches.h"

namespace gathering {

// False when there is nothing that the army could take.
bool begin(Request& request, Army& army, const Tile& field);
// Loads what has been gathered so far. Nothing for an army that doesn't gather.
void stop(Request& request, Army& army);

}
