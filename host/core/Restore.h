#pragma once

#include <filesystem>

// Puts a copy in the place of a world that nobody plays in. What the old one's last hours left beside it would be written into
// the copy at its first start, so that goes too: the old world lies whole under `replaced` until the next time.
void restoreWorld(const std::filesystem::path& world, const std::filesystem::path& copy);
std::filesystem::path replaced(const std::filesystem::path& world);
