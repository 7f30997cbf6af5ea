/*
 * Packs painted lines of text into textures and returns the texture with the uv rectangle to draw
 * from. place() first looks among the slots kept in the ShapedText; failing that, findPlace()
 * chooses a spot, and the line is painted and uploaded there. Slots that texts give back wait in
 * freed_ until nextFrame() moves them to free_, so no spot is painted over while this frame may
 * still draw it. When every page is full, startAnew() has the old texts drawn, raises the
 * generation, which makes all earlier slots stale, and empties the shelves.
 */
#include "engine/graphics/TextPages.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {
namespace {

constexpr int pageWidth = 2048;
constexpr int pageHeight = 512;
constexpr std::size_t mostPages = 4;
constexpr int gap = 1;

TextPages* current = nullptr;  // whoever has the painted texts; none without a window

}  // namespace

TextPages::TextPages(Texture* page, int free, std::function<void()> flush) : flush_(std::move(flush))
{
    static std::uint64_t generations = 0;
    // The upper 32 bits count the objects made and startAnew() adds to the lower ones: the second
    // object begins at 2 << 32.
    generation_ = ++generations << 32;  // slots of an earlier window never match
    if (page && page->height() - free >= 256)
        pages_.push_back({page, nullptr, free + gap, {}});
    current = this;
    // The hook captures nothing and goes through `current`, so it may be called after this object
    // is gone. Slots of an older generation are dropped, since their spot may belong to another
    // text by now.
    ShapedText::release = [](const TextSlot& slot) {
        if (current && slot.generation == current->generation_)
            current->freed_.push_back(slot);
    };
}

TextPages::~TextPages()
{
    current = nullptr;
}

void TextPages::nextFrame()
{
    free_.insert(free_.end(), freed_.begin(), freed_.end());
    freed_.clear();
}

TextPages::Place TextPages::place(const ShapedText& text, int line, float scale)
{
    const Rect& painted = text.shapedLines()[std::size_t(line)].painted;
    const int width = int(std::ceil(painted.width * scale));
    const int height = int(std::ceil(painted.height * scale));
    if (width <= 0 || height <= 0)
        return {};
    // A line too wide for a page is painted smaller: 4000 pixels at scale 1 become 2044 at 0.511.
    // The two spare gaps take up what rounding up may add, so the second call doesn't come back
    // here.
    if (width + 2 * gap > pageWidth)
        return place(text, line, scale * float(pageWidth - 4 * gap) / float(width));

    TextSlot* slot = nullptr;
    // A stale slot of this line is filled again, while a live one must have the same scale. So one
    // line can keep several slots, one for each scale it is drawn at.
    for (TextSlot& known : text.slots) {
        if (known.line == line && (known.generation != generation_ || known.scale == scale))
            slot = &known;
    }
    if (!slot)
        slot = &text.slots.emplace_back();
    if (slot->generation != generation_ || slot->scale != scale) {
        *slot = {.line = line, .scale = scale, .width = width, .height = height};
        if (!findPlace(*slot)) {
            startAnew();
            findPlace(*slot);
        }
        // Set only now, because startAnew() may just have raised generation_.
        slot->generation = generation_;
        // An empty edge all round: the slot's former text must not shine through.
        const int wide = width + 2 * gap;
        const int high = height + 2 * gap;
        pixels_.assign(std::size_t(width) * std::size_t(height), 0);
        text.paintLine(line, scale, width, height, pixels_.data());
        std::vector<std::uint32_t> framed(std::size_t(wide) * std::size_t(high), 0);
        // With a width of 30 the framed rows are 32 long, so the first pixel goes to index 33: one
        // row down and one column in.
        for (int row = 0; row < height; ++row)
            std::copy_n(pixels_.begin() + row * width, width, framed.begin() + (row + gap) * wide + gap);
        pages_[std::size_t(slot->page)].texture->write(slot->x - gap, slot->y - gap, wide, high, framed.data(), Texture::Order::BlueFirst);
    }
    Texture* texture = pages_[std::size_t(slot->page)].texture;
    const float across = 1 / float(texture->width());
    const float down = 1 / float(texture->height());
    return {texture, {float(slot->x) * across, float(slot->y) * down, float(width) * across, float(height) * down}};
}

bool TextPages::findPlace(TextSlot& slot)
{
    const int wide = slot.width + 2 * gap;
    const int high = slot.height + 2 * gap;
    // Countdowns leave a slot of their own size behind each second.
    const auto reused = std::ranges::find_if(free_, [&](const TextSlot& old) {
        // A freed slot 100 wide takes texts from 84 to 100 wide. The new slot records only its own
        // width, so the rest of the strip stays unused until startAnew().
        return old.height == slot.height && old.width >= slot.width && old.width <= slot.width + 16;
    });
    if (reused != free_.end()) {
        slot.page = reused->page;
        slot.x = reused->x;
        slot.y = reused->y;
        free_.erase(reused);
        return true;
    }
    for (std::size_t i = 0;; ++i) {
        if (i == pages_.size()) {
            if (pages_.size() == mostPages)
                return false;
            auto own = std::make_unique<Texture>(pageWidth, pageHeight);
            Texture* texture = own.get();
            pages_.push_back({texture, std::move(own), gap, {}});
        }
        Page& page = pages_[i];
        const auto put = [&](Shelf& shelf) {
            slot.page = int(i);
            slot.x = shelf.used + gap;
            slot.y = shelf.y + gap;
            shelf.used += wide;
        };
        for (Shelf& shelf : page.shelves) {
            // A shelf 24 high takes rectangles 20 to 24 high, frame included, so at most 4 rows
            // are wasted under each.
            if (shelf.height >= high && shelf.height <= high + 4 && shelf.used + wide <= page.texture->width()) {
                put(shelf);
                return true;
            }
        }
        const int y = page.shelves.empty() ? page.first : page.shelves.back().y + page.shelves.back().height;
        if (y + high <= page.texture->height()) {
            put(page.shelves.emplace_back(Shelf{y, high, 0}));
            return true;
        }
    }
}

void TextPages::startAnew()
{
    // This must come first: what is waiting to be drawn still points at the old spots, which are
    // painted over from here on.
    flush_();
    ++generation_;
    free_.clear();
    freed_.clear();
    for (Page& page : pages_)
        page.shelves.clear();
}

}  // namespace engine
