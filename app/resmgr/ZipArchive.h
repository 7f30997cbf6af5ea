#pragma once

#include <optional>
#include <string>
#include <string_view>

// One file out of an archive that came from outside. Nothing else in it is looked at. Nothing if the archive is damaged,
// doesn't hold the file, or if the file is larger than it may be.
std::optional<std::string> readFromZip(std::string_view archive, std::string_view name, std::size_t largest);
