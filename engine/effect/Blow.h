#pragma once

#include <chrono>
#include <string_view>

namespace engine {

// When the blow of a skill's effect falls ("hurt" in its file), and when the effect is over.
struct Blow {
    std::chrono::duration<double> falls;
    std::chrono::duration<double> ends;
};
Blow blowOf(std::string_view effect);

}  // namespace engine
