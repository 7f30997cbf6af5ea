/*
 * Turns pictures, texts, plain areas and triangles into shapes of four corners and passes them to
 * add, with the texture and the state that each needs. begin has to come first in a frame, since
 * it sets the view, the outermost clip and the counters that the rest relies on; end flushes what
 * is left. Pictures come from the pages of PageStore, letters from TextPages, and plain colours
 * from a white spot on a texture. What has no texture yet is left out, and the page's arrival asks
 * for another drawing.
 */
#include "engine/graphics/Renderer.h"

#include "engine/base/Scheduler.h"
#include "engine/graphics/Outline.h"
#include "engine/graphics/Programs.h"
#include "engine/graphics/Shader.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

namespace engine {
namespace {

constexpr int whiteSize = 4;

std::uint32_t packed(Color color, Blend blend)
{
    // Colours are multiplied by alpha and rounded: 200 at an alpha of 128 gives (25600 + 127) /
    // 255 = 100.
    const auto part = [&](int value) { return std::uint32_t((value * color.a + 127) / 255); };
    // With an alpha of 0 and its colours kept, a corner takes nothing from the background where
    // colours count as multiplied by alpha: it just adds to it.
    const std::uint32_t alpha = blend == Blend::Add ? 0 : color.a;
    return part(color.r) | part(color.g) << 8 | part(color.b) << 16 | alpha << 24;
}

// Texts are painted for the size at which they're seen, but not for each step of a growing window.
float textScale(float own, float pixels)
{
    if (own > 0.7f && own < 1.16f)
        return pixels;
    // Rounds up to the next half power of two: 1.3 has a log2 of 0.38, doubled 0.76, rounded up 1,
    // halved 0.5, so the text is painted at 1.41 times the pixels. The clamp keeps 0 away from the
    // logarithm and very large texts within bounds.
    return pixels * std::exp2(std::ceil(std::log2(std::clamp(own, 0.1f, 8.0f)) * 2) / 2);
}

}  // namespace

Renderer::Renderer(Atlas& atlas) : atlas_(atlas), pages_(atlas), programs_(std::make_unique<Programs>())
{
    pages_.whenChanged(requestRedraw);

    // Plain colours are drawn from a white spot on the interface's page, together with its frames and texts.
    Texture* interfacePage = nullptr;
    int free = 0;
    for (std::size_t i = 0; i < atlas.pages().size() && !interfacePage; ++i) {
        if (atlas.pages()[i].group == "interface") {
            // Loaded at once rather than in the background, because the white spot is written into
            // this texture right below.
            interfacePage = &pages_.loadNow(int(i));
            free = atlas.pages()[i].filled;
        }
    }
    // Without an interface page, or with fewer than 4 free rows on it, the spot and the texts get
    // a texture of their own.
    if (!interfacePage || free + whiteSize > interfacePage->height()) {
        white_ = std::make_unique<Texture>(1024, 1024);
        interfacePage = white_.get();
        free = 0;
    }
    const std::vector<std::uint32_t> white(whiteSize * whiteSize, 0xFFFFFFFF);
    interfacePage->write(0, free, whiteSize, whiteSize, white.data());
    // The middle of the spot, so that filtering finds white on all sides. With 100 rows filled, it
    // lies at row 102.
    whiteUv_ = {whiteSize / 2.0f / float(interfacePage->width()), (float(free) + whiteSize / 2.0f) / float(interfacePage->height())};
    whitePage_ = interfacePage;
    // Texts may use the rows below the spot; if they began any higher, they could overwrite it.
    texts_ = std::make_unique<TextPages>(interfacePage, free + whiteSize, [this] { flush(); });

    glGenVertexArrays(1, &vertexArray_);
    glGenBuffers(1, &vertexBuffer_);
    glGenBuffers(1, &indexBuffer_);
    glBindVertexArray(vertexArray_);
    glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer_);
    // The places are the layout locations in the vertex shader of Programs.cpp; the two must
    // change together.
    const auto attribute = [](unsigned place, int parts, unsigned type, bool normal, std::size_t offset) {
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, parts, type, normal, sizeof(Corner), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, false, offsetof(Corner, position));
    attribute(1, 2, GL_FLOAT, false, offsetof(Corner, uv));
    // Normalized, so bytes from 0 to 255 reach the shader as 0 to 1. Red comes first, which is the
    // lowest byte that packed fills.
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Corner, color));
    // The vertex array remembers this binding, so it has to be made while the array is bound.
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
    // The whole screen is the first clip, so clips_.back() has something to give even when no node
    // clips.
    clips_.assign(1, {.bounds = {0, 0, view.size.width, view.size.height}});
    stencils_.clear();
    // For the PageStore this ends the last frame: pages that were dropped and not wanted since go
    // now, before anything is drawn.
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
    // Taken over when the frame is complete, so that counts_ isn't touched while the next one is
    // being counted.
    counts_ = counting_;
}

Renderer::State Renderer::stateFor(Texture& texture, const Frame* frame, const Paint& paint) const
{
    // The frame matters to shaders alone, which get its area as a uniform. Leaving it out
    // otherwise gives different pictures of one page the same state.
    return {&texture, paint.shader, paint.shader ? frame : nullptr, paint.grey};
}

void Renderer::addArea(const State& state, const Rect& area, const Rect& uv, const Paint& paint, std::uint32_t color)
{
    const Transform& place = paint.transform;
    // Counterclockwise from the lower left. Up is positive in the scene, while v grows downwards
    // on the page, so the lower corners take the far end of uv.
    add(state, {Corner{place({area.x, area.y}), {uv.x, uv.y + uv.height}, color},
                Corner{place({area.right(), area.y}), {uv.right(), uv.y + uv.height}, color},
                Corner{place({area.right(), area.top()}), {uv.right(), uv.y}, color}, Corner{place({area.x, area.top()}), {uv.x, uv.y}, color}});
}

const Frame& Renderer::twinFor(const Frame& frame, const Rect& area, const Transform& place)
{
    constexpr float muchLarger = 1.35f;
    const float drawn = area.width * std::hypot(place.a, place.b);
    if (drawn < frame.size.width) {
        const Frame* const smaller = atlas_.smaller(frame);
        // The smaller twin does if it has a pixel for each one on the screen: 100 units at a scale
        // of 0.5 need 50 pixels, so a twin 50 wide is enough. The 0.5 leaves room for rounding.
        return smaller && drawn * view_.scale() < smaller->size.width + 0.5f ? *smaller : frame;
    }
    // A picture 100 wide stays as it is until it's drawn about 135 wide; below that, the finer
    // twin isn't even loaded.
    if (drawn < muchLarger * frame.size.width)
        return frame;
    const Frame* const finer = atlas_.finer(frame);
    // The question itself starts the loading of the finer page.
    return finer && pages_.page(finer->page) ? *finer : frame;  // until the finer one is there, the plain one does
}

void Renderer::picture(const Frame& plain, const Rect& area, const Paint& paint)
{
    if (plain.missing)
        return missingPicture(plain, area, paint);
    const Frame& frame = twinFor(plain, area, paint.transform);
    Texture* texture = pages_.page(frame.page);
    if (!texture || frame.size.width <= 0 || frame.size.height <= 0)
        return;
    // Measured against the chosen twin, whose size may differ from that of the plain picture.
    const float across = area.width / frame.size.width;
    const float up = area.height / frame.size.height;
    // The page holds a picture without its empty edges, and `painted` says where the rest lies in
    // the full size. Drawn at half size, an edge of 10 becomes 5.
    Rect painted{area.x + frame.painted.x * across, area.y + frame.painted.y * up, frame.painted.width * across, frame.painted.height * up};
    const Transform& place = paint.transform;
    if (across == 1 && up == 1 && place.a == 1 && place.d == 1 && isUpright(place)) {
        // Half a pixel beside the grid, an icon would be smeared over its neighbours.
        const float scale = view_.scale();
        // With a scale of 2, a left edge at 10.3 is pixel 20.6, goes to 21 and so to 10.5. The
        // shift is taken off again because addArea applies the transform.
        painted.x = std::round((painted.x + place.tx) * scale) / scale - place.tx;
        painted.y = std::round((painted.y + place.ty) * scale) / scale - place.ty;
    }
    addArea(stateFor(*texture, &frame, paint), painted, frame.uv, paint, packed(paint.color, paint.blend));
}

// Stretches `part` of a picture over `area`. The part may reach beyond the picture, which then
// repeats like tiles, so one call can give many shapes.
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
    // With a picture 64 wide, a part from 100 to 200 begins in column 1 and takes in columns 1 to
    // 3. Rounding down, not towards 0, also finds the right tile for a part that starts below 0.
    const int firstColumn = int(std::floor(part.x / frame.size.width));
    const int firstRow = int(std::floor(part.y / frame.size.height));
    for (int row = firstRow; float(row) * frame.size.height < part.top(); ++row) {
        for (int column = firstColumn; float(column) * frame.size.width < part.right(); ++column) {
            const Vec2 tile{float(column) * frame.size.width, float(row) * frame.size.height};
            const Rect whole{tile.x + frame.painted.x, tile.y + frame.painted.y, frame.painted.width, frame.painted.height};
            // Empty edges that were cut off stay empty between the tiles; a part that lies wholly
            // in them gives nothing to draw.
            const Rect seen = common(whole, part);
            if (seen.width <= 0 || seen.height <= 0)
                continue;
            const float uWide = frame.uv.width / whole.width;
            const float vHigh = frame.uv.height / whole.height;
            // v is measured from the top: if the upper 16 of 64 are cut away, it starts a quarter
            // further down.
            const Rect uv{frame.uv.x + (seen.x - whole.x) * uWide, frame.uv.y + (whole.top() - seen.top()) * vHigh, seen.width * uWide,
                          seen.height * vHigh};
            addArea(state, {area.x + (seen.x - part.x) * across, area.y + (seen.y - part.y) * up, seen.width * across, seen.height * up}, uv, paint,
                    color);
        }
    }
}

// Cuts the picture into nine parts along `slice` and has picturePart draw each. Corners keep their
// proportions, the sides stretch one way and the middle both ways.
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
        // Both edges are rounded and the size follows from them. If the size were rounded by
        // itself, two areas with a common edge could come apart by a pixel.
        place.width = snapX(area.right()) - place.x;
        place.height = snapY(area.top()) - place.y;
    }
    // A node smaller than both edges together shrinks them.
    const float shrinkX = std::min(1.0f, place.width / std::max(1.0f, slice.left + slice.right));
    const float shrinkY = std::min(1.0f, place.height / std::max(1.0f, slice.top + slice.bottom));
    // One factor for both directions keeps the corners in shape. Insets of 20 and 20 in a width of
    // 30 give 30 / 40 = 0.75, so each takes 15 and the middle has no width.
    const float shrink = std::min(shrinkX, shrinkY);
    const float fromX[] = {0, slice.left, frame.size.width - slice.right, frame.size.width};
    const float fromY[] = {0, slice.bottom, frame.size.height - slice.top, frame.size.height};
    const float toX[] = {place.x, place.x + slice.left * shrink, place.right() - slice.right * shrink, place.right()};
    const float toY[] = {place.y, place.y + slice.bottom * shrink, place.top() - slice.top * shrink, place.top()};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect part{fromX[column], fromY[row], fromX[column + 1] - fromX[column], fromY[row + 1] - fromY[row]};
            const Rect target{toX[column], toY[row], toX[column + 1] - toX[column], toY[row + 1] - toY[row]};
            // An inset of 0 leaves parts without a size; picturePart would divide by it for the
            // stretch.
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
    // The root of how much the transform enlarges an area, so turning alone doesn't change it: a
    // text drawn at twice its size gives 2 at any angle.
    const float own = std::sqrt(std::abs(place.a * place.d - place.b * place.c));
    const float scale = textScale(own, view_.scale());
    // Holds if the text was painted at just the size it's seen at. At 0.9 of its size textScale
    // keeps the full scale, so the letters are shrunk and there is no use in rounding.
    const bool toPixels = isUpright(place) && std::abs(own * view_.scale() - scale) < 0.001f && place.a > 0 && place.d > 0;
    const std::uint32_t color = packed(paint.color, paint.blend);
    const Rect seen = clips_.back().bounds;

    for (std::size_t i = 0; i < shaped->shapedLines().size(); ++i) {
        Rect area = shaped->shapedLines()[i].painted;
        area.x += lowerLeft.x;
        area.y += lowerLeft.y;
        if (area.width <= 0)
            continue;
        const Rect onScreen =
            boundsOf({place({area.x, area.y}), place({area.right(), area.y}), place({area.right(), area.top()}), place({area.x, area.top()})});
        // Lines outside the clip are passed over before place is called, so they take no room on
        // the text pages.
        if (!onScreen.meets(seen))
            continue;
        const TextPages::Place where = texts_->place(*shaped, int(i), scale);
        if (!where.texture)
            continue;
        if (toPixels) {
            // One pixel of the page on one of the screen, or letters blur.
            const float pixels = view_.scale();
            const auto snap = [&](float value) { return std::round(value * pixels) / pixels; };
            // Goes back through the transform, since addArea will apply it once more.
            area.x = (snap(onScreen.x) - place.tx) / place.a;
            area.y = (snap(onScreen.y) - place.ty) / place.d;
            // The size comes from the pixels on the page: 120 of them at a scale of 2 make 60
            // units, which are 120 pixels on the screen again.
            area.width = where.uv.width * float(where.texture->width()) / scale;
            area.height = where.uv.height * float(where.texture->height()) / scale;
        }
        // The fresh Paint carries grey and drops the shader, which would need a frame that texts
        // don't have.
        addArea(stateFor(*where.texture, nullptr, Paint{.grey = paint.grey}), area, where.uv, paint, color);
    }
}

void Renderer::rectangle(const Rect& area, const Paint& paint)
{
    // The uv has no size, so all four corners read the same white point and the colour alone
    // shows. A shader in `paint` is left out.
    addArea({whitePage_, nullptr, nullptr, paint.grey}, area, {whiteUv_.x, whiteUv_.y, 0, 0}, paint, packed(paint.color, paint.blend));
}

void Renderer::triangles(const Frame* frame, std::span<const Vertex> vertices, const Paint& paint)
{
    Texture* texture = whitePage_;
    // Without a picture, the corners point at the white spot and show their own colours.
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
            // Here the vertex's uv counts from the bottom and the page's from the top, hence the 1
            // minus.
            result.uv = {frame->uv.x + place.x / frame->painted.width * frame->uv.width,
                         frame->uv.y + (1 - place.y / frame->painted.height) * frame->uv.height};
        }
        return result;
    };
    for (std::size_t i = 0; i + 2 < vertices.size(); i += 3) {
        const Corner last = corner(vertices[i + 2]);
        // add takes four corners, so a triangle gives its last one twice. Vertices that don't fill
        // a triangle are ignored: 7 of them make two.
        add(state, {corner(vertices[i]), corner(vertices[i + 1]), last, last});
    }
}

void Renderer::custom(Painter& painter, const Rect& area, const Paint& paint)
{
    // What was gathered before has to be drawn now, or it would land on top of what the painter
    // does.
    flush();
    painter.paint(area, paint);
    // The painter may have drawn into a framebuffer of its own, so the screen's is bound again
    // along with its viewport.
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
    // A sign that is missing itself isn't used; otherwise picture and this method could call each
    // other without end.
    if (frame.sign && !frame.sign->missing) {
        turningSign(*frame.sign, area, part);
        return;
    }
    part.color = Color::hex(0x5E6C6E) * paint.color;
    rectangle(area, part);
    part.color = Color::hex(0x16252A) * paint.color;
    // Very small tiles get a thinner edge so that something is left inside: at 4 by 4 it's 1,
    // which leaves 2.
    const float edge = std::min({2.0f, area.width / 4, area.height / 4});
    rectangle({area.x + edge, area.y + edge, area.width - 2 * edge, area.height - 2 * edge}, part);
    if (area.width < 40 || area.height < 16)
        return;
    // Shaped when it's first shown and kept under the frame's address, which holds because the
    // atlas never moves its frames.
    std::shared_ptr<const TextBlock>& name = missingNames_[&frame];
    if (!name) {
        TextRequest request{.spans = {{frame.name, Color::hex(0xB8C2B8)}}, .style = {.font = Font::Narrow, .size = 12}};
        request.wrapWidth = area.width - 8;
        // A height of 56 has room for (56 - 8) / 16 = 3 lines. At 16 the division gives 0, so one
        // line is the least.
        request.maxLines = std::max(1, int((area.height - 8) / 16));
        name = std::make_shared<ShapedText>(request);
    }
    part.color = paint.color;
    text(*name, {area.middle().x - name->size.width / 2, area.middle().y - name->size.height / 2}, part);
}

void Renderer::turningSign(const Frame& sign, const Rect& area, Paint paint)
{
    // One turn takes 1.2 seconds.
    constexpr double turnsEachSecond = 300.0 / 360;
    const double turns = std::chrono::duration<double>(scheduler().now()).count() * turnsEachSecond;
    // Just the fraction of a turn is kept, worked out in double, as a float would turn jerkily
    // once the clock has run for long. After 1.25 seconds it's 1.042 turns, so the sign stands at
    // 15 degrees.
    const auto angle = float((turns - std::floor(turns)) * 2 * std::numbers::pi);
    // Half of the smallest measure: in an area of 100 by 60, a sign 64 wide is drawn at 30.
    const float side = std::min({area.width, area.height, sign.size.width}) / 2;
    const Vec2 middle = area.middle();
    // Moves the origin to the middle of the area, so that the square around 0 below turns about
    // its own centre.
    paint.transform = paint.transform * Transform{std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle), middle.x, middle.y};
    picture(sign, {-side / 2, -side / 2, side, side}, paint);
}

}  // namespace engine
