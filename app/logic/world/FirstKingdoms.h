#pragma once

#include <array>
#include <string_view>

// What the kingdoms are called as long as nobody gives them other names, by number. Each player reads these in his own language,
// as "kingdom_name_1" and so on.
inline constexpr std::array<std::string_view, 6> firstKingdoms{"Wenmark", "Highmarch", "Eastmoor", "Thornfield", "Oldport", "Stillwater"};
