#pragma once

#include "app/views/city/scene/BuildingsLayer.h"

#include <functional>
#include <vector>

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
