#include "app/models/player/FirstNames.h"

#include "app/config/Text.h"

#include <string_view>
#include <utility>

namespace firstNames {

std::string read(const std::string& name)
{
    for (const auto& [kind, text] : {std::pair<std::string_view, std::string_view>{"Player.", "first_name_player"}, {"City.", "first_name_city"}})
        if (name.starts_with(kind) && name.size() > kind.size() && name.find_first_not_of("0123456789", kind.size()) == std::string::npos)
            return textOf(text, {{"number", name.substr(kind.size())}});
    return name;
}

std::string chosenFor(std::int64_t lord, const std::string& cityName)
{
    const std::string first = "City." + std::to_string(lord);
    return cityName == first || cityName == read(first) ? std::string{} : cityName;
}

std::string cityOf(std::int64_t lord, const std::string& lordsName, const std::string& cityName)
{
    const std::string chosen = chosenFor(lord, cityName);
    return chosen.empty() ? lordsName : chosen;
}

}
