/*
 * Keeps the pictures and the shaper in use behind two pointers, and falls back to plain ones while
 * these are null. The plain shaper counts characters instead of measuring glyphs, so layouts get
 * repeatable sizes without a window.
 */
#include "engine/Canvas.h"

#include <algorithm>
#include <map>

// What stands in while there are no graphics: pictures of one size, and letters of even width.
namespace engine {

namespace {

class PlainPictures final : public Pictures {
public:
    const Frame& frame(std::string_view name) override
    {
        const auto found = frames_.find(name);
        if (found != frames_.end())
            return found->second;
        // Callers keep pointers to frames; a std::map doesn't move its entries when others are
        // added.
        return frames_.emplace(name, Frame{.name = std::string(name), .size = {64, 64}, .foot = {32, 32}}).first->second;
    }
    bool has(std::string_view) const override { return true; }

private:
    std::map<std::string, Frame, std::less<>> frames_;
};

class PlainText final : public TextBlock {
public:
    float letterWidth = 0;
    Vec2 cursorPlace(std::size_t byte) const override { return {letterWidth * float(byte), 0}; }  // of a single line
};

class PlainShaper final : public TextShaper {
public:
    std::shared_ptr<const TextBlock> shape(const TextRequest& request) override
    {
        auto block = std::make_shared<PlainText>();
        block->letterWidth = request.style.size / 2;
        // At size 22 a letter is 11 wide, so a width of 100 holds 9. At least one fits, however
        // narrow the space; without wrapping the limit is a number that no text reaches.
        const auto perLine = request.wrapWidth > 0 ? std::max<std::size_t>(std::size_t(request.wrapWidth / block->letterWidth), 1) : std::size_t(-1);
        std::size_t longest = 0;
        std::size_t current = 0;
        int lines = 1;
        for (const TextSpan& span : request.spans) {
            for (char letter : span.text) {
                // In UTF-8 the bytes after a character's first have the form 10xxxxxx, so "é"
                // counts once.
                if ((letter & 0xC0) == 0x80)
                    continue;  // the rest of a longer character
                // Breaks only when another letter comes, so a text that just fills its line
                // doesn't open an empty one. The letter that broke the line is then counted as the
                // first of the new one.
                if (letter == '\n' || current == perLine) {
                    ++lines;
                    current = 0;
                }
                current += letter != '\n';
                longest = std::max(longest, current);
            }
        }
        block->cut = request.maxLines > 0 && lines > request.maxLines;
        block->lines = block->cut ? request.maxLines : lines;
        // Two lines of size 22 with a gap of 4 are 48 high. The width is that of the longest line,
        // even if that one was cut.
        block->size = {float(longest) * block->letterWidth,
                       float(block->lines) * request.style.size + float(block->lines - 1) * request.style.lineGap};
        return block;
    }
};

// Not owned: whoever sets one takes it back before destroying it, as App does.
Pictures* usedPictures = nullptr;
TextShaper* usedShaper = nullptr;

}  // namespace

Pictures& pictures()
{
    static PlainPictures plain;
    return usedPictures ? *usedPictures : plain;
}

TextShaper& textShaper()
{
    static PlainShaper plain;
    return usedShaper ? *usedShaper : plain;
}

static MissingPicture hearsOfMissing;

void whenPictureMissing(MissingPicture call)
{
    hearsOfMissing = std::move(call);
}

const Frame* tellPictureMissing(const std::string& name)
{
    return hearsOfMissing ? hearsOfMissing(name) : nullptr;
}

void usePictures(Pictures* pictures)
{
    usedPictures = pictures;
}
void useTextShaper(TextShaper* shaper)
{
    usedShaper = shaper;
}

}  // namespace engine
