#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

// The letters of a text, or nothing for bytes that are no text: they would spoil every message that holds them.
std::optional<std::u32string> lettersOf(std::string_view text);

inline constexpr std::size_t longestPost = 600;  // letters, on an alliance's board
