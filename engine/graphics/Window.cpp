#include "engine/graphics/Window.h"

#include "engine/base/LookUp.h"
#include "engine/graphics/PictureBuffer.h"
#include "engine/graphics/PngFile.h"
#include "engine/node/Screen.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>
#include <csignal>
#include <map>
#include <optional>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace engine {
namespace {

constexpr float designWidth = 640;
constexpr float leastHeight = 960;
constexpr float mostHeight = 1560;
constexpr int mouse = Touch::mouse;  // fingers are counted from 1

[[noreturn]] void fail(const std::string& what)
{
    throw std::runtime_error(what + ": " + SDL_GetError());
}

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
    input.touchBegan(mouse, point);
    if (input.focused())
        input.touchCancelled(mouse);  // the mark lies there already, and a second tap would select a word
    else
        input.touchEnded(mouse, point);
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

// Whole on the display, with room for the frame that the desktop puts around it.
Size fitted(Size wanted)
{
    constexpr Size shape{640, 1136};
    constexpr float frame = 80;
    SDL_Rect room{};
    if (SDL_GetDisplayUsableBounds(0, &room) != 0 || room.w <= 0 || room.h <= int(frame))
        return wanted.width > 0 ? wanted : shape;
    const Size most{float(room.w), float(room.h) - frame};
    const Size whole = wanted.width > 0 ? wanted : shape;
    const float scale = std::min(most.width / whole.width, most.height / whole.height);
    return wanted.width > 0 && scale >= 1 ? wanted : Size{whole.width * scale, whole.height * scale};
}

}  // namespace

struct Window::System {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::map<Pointer, SDL_Cursor*> cursors;

    SDL_Cursor* cursorFor(Pointer pointer)
    {
        SDL_Cursor*& cursor = cursors[pointer];
        if (!cursor)
            cursor = SDL_CreateSystemCursor(pointer == Pointer::Hand   ? SDL_SYSTEM_CURSOR_HAND
                                            : pointer == Pointer::Text ? SDL_SYSTEM_CURSOR_IBEAM
                                                                       : SDL_SYSTEM_CURSOR_ARROW);
        return cursor;
    }
    ~System()
    {
        for (const auto& [pointer, cursor] : cursors)
            SDL_FreeCursor(cursor);
        if (context)
            SDL_GL_DeleteContext(context);
        if (window)
            SDL_DestroyWindow(window);
        // The video system and the driver stay until the end of the program: the next window comes sooner.
    }
};

View viewFor(int pixelWidth, int pixelHeight)
{
    View view;
    const float height = std::clamp(designWidth * float(pixelHeight) / float(pixelWidth), leastHeight, mostHeight);
    const float scale = std::min(float(pixelWidth) / designWidth, float(pixelHeight) / height);
    view.size = {designWidth, std::round(height)};
    view.width = int(std::round(designWidth * scale));
    view.height = int(std::round(height * scale));
    view.x = (pixelWidth - view.width) / 2;
    view.y = (pixelHeight - view.height) / 2;
    return view;
}

Window::Window(Kind kind, Atlas& atlas, const std::string& title, Size wanted)
{
    const bool visible = kind == Kind::Visible;
    if (!visible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // whoever comes back from another window taps only once
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_IME_SHOW_UI, "1");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // else of a sentence that is being chosen only the end comes
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        fail("no display");
    if (visible && SDL_GetCurrentVideoDriver() == std::string_view("offscreen"))
        throw std::runtime_error("there is no display: start the game on a desktop, or play it with --control");
    static const int driver = SDL_GL_LoadLibrary(nullptr);
    if (driver != 0)
        fail("no OpenGL");
    system_ = std::make_unique<System>();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);

    const Size size = visible ? fitted(wanted) : Size{16, 16};
    const auto flags = Uint32(SDL_WINDOW_OPENGL) | (visible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
    system_->window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, int(size.width), int(size.height), flags);
    if (!system_->window)
        fail("no window");
    if (visible)
        SDL_SetWindowMinimumSize(system_->window, 240, 360);
    system_->context = SDL_GL_CreateContext(system_->window);
    if (!system_->context)
        throw std::runtime_error(std::string{"the graphics card draws no OpenGL 3.3 ("} + SDL_GetError() +
                                 "). The processor can do it, if more slowly: LIBGL_ALWAYS_SOFTWARE=1 ./play");
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
    renderer_ = std::make_unique<Renderer>(atlas);
    if (visible)
        measure();
    normalSize_ = wanted.width > 0 ? wanted : size;  // on a larger display it will be as large again
    knownSize_ = this->size();
}

Window::~Window()
{
    renderer_.reset();  // needs the context
}

void Window::setIcon(std::string_view picture)
{
    constexpr int side = 64;
    const Frame& frame = pictures().frame(picture);
    const float scale = side / std::max(frame.size.width, frame.size.height);
    const PictureBuffer target(side, side);
    const View view{.size = {side, side}, .width = side, .height = side, .framebuffer = target.framebuffer()};
    const Vec2 corner{(side - frame.size.width * scale) / 2, (side - frame.size.height * scale) / 2};
    do {
        renderer_->pages().waitUntilLoaded();
        renderer_->begin(view);
        renderer_->picture(frame, {0, 0, frame.size.width, frame.size.height}, {.transform = {scale, 0, 0, scale, corner.x, corner.y}});
        renderer_->end();
    } while (renderer_->pages().isLoading());
    std::vector<std::uint32_t> pixels = target.pixels();
    SDL_Surface* const icon = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), side, side, 32, 4 * side, SDL_PIXELFORMAT_ARGB8888);
    SDL_SetWindowIcon(system_->window, icon);
    SDL_FreeSurface(icon);
}

Size Window::size() const
{
    int width = 0;
    int height = 0;
    SDL_GetWindowSize(system_->window, &width, &height);
    return {float(width), float(height)};
}

bool Window::isMaximised() const
{
    const Uint32 flags = SDL_GetWindowFlags(system_->window);
    return flags & SDL_WINDOW_FULLSCREEN ? wasMaximised_ : flags & SDL_WINDOW_MAXIMIZED;
}

void Window::maximise()
{
    SDL_MaximizeWindow(system_->window);
}

void Window::fillDisplay()
{
    const bool isFull = SDL_GetWindowFlags(system_->window) & SDL_WINDOW_FULLSCREEN;
    if (!isFull)
        wasMaximised_ = isMaximised();
    holdPointer();
    SDL_SetWindowFullscreen(system_->window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
    if (isFull && wasMaximised_)
        maximise();
}

void Window::comeToFront()
{
    if (SDL_GetWindowFlags(system_->window) & SDL_WINDOW_MINIMIZED)
        SDL_RestoreWindow(system_->window);
    SDL_RaiseWindow(system_->window);
}

// The desktop tells a new size and that it has maximised the window in either order: only what has lasted counts.
void Window::rememberSize()
{
    constexpr Uint32 filled = SDL_WINDOW_MAXIMIZED | SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MINIMIZED;
    constexpr unsigned settled = 500;
    if (!(SDL_GetWindowFlags(system_->window) & filled) && SDL_GetTicks() - sizedAt_ > settled && size() != knownSize_)
        normalSize_ = knownSize_ = size();
}

void Window::measure()
{
    sizedAt_ = SDL_GetTicks();
    int width = 0;
    int height = 0;
    SDL_GL_GetDrawableSize(system_->window, &width, &height);
    view_ = viewFor(std::max(1, width), std::max(1, height));
    exposed_ = true;
}

void Window::followMouse(Input& input)
{
    int x = 0;
    int y = 0;
    const bool isHeld = SDL_GetMouseState(&x, &y) != 0;
    if (isHeld)
        return;
    const bool isHere = SDL_GetMouseFocus() == system_->window;
    const Pointer pointer = input.hover(isHere ? std::optional{inColumn(toDesign(float(x), float(y)))} : std::nullopt);
    if (pointer != std::exchange(pointer_, pointer))
        SDL_SetCursor(system_->cursorFor(pointer));
}

void Window::draw(Screen& screen)
{
    renderer_->begin(view_);
    screen.draw(*renderer_);
    renderer_->end();
    SDL_GL_SwapWindow(system_->window);
}

bool Window::savePicture(Screen& screen, const std::filesystem::path& file, int pixelWidth)
{
    View view;
    view.size = screen.size();
    view.width = pixelWidth;
    view.height = int(std::round(float(pixelWidth) * screen.size().height / screen.size().width));
    const PictureBuffer target(view.width, view.height);
    view.framebuffer = target.framebuffer();
    // The first round finds out which pages are needed.
    do {
        renderer_->pages().waitUntilLoaded();
        renderer_->begin(view);
        screen.draw(*renderer_);
        renderer_->end();
    } while (renderer_->pages().isLoading());

    std::vector<std::uint32_t> pixels = target.pixels();
    return savePng(file, view.width, view.height, pixels);
}

float Window::pixelsPerPoint() const
{
    int pixels = 1;
    SDL_GL_GetDrawableSize(system_->window, &pixels, nullptr);
    return float(pixels) / std::max(1.0f, size().width);
}

Vec2 Window::toDesign(float x, float y) const
{
    const float pixels = pixelsPerPoint();
    return {(x * pixels - float(view_.x)) / view_.scale(), ((size().height - y) * pixels - float(view_.y)) / view_.scale()};
}

Vec2 Window::fromDesign(Vec2 point) const
{
    const float pixels = pixelsPerPoint();
    return {(point.x * view_.scale() + float(view_.x)) / pixels, size().height - (point.y * view_.scale() + float(view_.y)) / pixels};
}

// The dark beside the column belongs to its edge: a wheel turns there, and a click closes the window beside which it falls.
Vec2 Window::inColumn(Vec2 point) const
{
    return {std::clamp(point.x, 1.F, view_.size.width - 1), std::clamp(point.y, 1.F, view_.size.height - 1)};
}

// The pointer goes on lying on what it lies on when the window changes under it.
void Window::holdPointer()
{
    int x = 0;
    int y = 0;
    SDL_GetMouseState(&x, &y);
    const Vec2 point = inColumn(toDesign(float(x), float(y)));
    if (SDL_GetMouseFocus() == system_->window)
        heldPointer_ = {point.x / view_.size.width, point.y / view_.size.height};  // the design may become lower
    sizedAt_ = SDL_GetTicks();
}

// The desktop tells the new size before it has moved the window.
void Window::putPointerBack()
{
    constexpr unsigned settled = 150;
    if (!heldPointer_ || SDL_GetTicks() - sizedAt_ < settled)
        return;
    const Vec2 held = *std::exchange(heldPointer_, std::nullopt);
    const Vec2 place = fromDesign({held.x * view_.size.width, held.y * view_.size.height});
    SDL_WarpMouseInWindow(system_->window, int(place.x), int(place.y));
}

void Window::wake()
{
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

void Window::setHidden(bool hidden)
{
    if (hidden != std::exchange(hidden_, hidden))
        hiddenChanged_(hidden);
}

Vec2 Window::fingerPlace(float x, float y) const
{
    return toDesign(x * size().width, y * size().height);
}

void Window::changed(Screen& screen, unsigned how)
{
    switch (how) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        measure();
        screen.resize(view_.size);
        break;
    case SDL_WINDOWEVENT_EXPOSED: exposed_ = true; break;
    case SDL_WINDOWEVENT_MINIMIZED: setHidden(true); break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN: setHidden(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: isLeft_ = false; break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        isLeft_ = true;
        if (TextTarget* const field = screen.input().focused())
            field->endComposing();  // the input method forgets it
        break;
    default: break;
    }
}

void Window::handle(const SDL_Event& event, Screen& screen)
{
    Input& input = screen.input();
    const auto finger = [&] { return int(event.tfinger.fingerId % 1000) + 1; };
    switch (event.type) {
    case SDL_QUIT: wantsToClose_ = true; break;
    case SDL_WINDOWEVENT: changed(screen, event.window.event); break;
    case SDL_APP_WILLENTERBACKGROUND:
        input.cancelTouches();
        setHidden(true);
        break;
    case SDL_APP_DIDENTERFOREGROUND: setHidden(false); break;
    case SDL_FINGERDOWN: input.touchBegan(finger(), fingerPlace(event.tfinger.x, event.tfinger.y)); break;
    case SDL_FINGERMOTION: input.touchMoved(finger(), fingerPlace(event.tfinger.x, event.tfinger.y)); break;
    case SDL_FINGERUP: input.touchEnded(finger(), fingerPlace(event.tfinger.x, event.tfinger.y)); break;
    default: handleMouse(event, input); handleKeys(event, input);
    }
}

void Window::handleMouse(const SDL_Event& event, Input& input)
{
    switch (event.type) {
    case SDL_MOUSEBUTTONDOWN: pressButton(event.button, input); break;
    case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK)
            input.touchMoved(mouse, mousePlace(float(event.motion.x), float(event.motion.y)));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT) {
            input.touchEnded(mouse, mousePlace(float(event.button.x), float(event.button.y)));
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
        input.touchBegan(mouse, met, pixelsPerPoint() / view_.scale());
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

bool Window::handleEvents(Screen& screen, std::chrono::milliseconds wait)
{
    SDL_Event event;
    rememberSize();
    putPointerBack();
    bool any = wait.count() > 0 ? SDL_WaitEventTimeout(&event, int(wait.count())) != 0 : SDL_PollEvent(&event) != 0;
    const bool anything = any;
    for (; any; any = SDL_PollEvent(&event) != 0)
        handle(event, screen);
    followTyping(screen.input());
    return anything;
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

void showFault(const std::string& title, const std::string& text)
{
    // The window's loop, which ended the program at these signals, is over.
    std::signal(SIGINT, SIG_DFL);
    std::signal(SIGTERM, SIG_DFL);
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace engine
