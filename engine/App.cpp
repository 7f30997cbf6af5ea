/*
 * Runs the program as a loop that waits in the window's event handling until a frame is due, then
 * moves the scheduler and the screen on, and draws if something changed. untilNextFrame() works
 * out the wait from the last frame, the state of rest and the next timer; frame() leaves behind
 * the times and flags that the next wait depends on.
 */
#include "engine/App.h"

#include "engine/Preferences.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "engine/graphics/Atlas.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Window.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"
#include "engine/sound/Speaker.h"
#include "engine/text/ShapedText.h"

#include <algorithm>

namespace engine {
namespace {

constexpr Duration shortestFrame = std::chrono::microseconds{16'600};
constexpr Duration calmFrame = std::chrono::milliseconds{33};  // while nothing visible changes
constexpr Duration hiddenFrame = std::chrono::milliseconds{250};
constexpr Duration restingFrame = std::chrono::microseconds{66'600};  // of a scene that nobody touches
constexpr Duration stillPicture = std::chrono::seconds{10};  // where nothing but a few numbers changes
constexpr Duration longestSleep = std::chrono::seconds{10};

}  // namespace

App::App(Display display, std::string title, std::string_view icon)
    : title_(std::move(title)), atlas_(std::make_unique<Atlas>(projectFile("build/art"))), typesetter_(std::make_unique<Typesetter>())
{
    usePictures(atlas_.get());
    useTextShaper(typesetter_.get());
    if (display == Display::None)
        return;
    const Size size{float(preferences().number("window_width")), float(preferences().number("window_height"))};
    window_ = std::make_unique<Window>(Window::Kind::Visible, *atlas_, title_, size);
    if (!icon.empty())
        window_->setIcon(icon);
    if (preferences().number("window_maximised") != 0)
        window_->maximise();
    screen().resize(window_->designSize());
    scheduler().whenPosted(Window::wake);
    speaker().enable();
}

// Pictures and shaper are known elsewhere by plain pointers, so they are taken back before the
// members go. The window was given *atlas_ and is declared after it, so it is destroyed first.
App::~App()
{
    scheduler().whenPosted({});
    usePictures(nullptr);
    useTextShaper(nullptr);
}

// With Display::None the window is made here, at the first call, and kept for later pictures.
Window& App::window()
{
    if (!window_)
        window_ = std::make_unique<Window>(Window::Kind::PicturesOnly, *atlas_, title_);
    return *window_;
}

bool App::savePicture(const std::filesystem::path& file, int pixelWidth)
{
    screen().endFrame();
    return window().savePicture(screen(), file, pixelWidth);
}

void App::run()
{
    begin_ = scheduler().now();
    while (!quitting_) {
        // Rounded up, so that 0.4 ms becomes a wait of 1 ms and not a pass without any.
        const auto wait = std::chrono::ceil<std::chrono::milliseconds>(untilNextFrame());
        // Collects over several passes, because input may end the wait before the frame is due;
        // frame() clears it.
        somethingCame_ |= window_->handleEvents(screen(), wait);
        speaker().pause(window_->isHidden());
        if (untilNextFrame() <= Duration::zero())
            frame();
        if (window_->takeWantsToClose())
            quit();
    }
    preferences().set("window_width", double(window_->normalSize().width));
    preferences().set("window_height", double(window_->normalSize().height));
    preferences().set("window_maximised", double(window_->isMaximised()));
}

// What comes in between two frames waits for the next one: a mouse reports a thousand times a second.
Duration App::untilNextFrame() const
{
    const Duration now = scheduler().now();
    const bool isBusy = hasDrawn_ || somethingCame_;
    const Duration pace =
        window_->isHidden()              ? hiddenFrame
        : rest() == Rest::None           ? (isBusy ? shortestFrame : calmFrame)
        : rest() == Rest::Calm || isBusy ? restingFrame
                                         : hiddenFrame;
    const Duration earliest = lastFrame_ + pace;
    // With nothing to do the loop still wakes after ten seconds. A timer can shorten that, but not
    // below the pace: due 10 ms after the last frame at a pace of 33 ms, it waits for the 33.
    Duration next = now + longestSleep;
    if (somethingCame_ || scheduler().needsFrames())
        next = earliest;
    else if (const auto timer = scheduler().nextTimer())
        next = std::min(next, std::max(*timer, earliest));
    return std::max(next - now, Duration::zero());
}

void App::frame()
{
    lastFrame_ = scheduler().now();
    // Before anybody has touched the screen, rest is counted from the start of run().
    updateRest(lastFrame_ - std::max(screen().input().lastUse(), begin_));
    somethingCame_ = false;
    scheduler().update();
    screen().endFrame();
    window_->followMouse(screen().input());
    const bool asked = takeRedrawRequest() || window_->takeExposed();
    // In a still scene a change that nobody asked to have drawn is held back: last drawn at 5 s,
    // it waits at 12 s and may be drawn from 15 s on.
    const bool mayWait = rest() == Rest::Still && !asked && lastFrame_ - lastDrawn_ < stillPicture;
    hasDrawn_ = (asked || screen().needsDrawing()) && !mayWait && !window_->isHidden();
    if (!hasDrawn_)
        return;
    lastDrawn_ = lastFrame_;
    window_->draw(screen());
}

}  // namespace engine
