/*
 * Draws a fading ribbon through a queue of points, newest first. Each frame ages the points, drops
 * the expired ones from the back and then adds the place of the followed node, if it is shown.
 * draw() builds the ribbon anew from what is left.
 */
#include "engine/effect/Streak.h"

#include "engine/base/Scheduler.h"
#include "engine/node/Pace.h"

#include <algorithm>
#include <vector>

namespace engine {

constexpr float shortestPiece = 3;

// The fade is kept above 0 because draw() divides by it.
Streak::Streak(Seconds fade, float width, std::string_view picture)
    : frame_(picture.empty() ? nullptr : &pictures().frame(picture)), fade_(std::max(0.01f, float(fade.count()))), width_(width)
{}

void Streak::addPoint(Vec2 point)
{
    // Points nearer than this to the newest are dropped, so a resting node adds none and its trail
    // runs out.
    if (points_.empty() || (points_.front().place - point).length() >= shortestPiece)
        points_.push_front({point});
    redraw();
}

void Streak::clear()
{
    points_.clear();
    redraw();
}

void Streak::onEnter()
{
    frames_ = scheduler().eachFrame([this](Duration time) { step(std::chrono::duration<float>(time).count() * paceOf(*this)); });
}

void Streak::onExit()
{
    frames_.end();
}

void Streak::step(float time)
{
    for (Point& point : points_)
        point.age += time;
    // Points age alike and enter at the front, so the oldest is at the back and the loop can stop
    // at the first young one.
    while (!points_.empty() && points_.back().age >= fade_) {
        points_.pop_back();
        redraw();
    }
    if (Node* target = target_.get(); target && target->isShown())
        addPoint(target->position());
}

void Streak::draw(Canvas& canvas, const Paint& paint)
{
    if (points_.size() < 2)
        return;
    // Two corners at each point, beside the way: the older the point, the closer and paler.
    std::vector<Vertex> edges;
    for (std::size_t i = 0; i < points_.size(); ++i) {
        const Vec2 before = points_[i == 0 ? 0 : i - 1].place;
        const Vec2 after = points_[std::min(i + 1, points_.size() - 1)].place;
        const Vec2 way = before - after;
        const float length = std::max(way.length(), 0.001f);
        const float left = 1 - points_[i].age / fade_;
        // At right angles to the way, half the remaining width long: a way of {4, 0}, width 10 and
        // half the time left give {0, 2.5}.
        const Vec2 aside = Vec2{-way.y, way.x} * (width_ / 2 * left / length);
        const Color color = Color::hex(0xFFFFFF, std::uint8_t(255 * std::clamp(left, 0.0f, 1.0f)));
        edges.push_back({points_[i].place + aside, {left, 1}, color});
        edges.push_back({points_[i].place - aside, {left, 0}, color});
    }
    std::vector<Vertex> triangles;
    // Each pair of neighboring points makes two triangles from four corners; three points give
    // twelve vertices.
    for (std::size_t i = 0; i + 3 < edges.size(); i += 2) {
        for (const std::size_t corner : {0, 1, 2, 1, 3, 2})
            triangles.push_back(edges[i + corner]);
    }
    canvas.triangles(frame_, triangles, paint);
}

}  // namespace engine
