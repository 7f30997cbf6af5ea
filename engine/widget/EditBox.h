#pragma once

#include "engine/node/Input.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <utility>

namespace engine {

// A field to write in, of one or several lines. Keys and mouse do in it what they do in every field of a desktop.
class EditBox : public Node, private TextTarget {
public:
    EditBox();
    ~EditBox() override;

    void setText(std::string_view text);
    const std::string& text() const { return text_; }
    bool isWritten() const { return written_ && !numeric_ && !text_.empty(); }  // the player has put words into it
    void setPlaceholder(std::string text);
    void setMaxLength(int letters) { maxLength_ = letters; }  // 0: no limit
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
    // The return key; ended() comes first, so who listens may go on writing. Where nobody does, the key goes on to the next
    // empty field, or to what the screen asks for.
    Signal<>& returned() { return returned_; }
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
    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;

private:
    void typed(std::string_view text) override;
    bool keyPressed(Key key, bool selects) override;
    void composing(std::string_view text) override;
    void endComposing() override;
    std::string selectedText() const override;
    void focusChanged(bool focused) override;
    bool wantsNumbers() const override { return numeric_; }
    Rect typingArea() const override { return worldBox(); }
    void show();
    Vec2 placeOf(std::size_t byte) const;  // in the label
    Vec2 cursorPlace() const { return placeOf(cursor_ + composed_.size()); }
    std::size_t byteAt(Vec2 onScreen) const;
    std::size_t byteInLine(int up) const;
    void moveTo(std::size_t byte);
    void selectTo(std::size_t byte);  // from where the selection began, or else the mark stood
    void selectAll();
    void selectWord();
    bool runsLeft() const;
    Key inReadingOrder(Key key) const;
    bool hasSelection() const { return cursor_ != selectedFrom_; }
    std::pair<std::size_t, std::size_t> selection() const { return std::minmax({cursor_, selectedFrom_}); }
    void erase(std::size_t from, std::size_t to);
    void drawMarked(Canvas& canvas, const Paint& paint) const;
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
    std::size_t selectedFrom_ = 0;  // to the cursor, either way
    std::string composed_;          // at the cursor, not yet part of the text
    Vec2 touched_;
    Duration tappedAt_ = -std::chrono::hours{1};
    float padding_ = 14;
    Align align_ = Align::Start;  // of one line; what is too long begins at the start
    int maxLength_ = 0;
    bool numeric_ = false;
    bool written_ = false;
    bool secret_ = false;
    bool multiLine_ = false;
    bool enabled_ = true;
    bool editing_ = false;
    bool cursorShown_ = false;
};

}  // namespace engine
