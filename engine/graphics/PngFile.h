#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

namespace engine {

// Pixels hold blue, green, red, alpha; top row first.
bool savePng(const std::filesystem::path& file, int width, int height, std::span<std::uint32_t> pixels);

// Writes the pixels of a picture as atlas pages hold them: red, green, blue, alpha, colours multiplied by alpha.
struct PngSize {
    int width = 0;  // 0: this is no picture, or one that is too large
    int height = 0;
};
PngSize unpackPng(const std::filesystem::path& file, const std::filesystem::path& pixels);

}  // namespace engine
