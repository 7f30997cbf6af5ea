#include "app/views/city/scene/CityWallLayer.h"

#include "app/util/NodeEffects.h"
#include "engine/base/Scheduler.h"

using namespace std::chrono_literals;

CityWallLayer::CityWallLayer(ObjectId building, const std::vector<Image*>& pieces, std::function<void()> open)
    : BuildingsLayer(building), pieces_(pieces), open_(std::move(open))
{
    picture().setVisible(false);
}

// Several touches light it up again and again, and open it once.
void CityWallLayer::cityWallTouchEvent()
{
    for (Image* const piece : pieces_)
        if (piece->name() != "img_floor")
            functionCommon::addHighLightSprite(*piece, piece->frame()->name);
    timerKey_ = scheduler().after(300ms, open_);
}
