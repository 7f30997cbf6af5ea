#pragma once

#include "engine/node/Action.h"

#include <string_view>

namespace engine {
struct Frame;
}

namespace engine {

// Shows frames one after the other on an Image. The pattern's "%d" stands for numbers from `first` on, up to the
// first gap: showFrames("gold_%02d", 100ms).
ActionPtr showFrames(std::string_view pattern, Seconds each, int first = 1);
ActionPtr showFrames(std::vector<const Frame*> frames, Seconds each);

}  // namespace engine
