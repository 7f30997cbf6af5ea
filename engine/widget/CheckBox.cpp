/*
 * Shows a square box with a tick and, once a text is set, a label beside it. A tap turns checked_
 * over and then tells listeners; draw and shownText read the same flag. layOut and draw both take
 * the box's side from the smaller of width and height, and must agree on it.
 */
#include "engine/widget/CheckBox.h"

#include "engine/layout/Attributes.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace engine {

CheckBox::CheckBox(std::string_view box, std::string_view tick)
{
    setAnchor({0.5f, 0.5f});
    setTouchable(true);
    setPictures(box, tick);
}

void CheckBox::setPictures(std::string_view box, std::string_view tick)
{
    box_ = box.empty() ? nullptr : &pictures().frame(box);
    tick_ = tick.empty() ? nullptr : &pictures().frame(tick);
    invalidateSize();
}

void CheckBox::setText(std::string text)
{
    if (!label_)
        label_ = &add<Label>("", 22.0f);
    label_->setText(std::move(text));
    invalidateLayout();
}

void CheckBox::layOut()
{
    const Size own = size();
    // At 200 x 40 the box takes 40 and the label starts at 52.
    if (label_)
        label_->setPlacement({.left = std::min(own.width, own.height) + 12, .middleY = true});
    Node::layOut();
}

void CheckBox::setChecked(bool checked)
{
    // Listeners of changed_ hear nothing from here; tapped tells them itself.
    checked_ = checked;
    redraw();
}

void CheckBox::setEnabled(bool enabled)
{
    enabled_ = enabled;
    setGrey(!enabled);
}

std::string CheckBox::shownText() const
{
    return std::string(checked_ ? "[x]" : "[ ]") + (label_ ? " " + label_->text() : "");
}

Size CheckBox::measure(Size given)
{
    const Size own = box_ ? box_->size : Size{40, 40};
    return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
}

bool CheckBox::contains(Vec2 own) const
{
    constexpr float least = 60;
    const Size drawn = size();
    const float across = std::max(0.0f, least - drawn.width) / 2;
    const float up = std::max(0.0f, least - drawn.height) / 2;
    // The label may reach beyond the widget's size, and a tap on it counts too.
    return Rect{-across, -up, drawn.width + 2 * across, drawn.height + 2 * up}.contains(own) || (label_ && label_->box().contains(own));
}

void CheckBox::tapped()
{
    if (!enabled_)
        return;
    // Turned over first, so that whatever Node::tapped sets off finds the new state.
    setChecked(!checked_);
    Node::tapped();
    changed_.dispatch(checked_);
}

void CheckBox::draw(Canvas& canvas, const Paint& paint)
{
    // The box is square, also where the widget is wider for the sake of its text. The tick keeps its own size.
    const Size size = this->size();
    const float side = std::min(size.width, size.height);
    const Rect box{isMirrored() ? size.width - side : 0, 0, side, side};
    if (box_)
        drawFrame(canvas, *box_, box, paint);
    if (!checked_ || !tick_)
        return;
    const Size tick = tick_->size;
    // A tick larger than the box hangs over evenly: 50 in a box of 40 starts at -5.
    canvas.picture(*tick_, {box.x + (side - tick.width) / 2, (side - tick.height) / 2, tick.width, tick.height}, paint);
}

void CheckBox::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // Begins with the present names, so that naming one picture keeps the other.
    std::string box = box_ ? box_->name : "";
    std::string tick = tick_ ? tick_->name : "";
    const bool hasBox = attributes.read("picture", box);
    // The tick is read on the left of the ||, or a new box would keep it from being read.
    if (attributes.read("tick", tick) || hasBox)
        setPictures(box, tick);
    if (std::string text; attributes.read("text", text))
        setText(std::move(text));
    // Reaches a label that exists, so the text has to come first.
    if (attributes.has("title") && label_)
        label_->apply(attributes.part("title"));
    if (bool flag = false; attributes.read("checked", flag))
        setChecked(flag);
}

}  // namespace engine
