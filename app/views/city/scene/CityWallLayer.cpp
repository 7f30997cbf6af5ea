#include "app/views/city/scene/CityWallLayer.h"

#include "app/util/NodeEffects.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

using namespace std::chrono_literals;

namespace {

// The foot of the walls, as tools/art/pictures/scenes.py builds them on a field of hexagons: a quarter each, from the castle.
constexpr Vec2 castlePlace{640, 832};
constexpr std::array<Vec2, 12> cityCorners{
    {{0, 378}, {27, 378}, {54, 324}, {108, 324}, {135, 270}, {189, 270}, {216, 216}, {270, 216}, {297, 162}, {270, 108}, {297, 54}, {270, 0}}};
constexpr Vec2 gatePlace{640, 1226};  // where the wall itself stands
constexpr float wallHeight = 44;
constexpr float halfThickness = 27;

// At the gate, and in each quarter at two corners.
std::vector<Vec2> workPlaces()
{
    std::vector<Vec2> places{{}};
    for (const std::size_t corner : {5, 9})
        for (const float right : {-1, 1})
            for (const float down : {-1, 1}) {
                const Vec2 foot = castlePlace + Vec2{right * cityCorners[corner].x, down * cityCorners[corner].y};
                places.push_back({foot.x - gatePlace.x, gatePlace.y - foot.y});
            }
    return places;
}

bool isNearWay(Vec2 point, std::span<const Vec2> corners)
{
    for (std::size_t i = 1; i < corners.size(); ++i) {
        const Vec2 way = corners[i] - corners[i - 1], there = point - corners[i - 1];
        const float share = (there.x * way.x + there.y * way.y) / (way.x * way.x + way.y * way.y);
        if ((there - way * std::clamp(share, 0.0f, 1.0f)).length() < halfThickness)
            return true;
    }
    return false;
}

}

bool WallStones::contains(Vec2 own) const
{
    const Vec2 foot = Vec2{own.x, height() - own.y + wallHeight / 2} - castlePlace;
    return isNearWay({std::abs(foot.x), std::abs(foot.y)}, cityCorners);
}

CityWallLayer::CityWallLayer(ObjectId building, const std::vector<Image*>& pieces, std::function<void()> open)
    : BuildingsLayer(building, Shown::Standing, workPlaces()), pieces_(pieces), open_(std::move(open))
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
