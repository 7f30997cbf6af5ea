#pragma once

namespace engine {

// What a map holds for a key, without `find`, `end()` and `->second`:
//
//     if (const Alliance* const own = lookUp(alliances_, id))      nothing for a key that it lacks
//     const int beds = lookUp(bedsByLevel, level, 0);              a copy, or what to take then
template <class Map, class Key = typename Map::key_type>
auto lookUp(Map& map, const Key& key) -> decltype(&map.begin()->second)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

template <class Map, class Key = typename Map::key_type>
typename Map::mapped_type lookUp(const Map& map, const Key& key, typename Map::mapped_type otherwise)
{
    const auto found = map.find(key);
    return found == map.end() ? otherwise : found->second;
}

}  // namespace engine
