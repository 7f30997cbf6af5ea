/*
 * Opens an SDL window with an OpenGL 3.3 context and a renderer, draws a Screen into it or into a
 * picture file, and passes SDL's events on to the screen's input. handleEvents() drains the queue
 * through handle(), which sorts events into window changes, touches, mouse and keys. Three
 * measures meet here: window points, the pixels of the drawable, and design units, whose y runs
 * upwards. measure() works out view_ anew when the size changes, and toDesign() and fromDesign()
 * convert by it. Changes of size also restart the clock sizedAt_, on which rememberSize() and
 * putPointerBack() wait.
 */
#include "engine/graphics/Window.h"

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

[[noreturn]] void fail(const std::string& what)
{
    // SDL keeps only its latest message, so call this straight after the call that failed.
    throw std::runtime_error(what + ": " + SDL_GetError());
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
    // On 1920 by 1040 usable points 960 remain in height, so the shape of 640 by 1136 is scaled by
    // 0.845 to about 541 by 960.
    const float scale = std::min(most.width / whole.width, most.height / whole.height);
    // A wish that fits is kept as it is, and a larger one shrinks in proportion. Without a wish
    // the shape grows or shrinks until it fills the room.
    return wanted.width > 0 && scale >= 1 ? wanted : Size{whole.width * scale, whole.height * scale};
}

}  // namespace

struct Window::System {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    std::map<Pointer, SDL_Cursor*> cursors;

    SDL_Cursor* cursorFor(Pointer pointer)
    {
        // A reference into the map, so the cursor made below is kept there and made only once.
        SDL_Cursor*& cursor = cursors[pointer];
        if (!cursor)
            cursor = SDL_CreateSystemCursor(pointer == Pointer::Hand   ? SDL_SYSTEM_CURSOR_HAND
                                            : pointer == Pointer::Text ? SDL_SYSTEM_CURSOR_IBEAM
                                                                       : SDL_SYSTEM_CURSOR_ARROW);
        return cursor;
    }
    // This also runs when Window's constructor throws halfway, hence the tests for null. The
    // context goes before the window it was made for.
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
    // 1080 by 1920 pixels give a height of 1138 and no border. 1920 by 1080 would give 360, which
    // is raised to 960: the scale is then 1.125, and the column is 720 pixels wide with 600 free
    // on either side. The width must not be 0; measure() passes at least 1.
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
    // The driver is chosen when the video system starts, so the hint has to be set before that.
    if (!visible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // Fingers and mouse are handled separately, and a tap that also came as a click would count
    // twice.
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
    // Being static, this runs for the first window only, and later ones reuse its result.
    static const int driver = SDL_GL_LoadLibrary(nullptr);
    if (driver != 0)
        fail("no OpenGL");
    system_ = std::make_unique<System>();
    // These attributes count only for windows and contexts created after them.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);

    // Pictures are drawn into a PictureBuffer of their own size, so the hidden window can be tiny.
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
    // Matches typing_, which starts as false; followTyping() turns text input on when it is
    // wanted.
    SDL_StopTextInput();
    // Creating the context has also made it current, which the renderer relies on.
    renderer_ = std::make_unique<Renderer>(atlas);
    if (visible)
        measure();
    normalSize_ = wanted.width > 0 ? wanted : size;  // on a larger display it will be as large again
    // The size it really got, while normalSize_ may hold a larger wish. rememberSize() replaces
    // the wish only once the window differs from this.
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
    // The longer side fills the icon and the shorter is centred: 200 by 100 is scaled by 0.32 to
    // 64 by 32, with 16 rows free above and below.
    const float scale = side / std::max(frame.size.width, frame.size.height);
    const PictureBuffer target(side, side);
    const View view{.size = {side, side}, .width = side, .height = side, .framebuffer = target.framebuffer()};
    const Vec2 corner{(side - frame.size.width * scale) / 2, (side - frame.size.height * scale) / 2};
    // Drawing may ask for pages that are not loaded yet, so it is repeated until a round leaves
    // none loading.
    do {
        renderer_->pages().waitUntilLoaded();
        renderer_->begin(view);
        renderer_->picture(frame, {0, 0, frame.size.width, frame.size.height}, {.transform = {scale, 0, 0, scale, corner.x, corner.y}});
        renderer_->end();
    } while (renderer_->pages().isLoading());
    std::vector<std::uint32_t> pixels = target.pixels();
    // The surface only points at `pixels` and doesn't copy them, so the vector has to outlive it.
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
    // While the window fills the display, this tells the state it will return to.
    return flags & SDL_WINDOW_FULLSCREEN ? wasMaximised_ : flags & SDL_WINDOW_MAXIMIZED;
}

void Window::maximise()
{
    SDL_MaximizeWindow(system_->window);
}

void Window::fillDisplay()
{
    const bool isFull = SDL_GetWindowFlags(system_->window) & SDL_WINDOW_FULLSCREEN;
    // Noted before the switch, for afterwards isMaximised() would only return this same variable.
    if (!isFull)
        wasMaximised_ = isMaximised();
    // Must come before the switch, while view_ still fits what lies under the pointer.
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
    // If a size of 1920 by 1080 comes first and the maximised flag 100 ms later, the 500 ms are
    // not over yet and the flag then stops it from being remembered. The unsigned difference stays
    // right when the tick counter wraps round.
    if (!(SDL_GetWindowFlags(system_->window) & filled) && SDL_GetTicks() - sizedAt_ > settled && size() != knownSize_)
        normalSize_ = knownSize_ = size();
}

void Window::measure()
{
    sizedAt_ = SDL_GetTicks();
    int width = 0;
    int height = 0;
    // On a dense display this is more than the window's size in points. The view counts in these
    // pixels.
    SDL_GL_GetDrawableSize(system_->window, &width, &height);
    view_ = viewFor(std::max(1, width), std::max(1, height));
    exposed_ = true;
}

void Window::followMouse(Input& input)
{
    int x = 0;
    int y = 0;
    const bool isHeld = SDL_GetMouseState(&x, &y) != 0;
    // While a button is down, the pointer stays as it was.
    if (isHeld)
        return;
    const bool isHere = SDL_GetMouseFocus() == system_->window;
    // Over another window the input is told that the mouse is nowhere, so nothing goes on being
    // hovered.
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
    // The height follows the screen's shape: 320 pixels of width make 568 for a design of 640 by
    // 1136.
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
    // 1280 pixels across 640 points make 2. The lower bound avoids dividing by zero.
    return float(pixels) / std::max(1.0f, size().width);
}

Vec2 Window::toDesign(float x, float y) const
{
    const float pixels = pixelsPerPoint();
    // SDL counts y from the top and the design from the bottom, so y is turned over first. With
    // borders of 600 pixels, a scale of 1.125 and one pixel per point, the bottom centre (960,
    // 1080) of a 1920 by 1080 window becomes (320, 0).
    return {(x * pixels - float(view_.x)) / view_.scale(), ((size().height - y) * pixels - float(view_.y)) / view_.scale()};
}

Vec2 Window::fromDesign(Vec2 point) const
{
    const float pixels = pixelsPerPoint();
    // The reverse of toDesign(), step by step; change both together.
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
    // Kept as a share of the design's size.
    if (SDL_GetMouseFocus() == system_->window)
        heldPointer_ = {point.x / view_.size.width, point.y / view_.size.height};  // the design may become lower
    // Starts the wait in putPointerBack() now, even if the new size is reported only later.
    sizedAt_ = SDL_GetTicks();
}

// The desktop tells the new size before it has moved the window.
void Window::putPointerBack()
{
    constexpr unsigned settled = 150;
    // Each further change of size starts the 150 ms again, so the pointer is moved only once the
    // window has come to rest.
    if (!heldPointer_ || SDL_GetTicks() - sizedAt_ < settled)
        return;
    // Emptied as it is read, so the pointer is moved once and is then free again.
    const Vec2 held = *std::exchange(heldPointer_, std::nullopt);
    const Vec2 place = fromDesign({held.x * view_.size.width, held.y * view_.size.height});
    SDL_WarpMouseInWindow(system_->window, int(place.x), int(place.y));
}

void Window::wake()
{
    // The event carries nothing, and handle() passes over it; its arrival alone ends the wait. SDL
    // allows pushing from any thread.
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

void Window::setHidden(bool hidden)
{
    // SDL may report both restored and shown, but the callback hears only real changes. hidden_ is
    // already new when it runs.
    if (hidden != std::exchange(hidden_, hidden))
        hiddenChanged_(hidden);
}

Vec2 Window::fingerPlace(float x, float y) const
{
    // SDL gives a finger's place as a share from 0 to 1 of the window, so it is turned into points
    // first.
    return toDesign(x * size().width, y * size().height);
}

void Window::changed(Screen& screen, unsigned how)
{
    switch (how) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        // Comes before resize(), which needs the new view_.size.
        measure();
        screen.resize(view_.size);
        break;
    case SDL_WINDOWEVENT_EXPOSED: exposed_ = true; break;
    case SDL_WINDOWEVENT_MINIMIZED: setHidden(true); break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN: setHidden(false); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: isLeft_ = false; break;
    case SDL_WINDOWEVENT_FOCUS_LOST:
        // From here on handleKeys() drops typed text until the focus comes back.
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
    // Turns SDL's 64-bit id into a small number from 1 up: 2005 becomes 6. Down, motion and up of
    // one finger have to give the same number.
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
    // Each of the two ignores events that are not its own, so both can be asked.
    default: handleMouse(event, input); handleKeys(event, input);
    }
}

bool Window::handleEvents(Screen& screen, std::chrono::milliseconds wait)
{
    SDL_Event event;
    // These two act on time that has passed, not on an event, so they need this method to be
    // called regularly, even when nothing comes in.
    rememberSize();
    putPointerBack();
    // Only the first event is waited for; the loop below then takes whatever else is queued
    // without waiting.
    bool any = wait.count() > 0 ? SDL_WaitEventTimeout(&event, int(wait.count())) != 0 : SDL_PollEvent(&event) != 0;
    const bool anything = any;
    for (; any; any = SDL_PollEvent(&event) != 0)
        handle(event, screen);
    // Comes after all events, as any of them may have moved the focus or the field, and also runs
    // when there were none.
    followTyping(screen.input());
    return anything;
}

void showFault(const std::string& title, const std::string& text)
{
    // The window's loop, which ended the program at these signals, is over.
    std::signal(SIGINT, SIG_DFL);
    // The message box blocks until it is closed; with the default handling, these signals can
    // still end the program meanwhile.
    std::signal(SIGTERM, SIG_DFL);
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace engine
