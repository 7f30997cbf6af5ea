#pragma once

#include <algorithm>
#include <charconv>
#include <string_view>
#include <vector>

namespace Launcher {

// Of the game and of its host; CHANGELOG.md tells players what each one brings. The first two numbers grow when whoever plays
// with others needs the new one, the last with everything else.
inline constexpr std::string_view builtVersion = "1.2.1";

inline std::vector<int> versionNumbers(std::string_view version)
{
    std::vector<int> numbers;
    while (!version.empty()) {
        const std::size_t end = std::min(version.find('.'), version.size());
        int number = 0;
        std::from_chars(version.data(), version.data() + end, number);
        numbers.push_back(number);
        version.remove_prefix(std::min(end + 1, version.size()));
    }
    while (!numbers.empty() && numbers.back() == 0)
        numbers.pop_back();
    return numbers;
}

}
