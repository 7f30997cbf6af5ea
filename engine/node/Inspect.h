#pragma once

#include "engine/node/Screen.h"

#include <string>
#include <vector>

namespace engine {

// Layout faults on the screen, as a careful eye would find them: texts that are cut, tiny, overlap, stick out of their button or
// leave the screen, keys in place of texts, and pictures that nobody made. One complaint a line, with the node's path.
// Screens are shown to it at several heights and in several languages.
std::vector<std::string> inspect(Screen& screen);

}  // namespace engine
