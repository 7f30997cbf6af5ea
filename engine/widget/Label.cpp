#include "engine/widget/Label.h"

#include "engine/layout/Attributes.h"

#include <algorithm>

namespace engine {

Label::Label(std::string text, float size)
{
    setAnchor({0.5f, 0.5f});
    request_.style.size = size;
    request_.spans = {{std::move(text), request_.style.color}};
    invalidateSize();
}

void Label::setText(std::string text) { setText(std::vector<TextSpan>{{std::move(text), request_.style.color}}); }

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
    // Smaller letters before a second line or a cut.
    TextRequest plain = request_;
    plain.wrapWidth = 0;
    plain.maxLines = 0;
    const float width = textShaper().shape(plain)->size.width;
    if (width <= given.width)
        return;
    const float least = std::ceil(request.style.size * 0.7f);
    request.style.size = std::max(std::floor(request.style.size * given.width / width), least);
    block_ = textShaper().shape(request);
    for (; block_->cut && request.style.size > least; block_ = textShaper().shape(request))  // letters don't narrow quite evenly
        request.style.size = std::max(request.style.size - 1, least);
}

Size Label::measure(Size given)
{
    shape(given);
    return {given.width > 0 ? given.width : block_->size.width, given.height > 0 ? given.height : block_->size.height};
}

const TextBlock& Label::block() const
{
    size();
    return *block_;
}

Size Label::textSize() const { return block().size; }
bool Label::isCut() const { return block().cut; }

Vec2 Label::cornerOfText() const
{
    const Size box = size();
    const auto part = [](Align align) { return align == Align::Start ? 0 : align == Align::Middle ? 0.5f : 1; };
    const float across = part(request_.style.align);
    const float x = (box.width - block_->size.width) * (isMirrored() ? 1 - across : across);
    const float y = (box.height - block_->size.height) * (1 - part(verticalAlign_));
    return {x, y};
}

Vec2 Label::cursorPlace(std::size_t byte) const { return cornerOfText() + block_->cursorPlace(byte); }

void Label::draw(Canvas& canvas, const Paint& paint) { canvas.text(*block_, cornerOfText(), paint); }

bool readTextStyle(const Attributes& attributes, TextStyle& style)
{
    bool some = attributes.read("font", style.font,
                                {{"text", Font::Text}, {"narrow", Font::Narrow}, {"title", Font::Title}, {"signs", Font::Signs}});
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
