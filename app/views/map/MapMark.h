#pragma once

#include "proto/SingleDataPB.pb.h"

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

// Something on the map that only this player sees, on land where nothing stands: a treasure. Beside its feature's screen:
//
//     const MapMark mark{"lantern", "item_brazier", [] { return placeOfTreasure(); }, [] { dig(); }};
struct MapMark {
    using Find = std::optional<tutorial::MapPointPB> (*)();

    MapMark(std::string_view name, std::string_view picture, Find find, void (*tap)());

    static const std::vector<const MapMark*>& all();

    std::string_view name;
    std::string_view picture;
    Find find;
    void (*tap)();
};
