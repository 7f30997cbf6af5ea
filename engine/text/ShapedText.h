#pragma once

#include "engine/Canvas.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

// Texts as the library for writing systems shapes them: Latin, Arabic, Chinese and any mixture.
namespace engine {

// Where a painted line lies in a page of texts. The renderer keeps it with the text, so that it needs no search.
struct TextSlot {
    int line = -1;
    float scale = 0;
    int page = -1;
    int x = 0, y = 0, width = 0, height = 0;
    std::uint64_t generation = 0;  // of the pages; an older slot has been overwritten
};

class ShapedText final : public TextBlock {
public:
    struct Line {
        Rect painted;  // with outline and shadow, from the lower left of the block
        float left = 0;
        float bottom = 0;
        float width = 0;
    };

    explicit ShapedText(const TextRequest& request);
    ~ShapedText() override;
    ShapedText(const ShapedText&) = delete;
    ShapedText& operator=(const ShapedText&) = delete;

    Vec2 cursorPlace(std::size_t byte) const override;
    std::span<const Line> shapedLines() const { return lines_; }
    // Fills `pixels` (blue, green, red, alpha; colours multiplied by alpha; top row first) with one line.
    void paintLine(int line, float scale, int width, int height, std::uint32_t* pixels) const;

    mutable std::vector<TextSlot> slots;  // the renderer's
    using Release = void (*)(const TextSlot& slot);
    static inline Release release = nullptr;  // told of each slot when its text goes

private:
    struct Shape;

    void shape();
    void cutToFit();
    void placeLines();
    bool measureLines();
    Rect paintedArea(int line) const;

    TextRequest request_;
    std::unique_ptr<Shape> shape_;
    std::vector<Line> lines_;
};

// Keeps what is still in use, so that equal texts are shaped once.
class Typesetter final : public TextShaper {
public:
    Typesetter();
    ~Typesetter() override;
    std::shared_ptr<const TextBlock> shape(const TextRequest& request) override;

    // The language whose forms Chinese signs have: "zh-cn", "zh-tw". What is shown must be built anew.
    static void setLanguage(const char* tag);

private:
    struct Cache;
    std::unique_ptr<Cache> cache_;
};

}  // namespace engine
