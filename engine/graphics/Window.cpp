#include "engine/graphics/Window.h"

#include "engine/graphics/PictureBuffer.h"
#include "engine/graphics/PngFile.h"
#include "engine/node/Screen.h"

#include <SDL.h>
#include <algorithm>
#include <cmath>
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

std::optional<Key> keyOf(SDL_Keycode code)
{
    switch (code) {
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
        return Key::Return;
    case SDLK_BACKSPACE:
        return Key::Backspace;
    case SDLK_DELETE:
        return Key::Delete;
    case SDLK_LEFT:
        return Key::Left;
    case SDLK_RIGHT:
        return Key::Right;
    case SDLK_HOME:
        return Key::Home;
    case SDLK_END:
        return Key::End;
    default:
        return std::nullopt;
    }
}

void pasteInto(Input& input)
{
    char* text = SDL_GetClipboardText();
    input.typed(text);
    SDL_free(text);
}

void pressKey(Input& input, const SDL_Keysym& key)
{
    if (key.sym == SDLK_ESCAPE || key.sym == SDLK_AC_BACK)
        input.focused() ? input.focus(nullptr) : input.back();  // writing ends before its window closes
    else if (const auto known = keyOf(key.sym))
        input.keyPressed(*known);
    else if (key.sym == SDLK_v && (key.mod & KMOD_CTRL))
        pasteInto(input);
}

}  // namespace

struct Window::System {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;

    ~System()
    {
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

Window::Window(Kind kind, Atlas& atlas, const std::string& title)
{
    const bool visible = kind == Kind::Visible;
    if (!visible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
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

    int width = visible ? 640 : 16;
    int height = visible ? 1136 : 16;
    SDL_Rect room{};
    if (visible && SDL_GetDisplayUsableBounds(0, &room) == 0 && room.h > 0 && room.h < height + 40) {
        height = std::max(480, room.h - 40);
        width = height * 640 / 1136;
    }
    const auto flags = Uint32(SDL_WINDOW_OPENGL) |
                       (visible ? SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI : SDL_WINDOW_HIDDEN);
    system_->window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    if (!system_->window)
        fail("no window");
    system_->context = SDL_GL_CreateContext(system_->window);
    if (!system_->context)
        fail("no OpenGL 3.3");
    SDL_GL_SetSwapInterval(1);
    SDL_StopTextInput();
    renderer_ = std::make_unique<Renderer>(atlas);
    if (visible)
        measure();
}

Window::~Window()
{
    renderer_.reset();  // needs the context
}

void Window::measure()
{
    int width = 0;
    int height = 0;
    SDL_GL_GetDrawableSize(system_->window, &width, &height);
    view_ = viewFor(std::max(1, width), std::max(1, height));
    exposed_ = true;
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

Vec2 Window::toDesign(float x, float y) const
{
    int width = 1;
    int height = 1;
    SDL_GetWindowSize(system_->window, &width, &height);
    int pixelWidth = 1;
    int pixelHeight = 1;
    SDL_GL_GetDrawableSize(system_->window, &pixelWidth, &pixelHeight);
    const float pixels = float(pixelWidth) / float(std::max(1, width));
    return {(x * pixels - float(view_.x)) / view_.scale(), (float(pixelHeight) - y * pixels - float(view_.y)) / view_.scale()};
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
    int width = 1;
    int height = 1;
    SDL_GetWindowSize(system_->window, &width, &height);
    return toDesign(x * float(width), y * float(height));
}

void Window::changed(Screen& screen, unsigned how)
{
    switch (how) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        measure();
        screen.resize(view_.size);
        break;
    case SDL_WINDOWEVENT_EXPOSED:
        exposed_ = true;
        break;
    case SDL_WINDOWEVENT_MINIMIZED:
        setHidden(true);
        break;
    case SDL_WINDOWEVENT_RESTORED:
    case SDL_WINDOWEVENT_SHOWN:
        setHidden(false);
        break;
    default:
        break;
    }
}

void Window::handle(const SDL_Event& event, Screen& screen)
{
    Input& input = screen.input();
    const auto finger = [&] { return int(event.tfinger.fingerId % 1000) + 1; };
    switch (event.type) {
    case SDL_QUIT:
        wantsToClose_ = true;
        break;
    case SDL_WINDOWEVENT:
        changed(screen, event.window.event);
        break;
    case SDL_APP_WILLENTERBACKGROUND:
        input.cancelTouches();
        setHidden(true);
        break;
    case SDL_APP_DIDENTERFOREGROUND:
        setHidden(false);
        break;
    case SDL_MOUSEBUTTONDOWN:
        if (event.button.button == SDL_BUTTON_LEFT)
            input.touchBegan(mouse, toDesign(float(event.button.x), float(event.button.y)));
        break;
    case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK)
            input.touchMoved(mouse, toDesign(float(event.motion.x), float(event.motion.y)));
        break;
    case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
            input.touchEnded(mouse, toDesign(float(event.button.x), float(event.button.y)));
        break;
    case SDL_MOUSEWHEEL: {
        int x = 0;
        int y = 0;
        SDL_GetMouseState(&x, &y);
        input.wheelTurned(toDesign(float(x), float(y)), event.wheel.preciseY);
        break;
    }
    case SDL_FINGERDOWN:
        input.touchBegan(finger(), fingerPlace(event.tfinger.x, event.tfinger.y));
        break;
    case SDL_FINGERMOTION:
        input.touchMoved(finger(), fingerPlace(event.tfinger.x, event.tfinger.y));
        break;
    case SDL_FINGERUP:
        input.touchEnded(finger(), fingerPlace(event.tfinger.x, event.tfinger.y));
        break;
    case SDL_TEXTINPUT:
        input.typed(event.text.text);
        break;
    case SDL_KEYDOWN:
        pressKey(input, event.key.keysym);
        break;
    default:
        break;
    }
}

bool Window::handleEvents(Screen& screen, std::chrono::milliseconds wait)
{
    SDL_Event event;
    bool any = wait.count() > 0 ? SDL_WaitEventTimeout(&event, int(wait.count())) != 0 : SDL_PollEvent(&event) != 0;
    const bool anything = any;
    for (; any; any = SDL_PollEvent(&event) != 0)
        handle(event, screen);
    // The keyboard of a phone comes and goes with the text field.
    if (const bool typing = screen.input().focused() != nullptr; typing != typing_) {
        typing_ = typing;
        typing ? SDL_StartTextInput() : SDL_StopTextInput();
    }
    return anything;
}

}  // namespace engine
