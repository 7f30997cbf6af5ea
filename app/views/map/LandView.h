#pragma once

#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/ScrollView.h"

#include <functional>

class MapGround;

// The land of a map, as fingers know it: dragged, zoomed and tapped. What stands there lies on its content. The middle of the view
// never leaves `area`, which is counted in tiles.
class LandView final : public ScrollView {
public:
    LandView(const Rect& area, std::function<void(Vec2)> tapped);

    static constexpr float nodesFor = 60;  // how far the map may move before what stands there is chosen anew

    MapGround& ground() { return *ground_; }
    void light(Vec2 place, float tiles, std::function<void()> then);  // shows where the player has tapped, before it answers

private:
    void onExit() override;
    void keepInside();
    void endZoom();

    Rect area_;
    MapGround* ground_;
    NodeRef<> light_;
    bool keepsInside_ = false;
    Listener zoomEnds_;
};
