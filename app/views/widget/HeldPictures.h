#pragma once

#include <memory>
#include <string_view>

// The memory of a picture that has a group of its own: it leaves with the last one who holds it.
std::shared_ptr<const void> holdPictures(std::string_view picture);
