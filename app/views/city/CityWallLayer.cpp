/*
 * Makes the wall answer a touch as a whole: its pieces, except the floor, light up, and 300 ms
 * later the camera is sent to the wall and the city layer opens it.
 */
#include "app/views/city/CityWallLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/util/NodeEffects.h"
#include "app/views/city/MainCityLayer.h"
#include "engine/base/Scheduler.h"

using namespace std::chrono_literals;

CityWallLayer::CityWallLayer(ObjectId building, MainCityLayer& city)
    : BuildingsLayer(building), mainCityLayer_(city)
{
    picture().setVisible(false);
}

// Several touches light it up again and again, and open it once.
void CityWallLayer::cityWallTouchEvent()
{
    for (Image* const piece : mainCityLayer_.walls())
        if (piece->name() != "img_floor")
            functionCommon::addHighLightSprite(*piece, piece->frame()->name);
    // A further touch puts a new timer in place of the waiting one, so the 300 ms begin again.
    timerKey_ = scheduler().after(300ms, [this] { delayOpenCityWall(); });
}

void CityWallLayer::delayOpenCityWall()
{
    timerKey_.end();
    gViewEvent.dispatchEvent(event_city_move_to_right_pos{.isWall = true});
    mainCityLayer_.openWall();
}
