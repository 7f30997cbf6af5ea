#pragma once

#include <stdexcept>
#include <string>
#include <utility>

namespace engine {

inline bool letsStandIn = false;  // tests put stand-ins in the place of features

// Features enrol beside their classes, so that nobody edits a common list. Two under one key would switch each other off
// without a word: the program refuses to start then.
template <class Map>
void enrol(Map& entries, typename Map::key_type key, typename Map::mapped_type entry, const char* what)
{
    const auto place = entries.find(key);
    if (place == entries.end()) {
        entries.emplace(std::move(key), std::move(entry));
        return;
    }
    if (!letsStandIn) {
        if constexpr (requires { std::string(key); })
            throw std::logic_error(std::string("there are two ") + what + " for " + std::string(key));
        else
            throw std::logic_error(std::string("there are two ") + what + " for " + std::to_string(int(key)));
    }
    place->second = std::move(entry);
}

}  // namespace engine
