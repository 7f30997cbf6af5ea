#pragma once

#include "app/logic/world/Tile.h"
#include "engine/using.h"
#include "engine/node/Node.h"

#include <functional>
#include <optional>

// The whole kingdom at a glance: land and sea, the own city, and which part the player looks at.
class MiniMapview final : public Node {
public:
    MiniMapview() { setUpright(true); }

    void follow(std::function<std::optional<tutorial::MapPointPB>()> middle);  // asked again and again
    void showZones(bool are);  // the richer the land, the more gold lies over it
    std::optional<Tile> tileAt(Vec2 own) const;

    Vec2 placeOf(const tutorial::MapPointPB& tile) const;

private:
    void draw(Canvas& canvas, const Paint& paint) override;
    void drawRims(Canvas& canvas, const Paint& paint) const;

    std::function<std::optional<tutorial::MapPointPB>()> middle_;
    std::optional<tutorial::MapPointPB> shown_;
    bool showsZones_ = false;
};
