#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// Gets a group of packed pictures ready in the background, so that the next screen begins complete. Calls back once, on
// the main thread, whatever happens; in virtual time at once, for a picture waits for its pages there.
void loadPictures(std::string_view group, std::function<void()> done);
// Gives their memory back. Whoever still draws one gets it again.
void dropPictures(std::string_view group);
std::string pictureGroupOf(std::string_view figure);  // or picture; empty: it has none

} // namespace engine
