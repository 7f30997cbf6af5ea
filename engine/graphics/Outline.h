/*
 * Helpers for cutting what is drawn to an area or a convex outline. Upright areas are cut with
 * common; corners go through cutToOutline, which asks side for each edge of the outline in turn.
 * Outlines run counterclockwise, as cornersOf gives them, so that the inside lies left of each
 * edge.
 */
#pragma once

#include "engine/Geometry.h"

#include <algorithm>
#include <limits>
#include <vector>

// Areas and convex outlines, as the renderer cuts what it draws.
namespace engine {

inline Rect common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x);
    const float y = std::max(a.y, b.y);
    // Areas that don't meet give 0 rather than a negative size: 0 to 10 and 15 to 20 start at 15,
    // with a width of max(0, 10 - 15) = 0.
    return {x, y, std::max(0.0f, std::min(a.right(), b.right()) - x), std::max(0.0f, std::min(a.top(), b.top()) - y)};
}

inline bool isUpright(const Transform& transform)
{
    return transform.b == 0 && transform.c == 0;
}

// Above 0: left of the line from a to b.
inline float side(Vec2 a, Vec2 b, Vec2 point)
{
    return (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
}

inline std::vector<Vec2> cornersOf(const Rect& area)
{
    return {{area.x, area.y}, {area.right(), area.y}, {area.right(), area.top()}, {area.x, area.top()}};
}

inline Rect boundsOf(const std::vector<Vec2>& points)
{
    constexpr float far = std::numeric_limits<float>::max();
    Vec2 low{far, far};
    Vec2 high{-far, -far};
    for (const Vec2 point : points) {
        low = {std::min(low.x, point.x), std::min(low.y, point.y)};
        high = {std::max(high.x, point.x), std::max(high.y, point.y)};
    }
    return points.empty() ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

// Cuts `corners` to what lies within the convex outline; `between` makes the corner at a share of the way.
template <class Corner, class Between>
void cutToOutline(std::vector<Corner>& corners, const std::vector<Vec2>& outline, Between between)
{
    std::vector<Corner> inside;
    for (std::size_t i = 0; i < outline.size() && !corners.empty(); ++i) {
        const Vec2 a = outline[i];
        const Vec2 b = outline[(i + 1) % outline.size()];
        inside.clear();
        for (std::size_t k = 0; k < corners.size(); ++k) {
            const Corner& from = corners[k];
            const Corner& to = corners[(k + 1) % corners.size()];
            const float fromSide = side(a, b, from.position);
            const float toSide = side(a, b, to.position);
            if (fromSide >= 0)
                inside.push_back(from);
            // The edge is crossed on the way, so the two sides differ in sign and the divisor
            // can't be 0. Sides of 3 and -1 give 3 / (3 + 1), a corner at 0.75 of the way.
            if ((fromSide < 0) != (toSide < 0))
                inside.push_back(between(from, to, fromSide / (fromSide - toSide)));
        }
        corners.swap(inside);
    }
}

}  // namespace engine
