#pragma once

#include "engine/Canvas.h"
#include "engine/graphics/Atlas.h"
#include "engine/graphics/PageStore.h"
#include "engine/graphics/TextPages.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

class Programs;
class Shader;

// Where and how large the current frame is drawn, for painters that call OpenGL themselves.
struct View {
    Size size{640, 1136};  // in design units
    int x = 0, y = 0, width = 640, height = 1136;  // in pixels of the frame buffer, from its lower left
    unsigned framebuffer = 0;

    float scale() const { return float(width) / size.width; }  // pixels a unit
};

// Draws the node tree with OpenGL. What is drawn with the same page goes into one call, also when something else came in
// between but lies elsewhere on the screen: a list of rows with frames, icons and texts takes two or three calls.
class Renderer final : public Canvas {
public:
    explicit Renderer(Atlas& atlas);
    ~Renderer() override;

    void begin(const View& view);
    void end();
    const View& view() const { return view_; }
    PageStore& pages() { return pages_; }

    struct Counts {
        int drawCalls = 0;
        int quads = 0;
    };
    Counts counts() const { return counts_; }  // of the frame last drawn

    void picture(const Frame& frame, const Rect& area, const Paint& paint) override;
    void picturePart(const Frame& frame, const Rect& part, const Rect& area, const Paint& paint) override;
    void nineSlice(const Frame& frame, const Insets& slice, const Rect& area, const Paint& paint) override;
    void text(const TextBlock& text, Vec2 lowerLeft, const Paint& paint) override;
    void rectangle(const Rect& area, const Paint& paint) override;
    void triangles(const Frame* frame, std::span<const Vertex> vertices, const Paint& paint) override;
    void custom(Painter& painter, const Rect& area, const Paint& paint) override;
    void pushClip(const Clip& clip, const Paint& paint) override;
    void popClip() override;

private:
    struct Corner {
        Vec2 position;
        Vec2 uv;
        std::uint32_t color;  // multiplied by alpha; alpha 0 adds to what is there
    };
    using Quad = std::array<Corner, 4>;  // round the shape; a triangle repeats its last corner

    // The render state that two quads must have in common to share a draw call.
    struct State {
        Texture* texture = nullptr;
        const Shader* shader = nullptr;
        const Frame* frame = nullptr;  // only with a shader
        bool grey = false;

        friend bool operator==(const State&, const State&) = default;
    };
    static constexpr int cellsAcross = 32;
    struct Batch {
        State state;
        std::vector<Texture*> textures;  // a second one only where many pages lie on each other
        std::vector<Corner> corners;
        std::array<std::uint32_t, cellsAcross> cells;  // which parts of the screen it touches
        std::vector<Rect> bounds;                      // of each quad, for a closer look
    };
    struct ActiveClip {
        Rect bounds;
        std::vector<Vec2> outline;  // convex, counterclockwise; empty: the bounds themselves
        bool stencil = false;
    };
    struct Stencil {
        Clip clip;
        Paint paint;
    };

    State stateFor(Texture& texture, const Frame* frame, const Paint& paint) const;
    void add(const State& state, const Quad& quad);
    void addClipped(const State& state, const Quad& quad, const Rect& seen);
    void addToBatch(const State& state, const Quad& quad, const Rect& bounds);
    struct Cells {
        std::size_t low, high;
        std::uint32_t row;
    };
    Cells cellsOf(const Rect& bounds) const;
    static bool covers(const Batch& batch, const Cells& cells, const Rect& bounds);
    std::size_t openBatch(const State& state);
    void addArea(const State& state, const Rect& area, const Rect& uv, const Paint& paint, std::uint32_t color);
    const Frame& twinFor(const Frame& frame, const Rect& area, const Transform& place);
    void missingPicture(const Frame& frame, const Rect& area, const Paint& paint);
    void turningSign(const Frame& sign, const Rect& area, Paint paint);
    void flush();
    void upload();
    void useProgram(const Batch& batch);
    void redrawStencil();
    void drawStencilShape(const Stencil& stencil);

    const Atlas& atlas_;
    PageStore pages_;
    std::unique_ptr<Texture> white_;
    std::unique_ptr<Programs> programs_;
    std::unique_ptr<TextPages> texts_;
    std::unordered_map<const Frame*, std::shared_ptr<const TextBlock>> missingNames_;

    View view_;
    std::vector<Batch> batches_;
    std::size_t open_ = 0;  // the first so many batches are in use; the others keep their memory
    std::vector<ActiveClip> clips_;
    std::vector<Stencil> stencils_;
    Counts counts_;
    Counts counting_;
    unsigned vertexArray_ = 0;
    unsigned vertexBuffer_ = 0;
    unsigned indexBuffer_ = 0;
    std::size_t indexedQuads_ = 0;
    Texture* whitePage_ = nullptr;
    Vec2 whiteUv_;
    bool drawingStencil_ = false;
};

}  // namespace engine
