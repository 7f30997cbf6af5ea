/*
 * Shapes text into a block of lines and draws that block inside the node. The setters change
 * request_ and ask for a new size; measure() then has shape() turn the request into block_, with
 * smaller or narrower letters if the label shrinks. What shape() tries out goes into copies, so
 * request_ keeps the wanted style. Readers of block_ call size() first, since only shape() fills
 * it.
 */
#include "engine/widget/Label.h"

#include "engine/layout/Attributes.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

// Whether the longest word has room in one line. Signs that are words by themselves may part anywhere.
bool hasWholeWords(TextRequest request, std::string_view text)
{
    std::string_view longest;
    for (std::size_t begin = 0; begin < text.size();) {
        // After the last word find_first_of() yields npos, which is cut down to the end of the
        // text.
        const std::size_t end = std::min(text.find_first_of(" \n", begin), text.size());
        const std::string_view word = text.substr(begin, end - begin);
        constexpr unsigned char firstOfSigns = 0xE3;  // the first byte of Chinese letters
        // Length is compared in bytes. The empty word between two spaces is never longer than the
        // longest so far, so front() isn't called on it.
        if (word.size() > longest.size() && static_cast<unsigned char>(word.front()) < firstOfSigns)
            longest = word;
        begin = end + 1;
    }
    // The wrap width becomes the room to compare with, and the word itself is shaped without
    // wrapping. The request is a copy, so the caller's stays whole.
    const float room = std::exchange(request.wrapWidth, 0.0f);
    request.maxLines = 0;
    request.spans = {{std::string{longest}, request.style.color}};
    return textShaper().shape(request)->size.width <= room;
}

}

Label::Label(std::string text, float size)
{
    setAnchor({0.5f, 0.5f});
    request_.style.size = size;
    request_.spans = {{std::move(text), request_.style.color}};
    invalidateSize();
}

void Label::setText(std::string text)
{
    setText(std::vector<TextSpan>{{std::move(text), request_.style.color}});
}

void Label::setText(std::vector<TextSpan> spans)
{
    if (spans == request_.spans)
        return;
    request_.spans = std::move(spans);
    invalidateSize();
}

std::string Label::text() const
{
    std::string whole;
    for (const TextSpan& span : request_.spans)
        whole += span.text;
    return whole;
}

void Label::setFontSize(float size)
{
    TextStyle style = request_.style;
    style.size = size;
    setTextStyle(style);
}

void Label::setColor(Color color)
{
    TextStyle style = request_.style;
    style.color = color;
    setTextStyle(style);
}

void Label::setOutline(float width, Color color)
{
    TextStyle style = request_.style;
    style.outline = width;
    style.outlineColor = color;
    setTextStyle(style);
}

void Label::setAlign(Align align)
{
    TextStyle style = request_.style;
    style.align = align;
    setTextStyle(style);
}

void Label::setVerticalAlign(Align align)
{
    verticalAlign_ = align;
    redraw();
}

void Label::setMaxLines(int lines)
{
    if (lines == request_.maxLines)
        return;
    request_.maxLines = lines;
    invalidateSize();
}

void Label::setShrinks(bool shrinks)
{
    if (shrinks == shrinks_)
        return;
    shrinks_ = shrinks;
    invalidateSize();
}

void Label::setTextStyle(const TextStyle& style)
{
    if (style == request_.style)
        return;
    // A single run follows the style's colour; several runs keep their own.
    if (request_.spans.size() == 1)
        request_.spans.front().color = style.color;
    request_.style = style;
    invalidateSize();
}

void Label::shape(Size given)
{
    TextRequest request = request_;
    request.wrapWidth = given.width;
    request.rightToLeft = isMirrored();
    block_ = textShaper().shape(request);
    if (!shrinks_ || given.width <= 0)
        return;
    // Measures the text at full size, broken only at its own line ends. If that fits the width,
    // the block shaped above stays.
    TextRequest plain = request_;
    plain.wrapWidth = 0;
    plain.maxLines = 0;
    const auto unwrapped = textShaper().shape(plain);
    const float width = unwrapped->size.width;
    if (width <= given.width)
        return;
    // A second line before smaller letters, if there is room for it; smaller letters before a cut, a broken word or a word alone;
    // narrow ones before such as are hard to read.
    constexpr float nearly = 0.88f, readable = 17;
    const TextStyle& style = request_.style;
    // Size 22 may go down to 16, as 15.4 is rounded up.
    const float least = std::ceil(style.size * 0.7f);
    // Text 100 wide in a width of 90 is nearly right, since 90 is at least 88: it is made smaller
    // rather than wrapped.
    const bool isNearlyRight = given.width >= nearly * width;
    // With any number of lines allowed, the height must hold two of them: 44 for size 22 without a
    // line gap. An unknown height of 0 thus counts as a single line.
    const bool hasLines = request_.maxLines > 1 || (request_.maxLines == 0 && given.height >= 2 * style.size + style.lineGap);
    // The first try is in proportion: size 22 for a text 100 wide in 90 gives 19.8, so 19.
    if (isNearlyRight || !hasLines)
        request.style.size = std::max(std::floor(style.size * given.width / width), least);
    // Below 17, or below the label's own size if that is less, the text font gives way to the
    // narrow one. Its letters need less width, so the size is worked out again from the full one
    // and may rise: if 22 in a width of 150 gave 16 and the narrow text is 180 wide, it becomes
    // 18.
    if (request.style.size < std::min(readable, style.size) && style.font == Font::Text) {
        request.style.font = plain.style.font = Font::Narrow;
        request.style.size = std::clamp(std::floor(style.size * given.width / textShaper().shape(plain)->size.width), least, style.size);
    }
    // Nearly right text must not gain lines by wrapping. Height and whole words count only where
    // there is room for several lines.
    const auto fits = [&] {
        if (isNearlyRight && block_->lines > unwrapped->lines)
            return false;
        return !block_->cut && (!hasLines || ((given.height <= 0 || block_->size.height <= given.height) && hasWholeWords(request, text())));
    };
    // Goes down one unit at a time and shapes again after each step. At the least size the block
    // is taken even if it doesn't fit.
    for (block_ = textShaper().shape(request); !fits() && request.style.size > least; block_ = textShaper().shape(request))
        request.style.size = std::max(request.style.size - 1, least);
}

Size Label::measure(Size given)
{
    shape(given);
    return {given.width > 0 ? given.width : block_->size.width, given.height > 0 ? given.height : block_->size.height};
}

const TextBlock& Label::block() const
{
    // Has the label measured if need be, so that block_ is there and up to date.
    size();
    return *block_;
}

Size Label::textSize() const
{
    return block().size;
}
bool Label::isCut() const
{
    return block().cut;
}

Vec2 Label::cornerOfText() const
{
    const Size box = size();
    const auto part = [](Align align) { return align == Align::Start ? 0 : align == Align::Middle ? 0.5f : 1; };
    const float across = part(request_.style.align);
    // In a box 100 wide, text 60 wide aligned to the end begins at 40, or at 0 when mirrored.
    const float x = (box.width - block_->size.width) * (isMirrored() ? 1 - across : across);
    // The y axis points up, so Start, the top, gets the whole spare height: 20 for text 30 high in
    // a box of 50.
    const float y = (box.height - block_->size.height) * (1 - part(verticalAlign_));
    return {x, y};
}

Vec2 Label::cursorPlace(std::size_t byte) const
{
    return cornerOfText() + block_->cursorPlace(byte);
}

void Label::draw(Canvas& canvas, const Paint& paint)
{
    canvas.text(*block_, cornerOfText(), paint);
}

bool readTextStyle(const Attributes& attributes, TextStyle& style)
{
    // The |= doesn't stop at the first success as || would, so every attribute is read.
    bool some = attributes.read("font", style.font, {{"text", Font::Text}, {"narrow", Font::Narrow}, {"title", Font::Title}, {"signs", Font::Signs}});
    some |= attributes.read("size", style.size);
    some |= attributes.read("color", style.color);
    some |= attributes.read("color_bottom", style.colorBottom);
    some |= attributes.read("outline", style.outline);
    some |= attributes.read("outline_color", style.outlineColor);
    some |= attributes.read("shadow", style.shadow);
    some |= attributes.read("shadow_color", style.shadowColor);
    some |= attributes.read("line_gap", style.lineGap);
    some |= attributes.read("align", style.align, {{"start", Align::Start}, {"middle", Align::Middle}, {"end", Align::End}});
    some |= attributes.read("underline", style.underline);
    some |= attributes.read("strike", style.strike);
    return some;
}

void Label::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // Begins with the current style, and sets it once for all the attributes together.
    if (TextStyle style = request_.style; readTextStyle(attributes, style))
        setTextStyle(style);
    if (int lines = 0; attributes.read("lines", lines))
        setMaxLines(lines);
    if (bool flag = false; attributes.read("shrinks", flag))
        setShrinks(flag);
    if (Align align{}; attributes.read("vertical", align, {{"top", Align::Start}, {"middle", Align::Middle}, {"bottom", Align::End}}))
        setVerticalAlign(align);
    if (std::string text; attributes.read("text", text))
        setText(std::move(text));
}

}  // namespace engine
