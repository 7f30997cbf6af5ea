#pragma once

#include "engine/base/Clock.h"

#include <filesystem>
#include <memory>
#include <string>

namespace engine {

class Atlas;
class Typesetter;
class Window;

// The running program: pictures and texts, the window, and the loop of frames. A frame is drawn only when something
// visible changed, and between two of them the program sleeps.
//
// Without a window everything works the same, time is moved by whoever plays, and pictures are taken on request.
class App {
public:
    enum class Display { Window, None };

    // The window bears this picture as its icon, and opens as large as it was when the program ended.
    App(Display display, std::string title, std::string_view icon = {});
    ~App();
    App(const App&) = delete;
    App& operator=(const App&) = delete;

    void run();  // until quit() or until the window is closed
    void quit() { quitting_ = true; }

    // The screen as it is now. The first one without a window takes a quarter of a second.
    bool savePicture(const std::filesystem::path& file, int pixelWidth = 640);

    Atlas& atlas() { return *atlas_; }
    Window& window();

private:
    Duration untilNextFrame() const;
    void frame();

    std::string title_;
    std::unique_ptr<Atlas> atlas_;
    std::unique_ptr<Typesetter> typesetter_;
    std::unique_ptr<Window> window_;
    Duration begin_{};
    Duration lastFrame_{};
    Duration lastDrawn_{};
    bool somethingCame_ = true;
    bool hasDrawn_ = false;  // in the last frame
    bool quitting_ = false;
};

}  // namespace engine
