/*
 * Turns names made of a kind and a number into words of the reader's language and leaves others
 * alone. read tries teams first, then players and cities; the two city functions use it to tell a
 * chosen name from a first one.
 */
#include "app/models/player/FirstNames.h"

#include "app/config/Text.h"

#include <string_view>
#include <utility>

namespace {

// "Team.2.7" fights in the arena for a place and a kind of people.
std::string readTeam(const std::string& name)
{
    constexpr std::string_view kind = "Team.";
    // In "Team.2.7" the search starts behind "Team." and finds the second dot, giving
    // "arena_home_2" and "arena_kind_7".
    const std::size_t dot = name.find('.', kind.size());
    if (!name.starts_with(kind) || dot == std::string::npos)
        return {};
    const std::string home = "arena_home_" + name.substr(kind.size(), dot - kind.size()), people = "arena_kind_" + name.substr(dot + 1);
    // Unless both texts exist the result is empty, and read goes on.
    return hasText(home) && hasText(people) ? textOf("arena_team", {{"home", textOf(home)}, {"kind", textOf(people)}}) : std::string{};
}

}

namespace firstNames {

std::string read(const std::string& name)
{
    if (std::string team = readTeam(name); !team.empty())
        return team;
    // At least one digit and nothing else must follow: "City.42" is translated, while "City." and
    // "City.4a" stay.
    for (const auto& [kind, text] : {std::pair<std::string_view, std::string_view>{"Player.", "first_name_player"}, {"City.", "first_name_city"}})
        if (name.starts_with(kind) && name.size() > kind.size() && name.find_first_not_of("0123456789", kind.size()) == std::string::npos)
            return textOf(text, {{"number", name.substr(kind.size())}});
    return name;
}

std::string chosenFor(std::int64_t lord, const std::string& cityName)
{
    const std::string first = "City." + std::to_string(lord);
    // The name may come raw or already translated by read, so both forms count as not chosen.
    return cityName == first || cityName == read(first) ? std::string{} : cityName;
}

std::string cityOf(std::int64_t lord, const std::string& lordsName, const std::string& cityName)
{
    const std::string chosen = chosenFor(lord, cityName);
    return chosen.empty() ? lordsName : chosen;
}

}
