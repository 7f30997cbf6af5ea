#pragma once

#include "engine/graphics/Texture.h"
#include "engine/text/ShapedText.h"

#include <functional>
#include <memory>
#include <vector>

namespace engine {

// The cache of painted lines of text, on free rows of the interface's own page: then a button and its title are drawn in one
// call. Where that page is full, further ones are added; when those are full too, everything is painted anew.
class TextPages {
public:
    // `page` is drawn on from row `free` downwards. `flush` draws all that still needs the old texts.
    TextPages(Texture* page, int free, std::function<void()> flush);
    ~TextPages();

    struct Place {
        Texture* texture = nullptr;
        Rect uv;
    };
    Place place(const ShapedText& text, int line, float scale);
    void nextFrame();

private:
    struct Shelf {
        int y, height, used;
    };
    struct Page {
        Texture* texture;
        std::unique_ptr<Texture> own;
        int first;
        std::vector<Shelf> shelves;
    };

    bool findPlace(TextSlot& slot);
    void startAnew();

    std::vector<Page> pages_;
    std::vector<TextSlot> free_;
    std::vector<TextSlot> freed_;  // may still be drawn in this frame
    std::vector<std::uint32_t> pixels_;
    std::function<void()> flush_;
    std::uint64_t generation_;
};

}  // namespace engine
