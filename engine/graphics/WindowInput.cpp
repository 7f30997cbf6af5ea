#include "engine/graphics/Window.h"

#include "engine/base/LookUp.h"
#include "engine/node/Screen.h"

#include <SDL.h>
#include <cmath>
#include <map>
#include <optional>

namespace engine {
namespace {

// An order such as Ctrl+C. AltGr, which writes letters, counts as Ctrl and Alt on some systems.
bool isOrder(const SDL_Keysym& key)
{
    return (key.mod & KMOD_CTRL) && !(key.mod & (KMOD_RALT | KMOD_MODE));
}

// Where a key writes Arabic or Russian letters, its place tells which order it means. The numeric block without its lock has
// arrows.
SDL_Keycode meaningOf(const SDL_Keysym& key)
{
    static const std::map<SDL_Keycode, SDL_Keycode> withoutLock = {
        {SDLK_KP_1, SDLK_END},  {SDLK_KP_2, SDLK_DOWN}, {SDLK_KP_3, SDLK_PAGEDOWN}, {SDLK_KP_4, SDLK_LEFT},       {SDLK_KP_6, SDLK_RIGHT},
        {SDLK_KP_7, SDLK_HOME}, {SDLK_KP_8, SDLK_UP},   {SDLK_KP_9, SDLK_PAGEUP},   {SDLK_KP_PERIOD, SDLK_DELETE}};
    if (const auto* const other = lookUp(withoutLock, key.sym); other && !(key.mod & KMOD_NUM))
        return *other;
    const bool isLetter = key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z;
    return isLetter && key.sym > 127 ? SDLK_a + (key.scancode - SDL_SCANCODE_A) : key.sym;
}

std::optional<Key> keyOf(const SDL_Keysym& key)
{
    const bool control = key.mod & KMOD_CTRL;
    switch (meaningOf(key)) {
    case SDLK_a: return control ? std::optional{Key::SelectAll} : std::nullopt;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return Key::Return;
    case SDLK_TAB: return Key::Tab;
    case SDLK_BACKSPACE: return control ? Key::WordBackspace : Key::Backspace;
    case SDLK_DELETE: return control ? Key::WordDelete : Key::Delete;
    case SDLK_LEFT: return control ? Key::WordLeft : Key::Left;
    case SDLK_RIGHT: return control ? Key::WordRight : Key::Right;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_PAGEUP: return Key::PageUp;
    case SDLK_PAGEDOWN: return Key::PageDown;
    default: return std::nullopt;
    }
}

void pasteInto(Input& input)
{
    char* text = SDL_GetClipboardText();
    input.typed(text);
    SDL_free(text);
}

void copyFrom(Input& input, bool cuts)
{
    const std::string text = input.focused() ? input.focused()->selectedText() : std::string{};
    if (text.empty())
        return;
    SDL_SetClipboardText(text.c_str());
    if (cuts)
        input.keyPressed(Key::Delete);
}

// What is selected can be pasted elsewhere by the middle button. A number is selected by a mere tap.
void offerSelection(const Input& input)
{
    const TextTarget* const field = input.focused();
    const std::string text = field && !field->wantsNumbers() ? field->selectedText() : std::string{};
    if (!text.empty())
        SDL_SetPrimarySelectionText(text.c_str());
}

void pasteSelection(Input& input, Vec2 point)
{
    if (input.hover(point) != Pointer::Text)
        return;
    char* text = SDL_GetPrimarySelectionText();  // before the tap selects something
    input.touchBegan(Touch::mouse, point);
    if (input.focused())
        input.touchCancelled(Touch::mouse);  // the mark lies there already, and a second tap would select a word
    else
        input.touchEnded(Touch::mouse, point);
    if (input.focused())
        input.typed(text);
    SDL_free(text);
}

void pressKey(Input& input, const SDL_Keysym& key)
{
    const auto known = keyOf(key);
    const SDL_Keycode meaning = meaningOf(key);
    if (known == Key::Return && (key.mod & KMOD_CTRL))
        input.focus(nullptr);  // a letter ends here, not a line of it
    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK) {
        input.focused() ? input.focus(nullptr) : input.back();  // writing ends before its window closes
    } else if (known) {
        input.keyPressed(*known, key.mod & KMOD_SHIFT);
        if (known != Key::Tab)  // which selects the whole field
            offerSelection(input);
    } else if ((meaning == SDLK_v && (key.mod & KMOD_CTRL)) || (key.sym == SDLK_INSERT && (key.mod & KMOD_SHIFT))) {
        pasteInto(input);
    } else if ((meaning == SDLK_c || meaning == SDLK_x || meaning == SDLK_INSERT) && (key.mod & KMOD_CTRL)) {
        copyFrom(input, meaning == SDLK_x);
    }
}

// A held key goes on writing and scrolling, but it answers one window, and closes one.
bool mayRepeat(const SDL_Keysym& key, const Input& input)
{
    const bool answers = key.sym == SDLK_RETURN || key.sym == SDLK_KP_ENTER;
    return answers ? input.focused() != nullptr : key.sym != SDLK_ESCAPE && key.sym != SDLK_AC_BACK;
}

bool fillsDisplay(const SDL_Keysym& key)
{
    return key.sym == SDLK_F11 || (key.sym == SDLK_RETURN && (key.mod & KMOD_ALT));
}

}  // namespace

void Window::handleMouse(const SDL_Event& event, Input& input)
{
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN: pressButton(event.button, input); break;
    case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK)
            input.touchMoved(Touch::mouse, mousePlace(float(event.motion.x), float(event.motion.y)));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT) {
            input.touchEnded(Touch::mouse, mousePlace(float(event.button.x), float(event.button.y)));
            offerSelection(input);
        }
        break;
    case SDL_MOUSEWHEEL: {
        int x = 0;
        int y = 0;
        SDL_GetMouseState(&x, &y);
        const Vec2 point = inColumn(toDesign(float(x), float(y)));
        if (std::abs(event.wheel.preciseX) > std::abs(event.wheel.preciseY))
            input.wheelTurnedAcross(point, event.wheel.preciseX);
        else
            input.wheelTurned(point, event.wheel.preciseY);
        break;
    }
    default: break;
    }
}

void Window::pressButton(const SDL_MouseButtonEvent& press, Input& input)
{
    const Vec2 point = toDesign(float(press.x), float(press.y));
    const Vec2 met = inColumn(point);
    switch (press.button) {
    case SDL_BUTTON_LEFT:
        besideColumn_ = point - met;
        input.touchBegan(Touch::mouse, met, pixelsPerPoint() / view_.scale());
        followTyping(input);  // the field that is left may be chosen again before this is next asked
        break;
    case SDL_BUTTON_MIDDLE: pasteSelection(input, met); break;
    case SDL_BUTTON_RIGHT: input.clickedRight(met); break;
    case SDL_BUTTON_X1: input.back(); break;  // as in a browser
    default: break;
    }
}

void Window::handleKeys(const SDL_Event& event, Input& input)
{
    switch (event.type) {
    case SDL_TEXTINPUT:
        if (!givesOrder_ && !isLeft_)  // some input methods bring the word that was taken over already
            input.typed(event.text.text);
        break;
    case SDL_TEXTEDITING:
        if (TextTarget* const field = input.focused())
            field->composing(event.edit.text);
        break;
    case SDL_TEXTEDITING_EXT:
        if (TextTarget* const field = input.focused())
            field->composing(event.editExt.text);
        SDL_free(event.editExt.text);
        break;
    case SDL_KEYUP: givesOrder_ = isOrder(event.key.keysym); break;
    case SDL_KEYDOWN:
        givesOrder_ = isOrder(event.key.keysym);
        if (fillsDisplay(event.key.keysym)) {
            if (!event.key.repeat)
                fillDisplay();
        } else if (!event.key.repeat || mayRepeat(event.key.keysym, input)) {
            pressKey(input, event.key.keysym);
        }
        break;
    default: break;
    }
}

// The keyboard of a phone comes and goes with the text field. On a desktop one may write before choosing a field, and the
// signs to choose from open beside it.
void Window::followTyping(Input& input)
{
    const TextTarget* const field = input.focused();
    const bool hasLeft = field != std::exchange(field_, field) && !SDL_HasScreenKeyboardSupport();
    if (const bool typing = field || !SDL_HasScreenKeyboardSupport(); typing != typing_ || hasLeft) {
        typing_ = typing;
        SDL_StopTextInput();  // a word that was still being chosen is over, and its signs go
        if (typing)
            SDL_StartTextInput();
        typingArea_ = {};
    }
    if (!field || field->typingArea() == typingArea_)
        return;
    typingArea_ = field->typingArea();
    const float points = view_.scale() / pixelsPerPoint();
    const float border = float(view_.x) / pixelsPerPoint();
    const float below = float(view_.y) / pixelsPerPoint();
    const SDL_Rect area{int(border + typingArea_.x * points), int(size().height - below - typingArea_.top() * points),
                        int(typingArea_.width * points), int(typingArea_.height * points)};
    SDL_SetTextInputRect(&area);
}

}  // namespace engine
