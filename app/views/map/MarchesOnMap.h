#pragma once

#include "app/views/march/MapArmyAnimationLayer.h"
#include "engine/using.h"

#include <cstdint>
#include <map>
#include <optional>

// The roads of all armies that the map knows of.
class MarchesOnMap final : public Node {
public:
    explicit MarchesOnMap(Node& plates);

    void refresh();
    std::optional<Vec2> placeOf(std::int64_t march) const;

private:
    void showMarch(const MarchPtr& march);
    void stackPlates(Seconds sinceLast);

    Node& plates_;
    std::map<std::int64_t, MapArmyAnimationLayer*> marches_;
};
