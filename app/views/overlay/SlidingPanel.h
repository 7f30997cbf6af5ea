#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

#include <functional>

// A window's panel comes down rattling on its chains, or goes up again. Nothing can be touched meanwhile.
namespace functionCommon {

void runSlideDownAction(Node& panel);
void runSlideUpAction(Node& panel, std::function<void()> done);

// The same from where it stands to the middle of the screen's top, and from there away.
void runSlideDownActionLoginView(Node& panel);
void runSlideUpActionLoginView(Node& panel, std::function<void()> done);

}
