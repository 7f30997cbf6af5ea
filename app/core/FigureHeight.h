#pragma once

#include <string_view>

// How large a standing figure is painted, at scale 1: for bars, names and marks over its head, and for what must fit.
float headOf(std::string_view figure);  // from its foot to its highest pixel
float widthOf(std::string_view figure);
float middleOf(std::string_view figure);  // how far to the right of its foot the middle of what is painted lies: wings reach to one side
