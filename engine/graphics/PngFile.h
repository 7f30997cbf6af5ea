#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

namespace engine {

// Pixels hold blue, green, red, alpha; top row first.
bool savePng(const std::filesystem::path& file, int width, int height, std::span<std::uint32_t> pixels);

}  // namespace engine
