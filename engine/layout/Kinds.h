#pragma once

#include "engine/node/Node.h"

#include <map>

namespace engine {

// The engine's own widgets by the names that layouts use.
std::map<std::string, std::function<NodePtr<>()>, std::less<>> builtInKinds();

}  // namespace engine
