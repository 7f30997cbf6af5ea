#pragma once

#include "engine/using.h"

// The numbers on the main screen's buttons. Whoever has looked behind one sees the same number at rest on the plate of levels;
// when it grows, it is news again.
namespace newsBadge {

void show(Node& button, int count, const Placement& where = {.right = -8, .top = -8});
void look(Node& button);  // its page opens: whatever comes while that lies there is seen, too
void endLook();

}
