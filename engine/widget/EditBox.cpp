/*
 * Edits a UTF-8 text whose mark and selection are byte offsets, and shows it through a child
 * label. Input hands over focus, letters, half-composed words and keys; changes by the player end
 * in byPlayer(), which refreshes the label and dispatches changed_, while setText() stays silent.
 * The label may hold the placeholder or dots instead of the text, so placeOf() and byteAt()
 * translate between offsets and places. Offsets must stay on the first byte of a letter, or at the
 * end, and editing_ changes only in focusChanged().
 */
#include "engine/widget/EditBox.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Attributes.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

#include <glib.h>

namespace engine {

// In UTF-8 each byte after the first of a letter has the form 10xxxxxx.
static bool continuesLetter(char byte)
{
    return (byte & 0xC0) == 0x80;
}

static std::size_t countLetters(std::string_view text)
{
    return std::size_t(std::count_if(text.begin(), text.end(), [](char byte) { return !continuesLetter(byte); }));
}

// Goes back at least one byte, then on to the first byte of that letter: in "aé", three bytes
// long, 3 leads to 1. At 0 it stays.
static std::size_t letterBefore(std::string_view text, std::size_t place)
{
    while (place > 0 && continuesLetter(text[--place])) {
    }
    return place;
}

// The counterpart forwards: in "aé" 1 leads to 3. At the end it stays, so loops over a text must
// check for the end themselves.
static std::size_t letterAfter(std::string_view text, std::size_t place)
{
    while (place < text.size() && ++place < text.size() && continuesLetter(text[place])) {
    }
    return place;
}

// Turns a number of letters into a byte offset, stopping at the end if the text has fewer.
static std::size_t placeAfter(std::string_view text, std::size_t letters)
{
    std::size_t place = 0;
    for (; letters > 0 && place < text.size(); --letters)
        place = letterAfter(text, place);
    return place;
}

static std::size_t wordBefore(std::string_view text, std::size_t place)
{
    while (place > 0 && text[place - 1] == ' ')
        --place;
    while (place > 0 && text[place - 1] != ' ' && text[place - 1] != '\n')
        --place;
    return place;
}

// Passes the rest of the word and then the gap, so it lands on the start of the next word: in "ab
// cd" 0 leads to 3. Unlike wordBefore(), it also crosses line breaks.
static std::size_t wordAfter(std::string_view text, std::size_t place)
{
    while (place < text.size() && text[place] != ' ' && text[place] != '\n')
        ++place;
    while (place < text.size() && (text[place] == ' ' || text[place] == '\n'))
        ++place;
    return place;
}

// A clipboard also holds a terminal's signs, and letters of old encodings, which no host takes.
static std::string lettersOf(std::string_view text)
{
    constexpr std::size_t most = 10'000;  // more than any field holds, and no filter is slow over it
    std::string letters;
    const char* const end = text.data() + text.size();
    for (const char* at = text.data(); at < end && letters.size() < most;) {
        // For broken or cut-off bytes GLib returns a value that g_unichar_validate() refuses. Then
        // only one byte is skipped, so that the next good letter is still found.
        const gunichar letter = g_utf8_get_char_validated(at, end - at);
        const char* const next = g_unichar_validate(letter) ? g_utf8_next_char(at) : at + 1;
        if (letter == '\t')
            letters += ' ';
        else if (letter == '\n' || (g_unichar_validate(letter) && !g_unichar_iscntrl(letter)))
            letters.append(at, next);
        at = next;
    }
    return letters;
}

// Arabic, Persian and Chinese keyboards have digits of their own.
static std::string digitsOf(std::string_view text)
{
    std::string digits;
    for (std::size_t place = 0, next = 0; place < text.size(); place = next) {
        next = letterAfter(text, place);
        const std::string_view letter = text.substr(place, next - place);
        for (const std::string_view zero : {"0", "٠", "۰", "０"}) {
            // The ten digits of each script differ only in their last byte, so equal leading bytes
            // and a distance of 0 to 9 make a digit: "٣" ends three above "٠" and gives '3'.
            // Signs, points and spaces match no row and drop out.
            const int value = letter.back() - zero.back();
            if (letter.substr(0, letter.size() - 1) == zero.substr(0, zero.size() - 1) && value >= 0 && value <= 9)
                digits += char('0' + value);
        }
    }
    return digits;
}

EditBox::EditBox() : label_(&add<Label>())
{
    setAnchor({0.5f, 0.5f});
    setTouchable(true);
    // Kept here because show() gives the label the placeholder's colour while the field is empty.
    color_ = label_->color();
}

EditBox::~EditBox()
{
    // Input was given a pointer to this field as its target, which must not outlive the field.
    if (editing_)
        input().focus(nullptr);
}

void EditBox::setText(std::string_view text)
{
    if (text == text_)
        return;
    // Some screens rewrite the text after every letter: the mark keeps its distance from the end.
    const std::size_t behind = std::min(text_.size() - cursor_, text.size());
    text_ = text;
    cursor_ = text_.size() - behind;
    // The same distance from the end may fall inside a letter of the new text, so the mark goes
    // back to that letter's first byte.
    while (cursor_ > 0 && cursor_ < text_.size() && continuesLetter(text_[cursor_]))
        --cursor_;
    selectedFrom_ = cursor_;
    show();
}

void EditBox::setPlaceholder(std::string text)
{
    placeholder_ = std::move(text);
    show();
}

void EditBox::setSecret(bool secret)
{
    secret_ = secret;
    show();
}

void EditBox::setMultiLine(bool multiLine)
{
    multiLine_ = multiLine;
    invalidateLayout();
}

void EditBox::setEnabled(bool enabled)
{
    enabled_ = enabled;
    setGrey(!enabled);
    if (!enabled)
        endEditing();
}

void EditBox::endEditing()
{
    if (editing_)
        input().focus(nullptr);
}

// Rebuilds the label from text_, composed_ and the flags, and has to run after a change to them.
// The composed word is only inserted into the shown copy; text_ doesn't have it yet.
void EditBox::show()
{
    const bool empty = text_.empty() && composed_.empty();
    std::string shown = empty ? placeholder_ : text_;
    if (!composed_.empty())
        shown.insert(cursor_, composed_);
    if (secret_ && !empty) {
        shown.clear();
        // One dot for each letter, not for each byte. A dot takes three bytes, which placeOf()
        // counts on.
        for (std::size_t i = countLetters(text_ + composed_); i > 0; --i)
            shown += "\u2022";
    }
    label_->setColor(empty ? placeholderColor_ : color_);
    label_->setText(std::move(shown));
    redraw();
}

void EditBox::tapped()
{
    if (!enabled_)
        return;
    Node::tapped();
    // Must be read before beginEditing(), since gaining the focus sets editing_.
    const bool wasEditing = editing_;
    beginEditing();
    constexpr Duration doubleClick = std::chrono::milliseconds{400};
    // The exchange stores the time of this tap and yields that of the last one, so a single
    // expression measures the gap.
    const bool isSecond = scheduler().now() - std::exchange(tappedAt_, scheduler().now()) < doubleClick;
    if (wasEditing && isSecond && !numeric_)
        selectWord();
    if (wasEditing || !editing_ || text_.empty())
        return;
    if (numeric_)
        selectAll();  // another number takes the place of this one
    else
        moveTo(byteAt(touched_));
}

void EditBox::selectWord()
{
    constexpr std::string_view ends = " \n.,:;!?\"()";
    // At 0 the offset before the mark would wrap, hence the separate case. In "ab cd" with the
    // mark at 4 the space at 2 is found, so the selection starts at 3; no separator follows, npos
    // is cut to 5, and "cd" is selected.
    const std::size_t before = cursor_ == 0 ? text_.npos : text_.find_last_of(ends, cursor_ - 1);
    moveTo(before == text_.npos ? 0 : before + 1);
    selectTo(std::min(text_.find_first_of(ends, cursor_), text_.size()));
}

void EditBox::selectAll()
{
    moveTo(0);
    selectTo(text_.size());
}

bool EditBox::touchBegan(const Touch& touch)
{
    touched_ = touch.point;
    if (editing_)
        moveTo(byteAt(touch.point));
    return Node::touchBegan(touch);
}

void EditBox::touchMoved(const Touch& touch)
{
    // The selection starts where touchBegan() put the mark, and only the mark's end follows the
    // mouse.
    if (editing_ && touch.id == Touch::mouse && touch.wandered()) {
        input().take(*this, touch.id);  // a list below doesn't scroll meanwhile
        selectTo(byteAt(touch.point));
    }
    Node::touchMoved(touch);
}

void EditBox::onExit()
{
    endEditing();
}

void EditBox::focusChanged(bool focused)
{
    editing_ = focused;
    // layOut() moves a long text after the mark only while editing, so both gaining and losing the
    // focus change the label's place.
    invalidateLayout();
    cursorShown_ = focused;
    redraw();
    if (!focused) {
        blinking_.end();
        // Comes before ended_, because it may still put the composed word into the text and
        // dispatch changed_. Who listens to ended() then finds the final text.
        endComposing();
        ended_.dispatch();
        return;
    }
    cursor_ = selectedFrom_ = text_.size();
    blinking_ = scheduler().every(std::chrono::milliseconds{500}, [this] {
        cursorShown_ = !cursorShown_;
        redraw();
    });
    began_.dispatch();
}

void EditBox::typed(std::string_view text)
{
    // The order matters: the filter sees cleaned text, and the length limit comes last because a
    // filter may make the text longer.
    std::string taken = lettersOf(text);
    if (numeric_)
        taken = digitsOf(taken);
    if (!multiLine_)
        std::ranges::replace(taken, '\n', ' ');
    if (filter_)
        taken = filter_(std::move(taken));
    composed_.clear();
    const auto [from, to] = selection();
    if (maxLength_ > 0) {
        // What is selected will be replaced, so it doesn't count. With a limit of 5 and "ll"
        // selected in "hello", three letters are kept and there is room for two: "abc" is cut to
        // "ab".
        const std::size_t kept = countLetters(text_) - countLetters(std::string_view(text_).substr(from, to - from));
        // setText() doesn't apply the limit, so more letters may be there already; the min makes
        // the room 0 instead of letting it wrap.
        const std::size_t room = std::size_t(maxLength_) - std::min(kept, std::size_t(maxLength_));
        taken.resize(placeAfter(taken, room));
    }
    // Nothing is replaced, so a selection survives a refused letter. The label still needs
    // refreshing, as composed_ was just cleared.
    if (taken.empty())
        return show();
    text_.replace(from, to - from, taken);
    cursor_ = selectedFrom_ = from + taken.size();
    byPlayer();
}

void EditBox::composing(std::string_view text)
{
    if (composed_ == text)
        return;
    composed_ = text;
    show();
}

// A word that was still being chosen goes into the text.
void EditBox::endComposing()
{
    // The exchange empties composed_ first and hands typed() a string of its own, as typed()
    // clears the member while working.
    if (!composed_.empty())
        typed(std::exchange(composed_, {}));
}

std::string EditBox::selectedText() const
{
    const auto [from, to] = selection();
    return secret_ ? std::string{} : text_.substr(from, to - from);
}

void EditBox::erase(std::size_t from, std::size_t to)
{
    // Reached for instance by Backspace at the start of the text: then changed_ isn't dispatched.
    if (from >= to)
        return;
    text_.erase(from, to - from);
    cursor_ = selectedFrom_ = from;
    byPlayer();
}

void EditBox::byPlayer()
{
    written_ = true;
    show();
    changed_.dispatch();
}

void EditBox::moveTo(std::size_t byte)
{
    selectedFrom_ = byte;
    selectTo(byte);
}

void EditBox::selectTo(std::size_t byte)
{
    // Leaves selectedFrom_ alone, which is what makes a selection; moveTo() sets it as well and so
    // drops one. The mark is shown at once, whatever the blinking was at.
    cursor_ = byte;
    cursorShown_ = true;
    invalidateLayout();
    redraw();
}

// In the paragraph with the mark.
bool EditBox::runsLeft() const
{
    // Where no line break comes before, rfind() gives npos, and adding 1 wraps it to 0, the start
    // of the text.
    const std::size_t begin = cursor_ == 0 ? 0 : text_.rfind('\n', cursor_ - 1) + 1;
    const std::size_t end = std::min(text_.find('\n', cursor_), text_.size());
    const Vec2 first = placeOf(begin);
    const Vec2 last = placeOf(end);
    const bool isOneLine = begin < end && first.y == last.y;
    // On one line the text runs left if its start lies to the right of its end. In a wrapped
    // paragraph the two can't be compared that way, so the start is held against the label's
    // middle.
    return first.x > (isOneLine ? last.x : label_->size().width / 2);
}

// Arrows say where the mark goes on the screen.
Key EditBox::inReadingOrder(Key key) const
{
    switch (key) {
    case Key::Left: return runsLeft() ? Key::Right : key;
    case Key::Right: return runsLeft() ? Key::Left : key;
    case Key::WordLeft: return runsLeft() ? Key::WordRight : key;
    case Key::WordRight: return runsLeft() ? Key::WordLeft : key;
    default: return key;
    }
}

bool EditBox::keyPressed(Key key, bool selects)
{
    const auto selected = selection();
    const auto [from, to] = selected;
    // Without selecting, Left and Right go to an edge of the selection instead of a letter
    // further: with 2 to 5 selected, Left gives 2 and Right 5.
    const bool leavesSelection = hasSelection() && !selects;
    const auto go = [&](std::size_t byte) { selects ? selectTo(byte) : moveTo(byte); };
    const auto eraseOr = [&](std::size_t begin, std::size_t end) { hasSelection() ? erase(selected.first, selected.second) : erase(begin, end); };
    switch (inReadingOrder(key)) {
    case Key::Return:
        if (multiLine_) {
            typed("\n");
            break;
        }
        endEditing();
        returned_.dispatch();
        return returned_.hasListeners();
    case Key::Backspace: eraseOr(letterBefore(text_, cursor_), cursor_); break;
    case Key::WordBackspace: eraseOr(wordBefore(text_, cursor_), cursor_); break;
    case Key::Delete: eraseOr(cursor_, letterAfter(text_, cursor_)); break;
    case Key::WordDelete: eraseOr(cursor_, wordAfter(text_, cursor_)); break;
    case Key::Left: go(leavesSelection ? from : letterBefore(text_, cursor_)); break;
    case Key::Right: go(leavesSelection ? to : letterAfter(text_, cursor_)); break;
    case Key::WordLeft: go(wordBefore(text_, cursor_)); break;
    case Key::WordRight: go(wordAfter(text_, cursor_)); break;
    case Key::Home: go(0); break;
    case Key::End: go(text_.size()); break;
    case Key::SelectAll: selectAll(); break;
    case Key::Up:
    case Key::Down:
        if (!multiLine_)
            return false;
        go(byteInLine(key == Key::Up ? 1 : -1));
        break;
    default: return false;
    }
    return true;
}

std::size_t EditBox::byteInLine(int up) const
{
    const TextStyle& style = label_->textStyle();
    const float line = style.size + style.lineGap;
    // Aims at half the letters' height in the line above or below, y growing upwards, and lets
    // byteAt() find the nearest place there. It expects a point on the screen, hence the
    // conversion.
    return byteAt(label_->convertToWorld(cursorPlace() + Vec2{0, style.size / 2 + line * float(up)}));
}

Size EditBox::measure(Size given)
{
    const Size own = frame_ ? frame_->size : Size{};
    return {given.width > 0 ? given.width : own.width, given.height > 0 ? given.height : own.height};
}

Vec2 EditBox::placeOf(std::size_t byte) const
{
    constexpr std::size_t dotBytes = 3;
    // The label then shows the placeholder, in which offsets of the text mean nothing.
    if (text_.empty() && composed_.empty())
        return label_->cursorPlace(0);
    // In a secret field the label holds dots: offset 3 in "né" comes after two letters and so is
    // byte 6 of the label.
    return label_->cursorPlace(secret_ ? dotBytes * countLetters(std::string_view(text_).substr(0, byte)) : byte);
}

// Of the line that was met, the place between two letters that is nearest.
std::size_t EditBox::byteAt(Vec2 onScreen) const
{
    const Vec2 point = label_->convertToNode(onScreen);
    const auto distance = [&](std::size_t byte) {
        const Vec2 place = placeOf(byte);
        const float middle = place.y + label_->textStyle().size / 2;
        // Pairs compare their first part first, so the line decides before the distance along it.
        // Rounding makes places on one line equal despite small differences in the float values.
        return std::pair{std::round(std::abs(point.y - middle)), std::abs(point.x - place.x)};
    };
    std::size_t nearest = 0;
    for (std::size_t byte = 0; byte < text_.size();) {
        byte = letterAfter(text_, byte);
        if (distance(byte) < distance(nearest))
            nearest = byte;
    }
    return nearest;
}

void EditBox::layOut()
{
    const Size view = size();
    const float inner = view.width - 2 * padding_;
    label_->setWidth(multiLine_ ? inner : 0);
    const Size letters = label_->size();
    if (multiLine_) {
        // What is written below the field's edge moves the text up.
        const float y = view.height - padding_ - letters.height;
        // With a height of 100, a padding of 14 and letters 120 high, y is -34, which shows the
        // first line at the top. With the mark on the last line, at 0 in the label, 14 wins and
        // lifts that line into sight.
        label_->placeAt({padding_, editing_ ? std::max(y, padding_ - cursorPlace().y) : y});
        return;
    }
    // A text that is too long moves under the field's edge, so that the place of writing stays in sight.
    const float rest = std::max(inner - letters.width, 0.0f);
    const float before = align_ == Align::Start ? 0 : align_ == Align::Middle ? rest / 2 : rest;
    float x = isMirrored() ? view.width - padding_ - letters.width - before : padding_ + before;
    // Shifts the label by just as much as the mark lies outside. With a view of 200, a padding of
    // 14 and the mark at 300 in the label, it would stand at 314; it is held at 186, so x goes
    // from 14 to -114.
    if (editing_ && letters.width > inner)
        x += std::clamp(x + cursorPlace().x, padding_, view.width - padding_) - (x + cursorPlace().x);
    label_->placeAt({x, (view.height - letters.height) / 2});
}

void EditBox::drawAll(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    if (frame_)
        drawFrame(canvas, *frame_, {0, 0, size.width, size.height}, paint);
    const bool overflows = label_->box().width > size.width - 2 * padding_ || label_->box().height > size.height;
    // Two units wider on either side, so that the mark, itself two wide, isn't cut off at the
    // text's edges.
    if (overflows)
        canvas.pushClip({.area = {padding_ - 2, 0, size.width - 2 * padding_ + 4, size.height}}, paint);
    // Drawn before the label, so that the letters lie on top of the coloured areas; the mark comes
    // after it.
    if (editing_)
        drawMarked(canvas, paint);
    Node::drawAll(canvas, paint);
    if (editing_ && cursorShown_) {
        const Rect letters = label_->box();
        const Vec2 cursor = cursorPlace();
        Paint own = paint;
        own.color = own.color * color_;
        canvas.rectangle({letters.x + cursor.x, letters.y + cursor.y, 2, label_->textStyle().size}, own);
    }
    if (overflows)
        canvas.popClip();
}

// What is selected, or still on its way to a sign.
void EditBox::drawMarked(Canvas& canvas, const Paint& paint) const
{
    const auto [from, to] = composed_.empty() ? selection() : std::pair{cursor_, cursor_ + composed_.size()};
    // The offsets are those of the real text, so in a secret field the letters are stepped through
    // there and not among the label's dots.
    const std::string text = secret_ ? text_ : label_->text();
    const Rect letters = label_->box();
    Paint own = paint;
    own.color = own.color * Color::hex(0x3E7A86);
    for (std::size_t byte = from; byte < to;) {
        const Vec2 begin = placeOf(byte);
        byte = letterAfter(text, byte);
        const Vec2 end = placeOf(byte);
        // A letter whose two sides lie on different lines, such as a line break, gets no area. For
        // text running left, end is left of begin, hence min and abs.
        if (begin.y == end.y)
            canvas.rectangle({letters.x + std::min(begin.x, end.x), letters.y + begin.y, std::abs(end.x - begin.x), label_->textStyle().size}, own);
    }
}

void EditBox::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (std::string name; attributes.read("picture", name)) {
        frame_ = &pictures().frame(name);
        invalidateSize();
    }
    attributes.read("padding", padding_);
    attributes.read("placeholder_color", placeholderColor_);
    attributes.read("max_length", maxLength_);
    attributes.read("numeric", numeric_);
    if (attributes.has("title")) {
        const Attributes title = attributes.part("title");
        label_->apply(title);
        title.read("align", align_, {{"start", Align::Start}, {"middle", Align::Middle}, {"end", Align::End}});
        color_ = label_->textStyle().color;
    }
    if (std::string text; attributes.read("placeholder", text))
        setPlaceholder(std::move(text));
    if (std::string text; attributes.read("text", text))
        setText(text);
    if (bool flag = false; attributes.read("secret", flag))
        setSecret(flag);
    if (bool flag = false; attributes.read("multi_line", flag))
        setMultiLine(flag);
    // Several values above are read straight into their members, without a setter that would
    // refresh the label.
    show();
}

}  // namespace engine
