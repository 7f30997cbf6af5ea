#pragma once

#include "engine/widget/Label.h"

namespace engine {

// Three pictures, a title, and whatever else stands on it. What it holds sinks with it while it is pressed.
// It takes touches 60 x 60 around its middle at the least, however small it is drawn.
class Button : public Node {
public:
    explicit Button(std::string_view picture = {}, std::string title = {});

    void setPictures(std::string_view normal, std::string_view pressed = {}, std::string_view disabled = {});
    void setTitle(std::string title);
    std::string title() const { return title_ ? title_->text() : std::string(); }
    Label& titleLabel();

    void setEnabled(bool enabled);  // a disabled button looks so, takes the touch, and does nothing
    bool isEnabled() const { return enabled_; }
    void setBright(bool bright);    // the looks alone: a dull button that still says why it can't
    bool isMain() const { return isMain_; }  // its style says so: what its page is there for
    void setHovered(bool hovered);  // by the mouse, without being pressed

    std::string_view kind() const override { return "button"; }
    std::string shownText() const override { return title(); }
    void apply(const Attributes& attributes) override;
    bool contains(Vec2 own) const override;

protected:
    void drawAll(Canvas& canvas, const Paint& paint) override;
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    void setPressed(bool pressed) override;
    void tapped() override;
    bool answersTap() const override { return enabled_ && Node::answersTap(); }

private:
    void showState();

    const Frame* normal_ = nullptr;
    const Frame* pressedFrame_ = nullptr;
    const Frame* disabled_ = nullptr;
    Label* title_ = nullptr;
    Color titleColor_;
    Color disabledTitleColor_ = Color::hex(0xC3CAC7);
    float sinks_ = 2;
    bool enabled_ = true;
    bool bright_ = true;
    bool pressed_ = false;
    bool hovered_ = false;
    bool isMain_ = false;
};

}  // namespace engine
