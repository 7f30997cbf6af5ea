#include "engine/graphics/Renderer.h"

#include "engine/base/Scheduler.h"
#include "engine/graphics/Programs.h"
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <numbers>

namespace engine {
namespace {

constexpr int whiteSize = 4;

std::uint32_t packed(Color color, Blend blend)
{
    const auto part = [&](int value) { return std::uint32_t((value * color.a + 127) / 255); };
    const std::uint32_t alpha = blend == Blend::Add ? 0 : color.a;
    return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | alpha << 24;
}

std::uint32_t mixed(std::uint32_t a, std::uint32_t b, float share)
{
    std::uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const float from = float(a >> shift & 255);
        const float to = float(b >> shift & 255);
        result |= std::uint32_t(std::lround(from + (to - from) * share)) << shift;
    }
    return result;
}

Rect common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x);
    const float y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.right(), b.right()) - x), std::max(0.0f, std::min(a.top(), b.top()) - y)};
}

bool isUpright(const Transform& transform)
{
    return transform.b == 0 && transform.c == 0;
}

// Above 0: left of the line from a to b.
float side(Vec2 a, Vec2 b, Vec2 point)
{
    return (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
}

std::vector<Vec2> cornersOf(const Rect& area)
{
    return {{area.x, area.y}, {area.right(), area.y}, {area.right(), area.top()}, {area.x, area.top()}};
}

std::vector<Vec2> outlineOf(const Clip& clip)
{
    if (clip.shape != Clip::Shape::Circle)
        return cornersOf(clip.area);
    constexpr int sides = 48;
    std::vector<Vec2> outline;
    for (int i = 0; i < sides; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * float(i) / sides;
        outline.push_back({clip.area.middle().x + std::cos(angle) * clip.area.width / 2,
                           clip.area.middle().y + std::sin(angle) * clip.area.height / 2});
    }
    return outline;
}

// What of `corners` lies within the convex outline; `between` makes the corner at a share of the way.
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
            if ((fromSide < 0) != (toSide < 0))
                inside.push_back(between(from, to, fromSide / (fromSide - toSide)));
        }
        corners.swap(inside);
    }
}

Rect boundsOf(const std::vector<Vec2>& points)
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

// Texts are painted for the size at which they're seen, but not for each step of a growing window.
float textScale(float own, float pixels)
{
    if (own > 0.7f && own < 1.16f)
        return pixels;
    return pixels * std::exp2(std::ceil(std::log2(std::clamp(own, 0.1f, 8.0f)) * 2) / 2);
}

}  // namespace

Renderer::Renderer(Atlas& atlas) : pages_(atlas), programs_(std::make_unique<Programs>())
{
    pages_.whenChanged(requestRedraw);

    // Plain colours are drawn from a white spot on the interface's page, together with its frames and texts.
    Texture* interfacePage = nullptr;
    int free = 0;
    for (std::size_t i = 0; i < atlas.pages().size() && !interfacePage; ++i) {
        if (atlas.pages()[i].group == "interface") {
            interfacePage = &pages_.loadNow(int(i));
            free = atlas.pages()[i].filled;
        }
    }
    if (!interfacePage || free + whiteSize > interfacePage->height()) {
        white_ = std::make_unique<Texture>(1024, 1024);
        interfacePage = white_.get();
        free = 0;
    }
    const std::vector<std::uint32_t> white(whiteSize * whiteSize, 0xFFFFFFFF);
    interfacePage->write(0, free, whiteSize, whiteSize, white.data());
    whiteUv_ = {whiteSize / 2.0f / float(interfacePage->width()),
                (float(free) + whiteSize / 2.0f) / float(interfacePage->height())};
    whitePage_ = interfacePage;
    texts_ = std::make_unique<TextPages>(interfacePage, free + whiteSize, [this] { flush(); });

    glGenVertexArrays(1, &vertexArray_);
    glGenBuffers(1, &vertexBuffer_);
    glGenBuffers(1, &indexBuffer_);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    const auto attribute = [](unsigned place, int parts, unsigned type, bool normal, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, parts, type, normal, sizeof(Corner), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, false, offsetof(Corner, position));
    attribute(1, 2, GL_FLOAT, false, offsetof(Corner, uv));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, color));
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer_);
}

Renderer::~Renderer()
{
    glDeleteVertexArrays(1, &vertexArray_);
    glDeleteBuffers(1, &vertexBuffer_);
    glDeleteBuffers(1, &indexBuffer_);
}

void Renderer::begin(const View& view)
{
    view_ = view;
    counting_ = {};
    clips_.assign(1, {.bounds = {0, 0, view.size.width, view.size.height}});
    stencils_.clear();
    pages_.nextFrame();
    texts_->nextFrame();
    glBindFramebuffer(GL_FRAMEBUFFER, view.framebuffer);
    glViewport(view.x, view.y, view.width, view.height);
    glClearColor(0x0A / 255.0f, 0x11 / 255.0f, 0x13 / 255.0f, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Renderer::end()
{
    flush();
    counts_ = counting_;
}

// --- what nodes draw

Renderer::State Renderer::stateFor(Texture& texture, const Frame* frame, const Paint& paint) const
{
    return {&texture, paint.shader, paint.shader ? frame : nullptr, paint.grey};
}

void Renderer::addArea(const State& state, const Rect& area, const Rect& uv, const Paint& paint, std::uint32_t color)
{
    const Transform& place = paint.transform;
    add(state, {Corner{place({area.x, area.y}), {uv.x, uv.y + uv.height}, color},
                Corner{place({area.right(), area.y}), {uv.right(), uv.y + uv.height}, color},
                Corner{place({area.right(), area.top()}), {uv.right(), uv.y}, color},
                Corner{place({area.x, area.top()}), {uv.x, uv.y}, color}});
}

void Renderer::picture(const Frame& frame, const Rect& area, const Paint& paint)
{
    if (frame.missing)
        return missingPicture(frame, area, paint);
    Texture* texture = pages_.page(frame.page);
    if (!texture || frame.size.width <= 0 || frame.size.height <= 0)
        return;
    const float across = area.width / frame.size.width;
    const float up = area.height / frame.size.height;
    Rect painted{area.x + frame.painted.x * across, area.y + frame.painted.y * up, frame.painted.width * across,
                 frame.painted.height * up};
    const Transform& place = paint.transform;
    if (across == 1 && up == 1 && place.a == 1 && place.d == 1 && isUpright(place)) {
        // Half a pixel beside the grid, an icon would be smeared over its neighbours.
        const float scale = view_.scale();
        painted.x = std::round((painted.x + place.tx) * scale) / scale - place.tx;
        painted.y = std::round((painted.y + place.ty) * scale) / scale - place.ty;
    }
    addArea(stateFor(*texture, &frame, paint), painted, frame.uv, paint, packed(paint.color, paint.blend));
}

void Renderer::picturePart(const Frame& frame, const Rect& part, const Rect& area, const Paint& paint)
{
    if (frame.missing)
        return missingPicture(frame, area, paint);
    Texture* texture = pages_.page(frame.page);
    if (!texture || part.width <= 0 || part.height <= 0 || frame.size.width <= 0 || frame.size.height <= 0)
        return;
    const State state = stateFor(*texture, &frame, paint);
    const std::uint32_t color = packed(paint.color, paint.blend);
    const float across = area.width / part.width;
    const float up = area.height / part.height;
    const int firstColumn = int(std::floor(part.x / frame.size.width));
    const int firstRow = int(std::floor(part.y / frame.size.height));
    for (int row = firstRow; float(row) * frame.size.height < part.top(); ++row) {
        for (int column = firstColumn; float(column) * frame.size.width < part.right(); ++column) {
            const Vec2 tile{float(column) * frame.size.width, float(row) * frame.size.height};
            const Rect whole{tile.x + frame.painted.x, tile.y + frame.painted.y, frame.painted.width, frame.painted.height};
            const Rect seen = common(whole, part);
            if (seen.width <= 0 || seen.height <= 0)
                continue;
            const float uWide = frame.uv.width / whole.width;
            const float vHigh = frame.uv.height / whole.height;
            const Rect uv{frame.uv.x + (seen.x - whole.x) * uWide, frame.uv.y + (whole.top() - seen.top()) * vHigh,
                          seen.width * uWide, seen.height * vHigh};
            addArea(state,
                    {area.x + (seen.x - part.x) * across, area.y + (seen.y - part.y) * up, seen.width * across, seen.height * up},
                    uv, paint, color);
        }
    }
}

void Renderer::nineSlice(const Frame& frame, const Insets& slice, const Rect& area, const Paint& paint)
{
    if (frame.missing)
        return missingPicture(frame, area, paint);
    // Edges on whole pixels: thin lines stay thin.
    Rect place = area;
    const Transform& transform = paint.transform;
    if (isUpright(transform) && transform.a == 1 && transform.d == 1) {
        const float scale = view_.scale();
        const auto snapX = [&](float x) { return std::round((x + transform.tx) * scale) / scale - transform.tx; };
        const auto snapY = [&](float y) { return std::round((y + transform.ty) * scale) / scale - transform.ty; };
        place = {snapX(area.x), snapY(area.y), 0, 0};
        place.width = snapX(area.right()) - place.x;
        place.height = snapY(area.top()) - place.y;
    }
    // A node smaller than both edges together shrinks them.
    const float shrinkX = std::min(1.0f, place.width / std::max(1.0f, slice.left + slice.right));
    const float shrinkY = std::min(1.0f, place.height / std::max(1.0f, slice.top + slice.bottom));
    const float shrink = std::min(shrinkX, shrinkY);
    const float fromX[] = {0, slice.left, frame.size.width - slice.right, frame.size.width};
    const float fromY[] = {0, slice.bottom, frame.size.height - slice.top, frame.size.height};
    const float toX[] = {place.x, place.x + slice.left * shrink, place.right() - slice.right * shrink, place.right()};
    const float toY[] = {place.y, place.y + slice.bottom * shrink, place.top() - slice.top * shrink, place.top()};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect part{fromX[column], fromY[row], fromX[column + 1] - fromX[column], fromY[row + 1] - fromY[row]};
            const Rect target{toX[column], toY[row], toX[column + 1] - toX[column], toY[row + 1] - toY[row]};
            if (part.width > 0 && part.height > 0 && target.width > 0 && target.height > 0)
                picturePart(frame, part, target, paint);
        }
    }
}

void Renderer::text(const TextBlock& text, Vec2 lowerLeft, const Paint& paint)
{
    const auto* shaped = dynamic_cast<const ShapedText*>(&text);
    if (!shaped)
        return;
    const Transform& place = paint.transform;
    const float own = std::sqrt(std::abs(place.a * place.d - place.b * place.c));
    const float scale = textScale(own, view_.scale());
    const bool toPixels = isUpright(place) && std::abs(own * view_.scale() - scale) < 0.001f && place.a > 0 && place.d > 0;
    const std::uint32_t color = packed(paint.color, paint.blend);
    const Rect seen = clips_.back().bounds;

    for (std::size_t i = 0; i < shaped->shapedLines().size(); ++i) {
        Rect area = shaped->shapedLines()[i].painted;
        area.x += lowerLeft.x;
        area.y += lowerLeft.y;
        if (area.width <= 0)
            continue;
        const Rect onScreen = boundsOf({place({area.x, area.y}), place({area.right(), area.y}), place({area.right(), area.top()}),
                                        place({area.x, area.top()})});
        if (!onScreen.meets(seen))
            continue;
        const TextPages::Place where = texts_->place(*shaped, int(i), scale);
        if (!where.texture)
            continue;
        if (toPixels) {
            // One pixel of the page on one of the screen, or letters blur.
            const float pixels = view_.scale();
            const auto snap = [&](float value) { return std::round(value * pixels) / pixels; };
            area.x = (snap(onScreen.x) - place.tx) / place.a;
            area.y = (snap(onScreen.y) - place.ty) / place.d;
            area.width = where.uv.width * float(where.texture->width()) / scale;
            area.height = where.uv.height * float(where.texture->height()) / scale;
        }
        addArea(stateFor(*where.texture, nullptr, Paint{.grey = paint.grey}), area, where.uv, paint, color);
    }
}

void Renderer::rectangle(const Rect& area, const Paint& paint)
{
    addArea({whitePage_, nullptr, nullptr, paint.grey}, area, {whiteUv_.x, whiteUv_.y, 0, 0}, paint,
            packed(paint.color, paint.blend));
}

void Renderer::triangles(const Frame* frame, std::span<const Vertex> vertices, const Paint& paint)
{
    Texture* texture = whitePage_;
    const bool textured = frame && !frame->missing;
    if (textured) {
        texture = pages_.page(frame->page);
        if (!texture)
            return;
    }
    const State state = stateFor(*texture, frame, paint);
    const auto corner = [&](const Vertex& vertex) {
        Corner result{paint.transform(vertex.position), whiteUv_, packed(vertex.color * paint.color, paint.blend)};
        if (textured) {
            // Given within the full picture; what was cut off at its edges is empty.
            const Vec2 place{vertex.uv.x * frame->size.width - frame->painted.x, vertex.uv.y * frame->size.height - frame->painted.y};
            result.uv = {frame->uv.x + place.x / frame->painted.width * frame->uv.width,
                         frame->uv.y + (1 - place.y / frame->painted.height) * frame->uv.height};
        }
        return result;
    };
    for (std::size_t i = 0; i + 2 < vertices.size(); i += 3) {
        const Corner last = corner(vertices[i + 2]);
        add(state, {corner(vertices[i]), corner(vertices[i + 1]), last, last});
    }
}

void Renderer::custom(Painter& painter, const Rect& area, const Paint& paint)
{
    flush();
    painter.paint(area, paint);
    glBindFramebuffer(GL_FRAMEBUFFER, view_.framebuffer);
    glViewport(view_.x, view_.y, view_.width, view_.height);
}

// A picture that nobody has yet shows as a quiet dark tile with its name.
void Renderer::missingPicture(const Frame& frame, const Rect& area, const Paint& paint)
{
    if (frame.name.empty())
        return;
    Paint part = paint;
    part.shader = nullptr;
    if (frame.sign && !frame.sign->missing) {
        turningSign(*frame.sign, area, part);
        return;
    }
    part.color = Color::hex(0x5E6C6E) * paint.color;
    rectangle(area, part);
    part.color = Color::hex(0x16252A) * paint.color;
    const float edge = std::min({2.0f, area.width / 4, area.height / 4});
    rectangle({area.x + edge, area.y + edge, area.width - 2 * edge, area.height - 2 * edge}, part);
    if (area.width < 40 || area.height < 16)
        return;
    std::shared_ptr<const TextBlock>& name = missingNames_[&frame];
    if (!name) {
        TextRequest request{.spans = {{frame.name, Color::hex(0xB8C2B8)}}, .style = {.font = Font::Narrow, .size = 12}};
        request.wrapWidth = area.width - 8;
        request.maxLines = std::max(1, int((area.height - 8) / 16));
        name = std::make_shared<ShapedText>(request);
    }
    part.color = paint.color;
    text(*name, {area.middle().x - name->size.width / 2, area.middle().y - name->size.height / 2}, part);
}

void Renderer::turningSign(const Frame& sign, const Rect& area, Paint paint)
{
    constexpr double turnsEachSecond = 300.0 / 360;
    const double turns = std::chrono::duration<double>(scheduler().now()).count() * turnsEachSecond;
    const auto angle = float((turns - std::floor(turns)) * 2 * std::numbers::pi);
    const float side = std::min({area.width, area.height, sign.size.width}) / 2;
    const Vec2 middle = area.middle();
    paint.transform = paint.transform * Transform{std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle), middle.x, middle.y};
    picture(sign, {-side / 2, -side / 2, side, side}, paint);
}

// --- clips

void Renderer::pushClip(const Clip& clip, const Paint& paint)
{
    ActiveClip next = clips_.back();
    if (clip.shape == Clip::Shape::Picture || clip.inverted) {
        flush();
        next.stencil = true;
        clips_.push_back(std::move(next));
        stencils_.push_back({clip, paint});
        redrawStencil();
        return;
    }
    next.stencil = false;
    std::vector<Vec2> outline = outlineOf(clip);
    for (Vec2& point : outline)
        point = paint.transform(point);
    if (const Transform& m = paint.transform; m.a * m.d - m.b * m.c < 0)
        std::ranges::reverse(outline);  // a mirrored node
    const Rect bounds = boundsOf(outline);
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
                     [](const Point& a, const Point& b, float share) {
                         return Point{a.position + (b.position - a.position) * share};
                     });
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
    flush();
    clips.swap(clips_);
    drawingStencil_ = false;
}

// --- batches

void Renderer::add(const State& state, const Quad& quad)
{
    const auto [left, right] = std::minmax({quad[0].position.x, quad[1].position.x, quad[2].position.x, quad[3].position.x});
    const auto [low, high] = std::minmax({quad[0].position.y, quad[1].position.y, quad[2].position.y, quad[3].position.y});
    const ActiveClip& clip = clips_.back();
    if (right <= clip.bounds.x || left >= clip.bounds.right() || high <= clip.bounds.y || low >= clip.bounds.top())
        return;
    const bool inside = left >= clip.bounds.x && right <= clip.bounds.right() && low >= clip.bounds.y && high <= clip.bounds.top();
    // What merely hangs over the edge of the screen is cut by the screen itself.
    if (clip.outline.empty() && (inside || clips_.size() == 1))
        addToBatch(state, quad, common({left, low, right - left, high - low}, clip.bounds));
    else
        addClipped(state, quad);
}

void Renderer::addClipped(const State& state, const Quad& quad)
{
    const ActiveClip& clip = clips_.back();
    std::vector<Corner> corners(quad.begin(), quad.end());
    float turn = 0;
    for (std::size_t i = 0; i < 4; ++i)
        turn += side({}, quad[i].position, quad[(i + 1) % 4].position);
    if (turn < 0)
        std::ranges::reverse(corners);
    cutToOutline(corners, clip.outline.empty() ? cornersOf(clip.bounds) : clip.outline,
                 [](const Corner& a, const Corner& b, float share) {
                     return Corner{a.position + (b.position - a.position) * share, a.uv + (b.uv - a.uv) * share,
                                   mixed(a.color, b.color, share)};
                 });
    for (std::size_t i = 1; i + 1 < corners.size(); i += 2) {
        const Corner& last = corners[std::min(i + 2, corners.size() - 1)];
        addToBatch(state, {corners[0], corners[i], corners[i + 1], last}, clip.bounds);
    }
}

Renderer::Cells Renderer::cellsOf(const Rect& bounds) const
{
    const auto cell = [](float place) { return std::clamp(int(place), 0, cellsAcross - 1); };
    const float across = cellsAcross / view_.size.width;
    const float up = cellsAcross / view_.size.height;
    const int left = cell(bounds.x * across);
    const int right = cell(bounds.right() * across);
    return {std::size_t(cell(bounds.y * up)), std::size_t(cell(bounds.top() * up)),
            std::uint32_t(((std::uint64_t{2} << (right - left)) - 1) << left)};
}

// Does anything of this batch lie where the new quad comes? The cells tell quickly that nothing does; only where they
// don't, the quads are looked at one by one.
bool Renderer::covers(const Batch& batch, const Cells& cells, const Rect& bounds)
{
    constexpr std::size_t tooMany = 300;
    std::uint32_t shared = 0;
    for (std::size_t y = cells.low; y <= cells.high; ++y)
        shared |= batch.cells[y] & cells.row;
    if (shared == 0)
        return false;
    return batch.bounds.size() > tooMany || std::ranges::any_of(batch.bounds, [&](const Rect& each) { return each.meets(bounds); });
}

void Renderer::addToBatch(const State& state, const Quad& quad, const Rect& bounds)
{
    const auto takes = [&](const Batch& batch) {
        State wanted = state;
        wanted.texture = batch.state.texture;  // any of its textures will do
        return batch.state == wanted && std::ranges::find(batch.textures, state.texture) != batch.textures.end();
    };
    // Back to a batch with the same page, as long as nothing drawn since then lies below this quad.
    const Cells cells = cellsOf(bounds);
    std::size_t found = open_;
    for (std::size_t i = open_; i-- > 0;) {
        if (takes(batches_[i])) {
            found = i;
            break;
        }
        if (covers(batches_[i], cells, bounds))
            break;
    }
    Batch& batch = batches_[found < open_ ? found : openBatch(state)];
    const auto texture = std::ranges::find(batch.textures, state.texture) - batch.textures.begin();
    for (Corner corner : quad) {
        corner.uv.x += 2 * float(texture);
        batch.corners.push_back(corner);
    }
    batch.bounds.push_back(bounds);
    for (std::size_t y = cells.low; y <= cells.high; ++y)
        batch.cells[y] |= cells.row;
}

// Another batch; or the last one with a second texture, once a scene proves to be a patchwork of pages. Choosing among
// textures costs time for each pixel, so simple screens never come to that.
std::size_t Renderer::openBatch(const State& state)
{
    constexpr std::size_t patchwork = 12;
    constexpr std::size_t tooMany = 300;
    if (open_ > patchwork && !state.shader && !state.grey) {
        Batch& last = batches_[open_ - 1];
        if (!last.state.shader && !last.state.grey && last.textures.size() < 2 && last.bounds.size() < tooMany) {
            last.textures.push_back(state.texture);
            return open_ - 1;
        }
    }
    if (open_ == batches_.size())
        batches_.emplace_back();
    Batch& batch = batches_[open_];
    batch.state = state;
    batch.textures.assign(1, state.texture);
    batch.corners.clear();
    batch.bounds.clear();
    batch.cells.fill(0);
    return open_++;
}

void Renderer::flush()
{
    if (open_ == 0)
        return;
    std::size_t corners = 0;
    std::size_t largest = 0;
    for (std::size_t i = 0; i < open_; ++i) {
        corners += batches_[i].corners.size();
        largest = std::max(largest, batches_[i].corners.size());
    }

    glBindVertexArray(vertexArray_);
    if (largest / 4 > indexedQuads_) {
        indexedQuads_ = std::max<std::size_t>(2048, largest / 2);
        std::vector<std::uint32_t> indices;
        for (std::uint32_t quad = 0; quad < indexedQuads_; ++quad) {
            for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
                indices.push_back(quad * 4 + corner);
        }
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    }
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(corners * sizeof(Corner)), nullptr, GL_STREAM_DRAW);
    std::size_t offset = 0;
    for (std::size_t i = 0; i < open_; ++i) {
        const std::size_t size = batches_[i].corners.size() * sizeof(Corner);
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(size), batches_[i].corners.data());
        offset += size;
    }

    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);
    int first = 0;
    for (std::size_t i = 0; i < open_; ++i) {
        const Batch& batch = batches_[i];
        if (drawingStencil_)
            programs_->use(Programs::Kind::Stencil, view_.size);
        else if (batch.state.shader && batch.state.frame)
            programs_->use(*batch.state.shader, *batch.state.frame, pages_, view_.size);
        else if (batch.textures.size() > 1)
            programs_->use(Programs::Kind::TwoPages, view_.size);
        else
            programs_->use(batch.state.grey ? Programs::Kind::Grey : Programs::Kind::Plain, view_.size);
        for (std::size_t unit = batch.textures.size(); unit-- > 0;) {
            glActiveTexture(unsigned(GL_TEXTURE0 + unit));
            glBindTexture(GL_TEXTURE_2D, batch.textures[unit]->id());
        }
        const auto quads = int(batch.corners.size() / 4);
        glDrawElementsBaseVertex(GL_TRIANGLES, quads * 6, GL_UNSIGNED_INT, nullptr, first);
        first += quads * 4;
        ++counting_.drawCalls;
        counting_.quads += quads;
    }
    open_ = 0;
}

}  // namespace engine
