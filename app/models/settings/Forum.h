#pragma once

#include <string>

// The players' forum, with the player signed in to it. Empty without one.
std::string forumAddress();
