#pragma once

#include <string_view>

namespace engine {

// Something is named that doesn't exist: reportMissing("style", "button.round"). Whoever asked for it shows a stand-in and goes
// on. Each is reported once, as an error.
void reportMissing(std::string_view kind, std::string_view name);

}  // namespace engine
