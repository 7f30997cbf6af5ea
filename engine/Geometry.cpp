/*
 * Works out the box round a mapped rectangle, and the way back through a transform.
 */
#include "engine/Geometry.h"

#include <algorithm>

namespace engine {

Rect Transform::bounds(const Rect& rect) const
{
    // A turn can make any corner the outermost, so all four are mapped.
    const Vec2 corners[] = {
        (*this)({rect.x, rect.y}), (*this)({rect.right(), rect.y}), (*this)({rect.x, rect.top()}), (*this)({rect.right(), rect.top()})};
    Vec2 low = corners[0];
    Vec2 high = corners[0];
    for (Vec2 corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Transform Transform::inverse() const
{
    const float area = a * d - b * c;
    if (area == 0)
        return {0, 0, 0, 0, 0, 0};
    // Scale 2 with tx 10 gives scale 0.5 with tx -5: 3 goes to 16 and back to 3.
    return {d / area, -b / area, -c / area, a / area, (c * ty - d * tx) / area, (b * tx - a * ty) / area};
}

}  // namespace engine
