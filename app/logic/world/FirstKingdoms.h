#pragma once

#include <array>
#include <string_view>

// Names of the kingdoms as long as nobody gives them others, by number. Each player reads these in his own language,
// as "kingdom_name_1" and so on.
inline constexpr std::array<std::string_view, 6> firstKingdoms{"Wenmark", "Highmarch", "Eastmoor", "Thornfield", "Oldport", "Stillwater"};
