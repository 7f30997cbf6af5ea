#pragma once

#include "app/views/city/BuildingsLayer.h"

class MainCityLayer;

// The wall: no picture of its own but all the pieces round the city, which answer a touch together.
class CityWallLayer final : public BuildingsLayer {
public:
    CityWallLayer(ObjectId building, MainCityLayer& city);

    void cityWallTouchEvent();

private:
    void delayOpenCityWall();

    MainCityLayer& mainCityLayer_;
    Listener timerKey_;
};
