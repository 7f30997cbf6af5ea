/*
 * Limits drawing to nested shapes in two ways. Rectangles and circles are cut out of the quads
 * geometrically, so they need no flush; pictures and inverted shapes go into the stencil buffer,
 * which is rebuilt from stencils_ whenever one comes or goes. Each pushClip needs its popClip, and
 * waiting batches are flushed before the stencil changes.
 */
#include "engine/graphics/Outline.h"
#include "engine/graphics/Renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace engine {
namespace {

// A circle becomes 48 corners, counterclockwise from the right, stretched to an ellipse if the
// area isn't square. Other shapes give the corners of their area.
std::vector<Vec2> outlineOf(const Clip& clip)
{
    if (clip.shape != Clip::Shape::Circle)
        return cornersOf(clip.area);
    constexpr int sides = 48;
    std::vector<Vec2> outline;
    for (int i = 0; i < sides; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / sides;
        outline.push_back(
            {clip.area.middle().x + std::cos(angle) * clip.area.width / 2, clip.area.middle().y + std::sin(angle) * clip.area.height / 2});
    }
    return outline;
}

}  // namespace

void Renderer::pushClip(const Clip& clip, const Paint& paint)
{
    ActiveClip next = clips_.back();
    if (clip.shape == Clip::Shape::Picture || clip.inverted) {
        // What waits still belongs to the old stencil.
        flush();
        next.stencil = true;
        clips_.push_back(std::move(next));
        stencils_.push_back({clip, paint});
        redrawStencil();
        return;
    }
    // The copy may come from a stencil clip; left set, popClip would remove a stencil that isn't
    // this clip's.
    next.stencil = false;
    std::vector<Vec2> outline = outlineOf(clip);
    for (Vec2& point : outline)
        point = paint.transform(point);
    // A negative determinant, such as -1 for a = -1 and d = 1, turns the outline clockwise.
    if (const Transform& m = paint.transform; m.a * m.d - m.b * m.c < 0)
        std::ranges::reverse(outline);  // a mirrored node
    const Rect bounds = boundsOf(outline);
    // An upright rectangle within another stays a rectangle, which spares add the costly cutting.
    if (clip.shape == Clip::Shape::Rectangle && isUpright(paint.transform) && next.outline.empty()) {
        next.bounds = common(next.bounds, bounds);
    } else {
        struct Point {
            Vec2 position;
        };
        std::vector<Point> points;
        for (const Vec2 point : outline)
            points.push_back({point});
        cutToOutline(points, next.outline.empty() ? cornersOf(next.bounds) : next.outline,
                     [](const Point& a, const Point& b, float share) { return Point{a.position + (b.position - a.position) * share}; });
        next.outline.clear();
        for (const Point& point : points)
            next.outline.push_back(point.position);
        next.bounds = boundsOf(next.outline);
    }
    clips_.push_back(std::move(next));
}

void Renderer::popClip()
{
    const bool stencil = clips_.back().stencil;
    if (stencil) {
        flush();
        stencils_.pop_back();
    }
    clips_.pop_back();
    if (stencil)
        redrawStencil();
}

// Afterwards a pixel holds the number of stencils that let it through; drawn is where all of them do.
void Renderer::redrawStencil()
{
    if (stencils_.empty()) {
        glDisable(GL_STENCIL_TEST);
        return;
    }
    glEnable(GL_STENCIL_TEST);
    glClearStencil(0);
    glClear(GL_STENCIL_BUFFER_BIT);
    glColorMask(false, false, false, false);
    int passed = 0;
    // Each stencil raises only pixels that passed all before it, so overlapping triangles count
    // once. If the second is inverted, the whole view first turns 1 into 2, then its shape turns 2
    // back into 1; drawing goes on where 2 is left.
    for (const Stencil& stencil : stencils_) {
        if (stencil.clip.inverted) {
            glStencilFunc(GL_EQUAL, passed, 0xFF);
            glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
            drawStencilShape({{.area = {0, 0, view_.size.width, view_.size.height}}, {}});
            glStencilFunc(GL_EQUAL, passed + 1, 0xFF);
            glStencilOp(GL_KEEP, GL_KEEP, GL_DECR);
        } else {
            glStencilFunc(GL_EQUAL, passed, 0xFF);
            glStencilOp(GL_KEEP, GL_KEEP, GL_INCR);
        }
        drawStencilShape(stencil);
        ++passed;
    }
    glColorMask(true, true, true, true);
    glStencilFunc(GL_EQUAL, passed, 0xFF);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

void Renderer::drawStencilShape(const Stencil& stencil)
{
    drawingStencil_ = true;
    std::vector<ActiveClip> clips(1, {.bounds = {0, 0, view_.size.width, view_.size.height}});
    // With a single clip of the whole view, add doesn't cut the shape to the clips around it.
    clips.swap(clips_);
    if (stencil.clip.shape == Clip::Shape::Picture && stencil.clip.picture) {
        picture(*stencil.clip.picture, stencil.clip.area, {.transform = stencil.paint.transform});
    } else {
        std::vector<Vertex> fan;
        const std::vector<Vec2> outline = outlineOf(stencil.clip);
        for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
            for (const Vec2 point : {outline[0], outline[i], outline[i + 1]})
                fan.push_back({.position = point});
        }
        triangles(nullptr, fan, {.transform = stencil.paint.transform});
    }
    // Must come before drawingStencil_ is reset and before the caller sets the next stencil test.
    flush();
    clips.swap(clips_);
    drawingStencil_ = false;
}

}  // namespace engine
