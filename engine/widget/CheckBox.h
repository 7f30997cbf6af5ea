#pragma once

#include "engine/widget/Label.h"

namespace engine {

// A box with or without its tick, and a text beside it that can be tapped as well.
class CheckBox : public Node {
public:
    explicit CheckBox(std::string_view box = {}, std::string_view tick = {});

    void setPictures(std::string_view box, std::string_view tick);
    void setText(std::string text);
    void setChecked(bool checked);
    bool isChecked() const { return checked_; }
    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled_; }
    Signal<bool>& changed() { return changed_; }  // by a tap; isChecked() says the new state already

    std::string_view kind() const override { return "check"; }
    std::string shownText() const override;
    void apply(const Attributes& attributes) override;
    bool contains(Vec2 own) const override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    void layOut() override;
    void tapped() override;
    bool answersTap() const override { return enabled_; }

private:
    const Frame* box_ = nullptr;
    const Frame* tick_ = nullptr;
    Label* label_ = nullptr;
    Signal<bool> changed_;
    bool checked_ = false;
    bool enabled_ = true;
};

}  // namespace engine
