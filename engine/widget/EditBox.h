#pragma once

#include "engine/node/Input.h"
#include "engine/widget/Label.h"

namespace engine {

// A field to write in, of one or several lines.
class EditBox : public Node, private TextTarget {
public:
    EditBox();
    ~EditBox() override;

    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    void setPlaceholder(std::string text);
    void setMaxLength(int letters) { maxLength_ = letters; }  // 0: no limit
    void setNumeric(bool numeric) { numeric_ = numeric; }     // takes digits only
    void setSecret(bool secret);                              // shows dots
    void setMultiLine(bool multiLine);
    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled_; }
    // Makes of what is typed or pasted what is taken of it.
    void setFilter(std::function<std::string(std::string)> filter) { filter_ = std::move(filter); }
    void beginEditing() { input().focus(this); }
    void endEditing();
    bool isEditing() const { return editing_; }
    Label& label() { return *label_; }

    Signal<>& began() { return began_; }
    Signal<>& changed() { return changed_; }    // by the player
    Signal<>& returned() { return returned_; }  // the return key; ended() follows
    Signal<>& ended() { return ended_; }

    std::string_view kind() const override { return "edit"; }
    std::string shownText() const override { return text_; }
    void apply(const Attributes& attributes) override;

protected:
    void onExit() override;
    void drawAll(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    void layOut() override;
    bool arrangesChildren() const override { return true; }
    void tapped() override;
    bool answersTap() const override { return enabled_; }

private:
    void typed(std::string_view text) override;
    void keyPressed(Key key) override;
    void focusChanged(bool focused) override;
    bool wantsNumbers() const override { return numeric_; }
    Rect typingArea() const override { return worldBox(); }
    void show();
    Vec2 cursorPlace() const;  // in the label
    void erase(std::size_t from, std::size_t to);
    void byPlayer();

    const Frame* frame_ = nullptr;
    Label* label_;
    std::string text_;
    std::string placeholder_;
    Color color_;
    Color placeholderColor_ = Color::hex(0x7C8A87);
    std::function<std::string(std::string)> filter_;
    Signal<> began_;
    Signal<> changed_;
    Signal<> returned_;
    Signal<> ended_;
    Listener blinking_;
    std::size_t cursor_ = 0;
    float padding_ = 14;
    Align align_ = Align::Start;  // of one line; what is too long begins at the start
    int maxLength_ = 0;
    bool numeric_ = false;
    bool secret_ = false;
    bool multiLine_ = false;
    bool enabled_ = true;
    bool editing_ = false;
    bool cursorShown_ = false;
};

}  // namespace engine
