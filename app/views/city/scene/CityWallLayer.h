#pragma once

#include "app/views/city/scene/BuildingsLayer.h"

#include <functional>
#include <vector>

// Where the wall can be touched: on its stones, whether they stand between the buildings or are painted on the ground.
class WallStones final : public Node {
public:
    bool contains(Vec2 own) const override;
};

// The wall: no picture of its own but all the pieces round the city, which answer a touch together.
class CityWallLayer final : public BuildingsLayer {
public:
    CityWallLayer(ObjectId building, const std::vector<Image*>& pieces, std::function<void()> open);

    void cityWallTouchEvent();

private:
    const std::vector<Image*>& pieces_;  // other ones once other people live here
    std::function<void()> open_;
    Listener timerKey_;
};
