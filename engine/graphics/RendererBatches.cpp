/*
 * Gathers quads into batches that each take one OpenGL draw call. A quad comes in through add, is
 * dropped or cut to the innermost clip, and joins an earlier batch with the same render state if
 * nothing drawn in between lies below it. Only flush uploads the corners and draws the batches,
 * oldest first, so a change to the stencil that waiting quads depend on needs a flush before it.
 * clips_ must hold at least one clip whenever a quad is added.
 */
#include "engine/graphics/Outline.h"
#include "engine/graphics/Programs.h"
#include "engine/graphics/Renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>

namespace engine {

// Blends each of the four bytes by itself, so that none carries into its neighbour: 100 and 200
// with a share of 0.25 give 125.
static std::uint32_t mixed(std::uint32_t a, std::uint32_t b, float share)
{
    std::uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const float from = float(a >> shift & 255);
        const float to = float(b >> shift & 255);
        result |= std::uint32_t(std::lround(from + (to - from) * share)) << shift;
    }
    return result;
}

// Quads that lie outside the innermost clip, or merely touch its edge, are dropped here. The
// others are noted with only their visible part, so that what hangs outside doesn't keep later
// quads from sharing a batch.
void Renderer::add(const State& state, const Quad& quad)
{
    const auto [left, right] = std::minmax({quad[0].position.x, quad[1].position.x, quad[2].position.x, quad[3].position.x});
    const auto [low, high] = std::minmax({quad[0].position.y, quad[1].position.y, quad[2].position.y, quad[3].position.y});
    const ActiveClip& clip = clips_.back();
    if (right <= clip.bounds.x || left >= clip.bounds.right() || high <= clip.bounds.y || low >= clip.bounds.top())
        return;
    const bool inside = left >= clip.bounds.x && right <= clip.bounds.right() && low >= clip.bounds.y && high <= clip.bounds.top();
    // What merely hangs over the edge of the screen is cut by the screen itself.
    const Rect seen = common({left, low, right - left, high - low}, clip.bounds);
    if (clip.outline.empty() && (inside || clips_.size() == 1))
        addToBatch(state, quad, seen);
    else
        addClipped(state, quad, seen);
}

void Renderer::addClipped(const State& state, const Quad& quad, const Rect& seen)
{
    const ActiveClip& clip = clips_.back();
    std::vector<Corner> corners(quad.begin(), quad.end());
    float turn = 0;
    // The sign of the sum tells which way round the corners go. Mirrored quads come out negative
    // and are reversed, so that the cut gets its corners in one direction.
    for (std::size_t i = 0; i < 4; ++i)
        turn += side({}, quad[i].position, quad[(i + 1) % 4].position);
    if (turn < 0)
        std::ranges::reverse(corners);
    cutToOutline(corners, clip.outline.empty() ? cornersOf(clip.bounds) : clip.outline, [](const Corner& a, const Corner& b, float share) {
        return Corner{a.position + (b.position - a.position) * share, a.uv + (b.uv - a.uv) * share, mixed(a.color, b.color, share)};
    });
    // The cut shape is convex, so quads fanned out from corner 0 fill it. Six corners give 0 1 2 3
    // and 0 3 4 5; five give 0 1 2 3 and 0 3 4 4, whose second triangle is empty. Fewer than three
    // give nothing.
    for (std::size_t i = 1; i + 1 < corners.size(); i += 2) {
        const Corner& last = corners[std::min(i + 2, corners.size() - 1)];
        addToBatch(state, {corners[0], corners[i], corners[i + 1], last}, seen);
    }
}

// Lays a grid of 32 by 32 cells over the view; places beyond its edge count to the outermost
// cells.
Renderer::Cells Renderer::cellsOf(const Rect& bounds) const
{
    const auto cell = [](float place) { return std::clamp(int(place), 0, cellsAcross - 1); };
    const float across = cellsAcross / view_.size.width;
    const float up = cellsAcross / view_.size.height;
    const int left = cell(bounds.x * across);
    const int right = cell(bounds.right() * across);
    // Sets one bit for each column from left to right: columns 3 to 5 give 7 << 3, which is 56.
    // The 64 bits are needed for the full width, where 2 << 31 no longer fits into 32.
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
    // A long list isn't searched but taken as covering. That may cost a draw call, but never the
    // right order.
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
    // Goes from the newest batch to the oldest. A batch that takes the quad is asked first, since
    // overlap within a batch does no harm: its quads are drawn in the order they came. With pages
    // A, B and a new quad of A, the quad joins the first batch unless it meets something of B.
    for (std::size_t i = open_; i-- > 0;) {
        if (takes(batches_[i])) {
            found = i;
            break;
        }
        if (covers(batches_[i], cells, bounds))
            break;
    }
    // openBatch may grow batches_ and move its elements, so the reference is taken only after that
    // call.
    Batch& batch = batches_[found < open_ ? found : openBatch(state)];
    const auto texture = std::ranges::find(batch.textures, state.texture) - batch.textures.begin();
    for (Corner corner : quad) {
        // The number of the texture travels in uv.x: 0.25 on the second texture becomes 2.25, on
        // the first it stays as it is.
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
    // Only plain batches can be joined, as useProgram has no grey or shader variant for two
    // textures. Taking the last batch keeps the order, since nothing was drawn after it.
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
    // Clearing keeps the memory of earlier frames for the next quads.
    batch.corners.clear();
    batch.bounds.clear();
    batch.cells.fill(0);
    return open_++;
}

void Renderer::flush()
{
    if (open_ == 0)
        return;
    upload();
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    // Colours are already multiplied by alpha, so the source goes in unweighted.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);
    int first = 0;
    for (std::size_t i = 0; i < open_; ++i) {
        const Batch& batch = batches_[i];
        useProgram(batch);
        // Counts down so that unit 0 is the active one again afterwards.
        for (std::size_t unit = batch.textures.size(); unit-- > 0;) {
            glActiveTexture(unsigned(GL_TEXTURE0 + unit));
            glBindTexture(GL_TEXTURE_2D, batch.textures[unit]->id());
        }
        const auto quads = int(batch.corners.size() / 4);
        // The indices start from 0 for each batch; first moves them to where upload put its
        // corners. Both loops must therefore go through the batches in the same order.
        glDrawElementsBaseVertex(GL_TRIANGLES, quads * 6, GL_UNSIGNED_INT, nullptr, first);
        first += quads * 4;
        ++counting_.drawCalls;
        counting_.quads += quads;
    }
    open_ = 0;
}

// All corners go to the graphics card together, and the order in which triangles use them when a batch is larger than any before.
void Renderer::upload()
{
    std::size_t corners = 0;
    std::size_t largest = 0;
    for (std::size_t i = 0; i < open_; ++i) {
        corners += batches_[i].corners.size();
        largest = std::max(largest, batches_[i].corners.size());
    }
    glBindVertexArray(vertexArray_);
    if (largest / 4 > indexedQuads_) {
        // Makes room for twice the quads needed, and at least 2048: 12000 corners are 3000 quads
        // and give room for 6000.
        indexedQuads_ = std::max<std::size_t>(2048, largest / 2);
        std::vector<std::uint32_t> indices;
        for (std::uint32_t quad = 0; quad < indexedQuads_; ++quad) {
            // Two triangles share the diagonal from corner 0 to 2. Where the last corner is
            // repeated, the second one has no area.
            for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
                indices.push_back(quad * 4 + corner);
        }
        // The index buffer belongs to the vertex array, so that has to be bound before this.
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
}

// The stencil comes first, because while its shapes are drawn it replaces whatever program the
// batch would have.
void Renderer::useProgram(const Batch& batch)
{
    if (drawingStencil_)
        programs_->use(Programs::Kind::Stencil, view_.size);
    else if (batch.state.shader && batch.state.frame)
        programs_->use(*batch.state.shader, *batch.state.frame, pages_, view_.size);
    else if (batch.textures.size() > 1)
        programs_->use(Programs::Kind::TwoPages, view_.size);
    else
        programs_->use(batch.state.grey ? Programs::Kind::Grey : Programs::Kind::Plain, view_.size);
}

}  // namespace engine
