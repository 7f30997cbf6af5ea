/*
 * Draws a button from a picture for its state and a title label made when first needed. The
 * setters keep flags for enabled, bright, pressed and hovered; draw chooses picture and tint from
 * them, and drawAll moves what stands on the button. Enabled decides about taps, bright about
 * looks, and setEnabled sets both.
 */
#include "engine/widget/Button.h"

#include "engine/layout/Attributes.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace engine {

Button::Button(std::string_view picture, std::string title)
{
    setAnchor({0.5f, 0.5f});
    setTouchable(true);
    if (!picture.empty())
        setPictures(picture);
    if (!title.empty())
        setTitle(std::move(title));
}

void Button::setPictures(std::string_view normal, std::string_view pressed, std::string_view disabled)
{
    // Only the addresses are kept, so the frames must outlive the button.
    const auto frame = [](std::string_view name) { return name.empty() ? nullptr : &pictures().frame(name); };
    normal_ = frame(normal);
    pressedFrame_ = frame(pressed);
    disabled_ = frame(disabled);
    invalidateSize();
}

Label& Button::titleLabel()
{
    if (!title_) {
        title_ = &add<Label>("", 28.0f);
        title_->setAlign(Align::Middle);
        title_->setShrinks(true);
        title_->setPlacement({.left = 12, .right = 12, .middleY = true});
        // Kept aside, as showState puts the dull colour in its place and needs this one to go
        // back.
        titleColor_ = title_->color();
    }
    return *title_;
}

void Button::setTitle(std::string title)
{
    titleLabel().setText(std::move(title));
}

void Button::setEnabled(bool enabled)
{
    enabled_ = enabled;
    // Overrides an earlier setBright, so a dull button that still takes taps needs
    // setBright(false) after this.
    setBright(enabled);
}

void Button::setBright(bool bright)
{
    if (bright == bright_)
        return;
    bright_ = bright;
    showState();
}

void Button::showState()
{
    if (title_)
        title_->setColor(bright_ ? titleColor_ : disabledTitleColor_);
    redraw();
}

void Button::setPressed(bool pressed)
{
    pressed_ = pressed && enabled_;
    redraw();
}

void Button::setHovered(bool hovered)
{
    hovered_ = hovered;
    redraw();
}

void Button::tapped()
{
    if (enabled_)
        Node::tapped();
}

bool Button::contains(Vec2 own) const
{
    constexpr float least = 60;
    const Size drawn = size();
    // At 40 x 30 the area gains 10 on both sides and 15 above and below, which makes 60 x 60.
    const float across = std::max(0.0f, least - drawn.width) / 2;
    const float up = std::max(0.0f, least - drawn.height) / 2;
    return Rect{-across, -up, drawn.width + 2 * across, drawn.height + 2 * up}.contains(own);
}

Size Button::measure(Size given)
{
    const Size own = normal_ ? normal_->size : Size{};
    return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
}

// Under the mouse it comes a little closer. Words on it stay as they are, and sharp.
static Paint nearer(const Paint& paint, Size size)
{
    constexpr float closer = 6;
    const float scale = 1 + closer / std::max({size.width, size.height, 1.0f});
    Paint own = paint;
    // The shift keeps the middle in place: a size of 120 x 40 grows by 1.05 to 126 x 42 and moves
    // by -3 and -1.
    own.transform = paint.transform * Transform{scale, 0, 0, scale, size.width * (1 - scale) / 2, size.height * (1 - scale) / 2};
    return own;
}

void Button::drawAll(Canvas& canvas, const Paint& paint)
{
    if (!pressed_) {
        // Without a normal picture the whole button grows; with one, draw enlarges the picture by
        // itself.
        Node::drawAll(canvas, hovered_ && bright_ && !normal_ ? nearer(paint, size()) : paint);
        return;
    }
    draw(canvas, paint);
    Paint sunk = paint;
    sunk.transform = sunk.transform * Transform{1, 0, 0, 1, 0, -sinks_};
    for (const auto& child : children())
        child->paint(canvas, sunk);
}

void Button::draw(Canvas& canvas, const Paint& paint)
{
    // A dull button without a disabled picture falls through to the others and is greyed below.
    const Frame* const frame = !bright_ && disabled_ ? disabled_ : pressed_ && pressedFrame_ ? pressedFrame_ : normal_;
    if (!frame)
        return;
    const Size size = this->size();
    const bool shines = hovered_ && !pressed_ && bright_;
    Paint own = shines ? nearer(paint, size) : paint;
    own.grey = own.grey || (!bright_ && !disabled_);
    if (pressed_ && !pressedFrame_)
        own.color = own.color * Color{210, 210, 210, 255};
    drawFrame(canvas, *frame, {0, 0, size.width, size.height}, own);
    if (!shines)
        return;
    // The same picture is added once more at about a quarter of its strength to brighten it.
    own.blend = Blend::Add;
    own.color = own.color * Color{255, 255, 255, 60};
    drawFrame(canvas, *frame, {0, 0, size.width, size.height}, own);
}

void Button::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    std::string normal;
    if (attributes.read("picture", normal)) {
        std::string pressed;
        std::string disabled;
        attributes.read("pressed", pressed);
        attributes.read("disabled", disabled);
        // Replaces all three: a pressed or disabled picture not named along with the new one is
        // gone.
        setPictures(normal, pressed, disabled);
    }
    attributes.read("sinks", sinks_);
    attributes.read("main", isMain_);
    attributes.read("disabled_color", disabledTitleColor_);
    if (attributes.has("title")) {
        titleLabel().apply(attributes.part("title"));
        titleColor_ = title_->color();
    }
    if (std::string text; attributes.read("text", text))
        setTitle(std::move(text));
    if (bool enabled = true; attributes.read("enabled", enabled))
        setEnabled(enabled);
    // setBright returns early when nothing changes, so new colours reach the title from here.
    showState();
}

}  // namespace engine
