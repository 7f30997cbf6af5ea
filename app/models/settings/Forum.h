#pragma once

#include <string>

// The players' forum, with the player signed in to it, for the device's browser. Empty without a forum, or without a cipher for
// what signs him in.
std::string forumAddress();
