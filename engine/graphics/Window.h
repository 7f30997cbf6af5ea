#pragma once

#include "engine/graphics/Renderer.h"

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>

struct SDL_MouseButtonEvent;
union SDL_Event;

namespace engine {

class Input;
class Screen;
class TextTarget;
enum class Pointer : std::uint8_t;

// A window with its OpenGL context and renderer; or the same without anything to see, which needs no display and only
// serves to take pictures. It brings touches, keys and text to the screen.
class Window {
public:
    enum class Kind { Visible, PicturesOnly };

    // Without a wish it is as large as the display allows.
    Window(Kind kind, Atlas& atlas, const std::string& title, Size wanted = {});
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    void setIcon(std::string_view picture);
    Size size() const;  // in the display's own points
    // Whether it fills the display, and how large it is when it doesn't.
    bool isMaximised() const;
    void maximise();
    Size normalSize() const { return normalSize_; }
    void comeToFront();
    // The design's size as the window's shape makes it: 640 wide and at least 960 high.
    Size designSize() const { return view_.size; }
    void followMouse(Input& input);  // what lies under it may change while it rests
    void draw(Screen& screen);
    // Waits until every picture is there, so that none is missing in the file.
    bool savePicture(Screen& screen, const std::filesystem::path& file, int pixelWidth);

    // Handles what has come in, or waits for something to come in: was there anything? wake() ends the wait from any
    // thread.
    bool handleEvents(Screen& screen, std::chrono::milliseconds wait);
    static void wake();
    bool takeWantsToClose() { return std::exchange(wantsToClose_, false); }
    bool takeExposed() { return std::exchange(exposed_, false); }
    bool isHidden() const { return hidden_; }  // minimised or in the background: nothing need be drawn
    void whenHidden(std::function<void(bool hidden)> call) { hiddenChanged_ = std::move(call); }

    Renderer& renderer() { return *renderer_; }

private:
    struct System;

    void measure();
    Vec2 toDesign(float x, float y) const;
    Vec2 fromDesign(Vec2 point) const;
    Vec2 inColumn(Vec2 point) const;
    Vec2 mousePlace(float x, float y) const { return toDesign(x, y) - besideColumn_; }
    void holdPointer();
    void putPointerBack();
    float pixelsPerPoint() const;
    void followTyping(Input& input);
    Vec2 fingerPlace(float x, float y) const;  // from parts of the window
    void handle(const SDL_Event& event, Screen& screen);
    void handleMouse(const SDL_Event& event, Input& input);
    void pressButton(const SDL_MouseButtonEvent& press, Input& input);
    void handleKeys(const SDL_Event& event, Input& input);
    void changed(Screen& screen, unsigned how);
    void setHidden(bool hidden);
    void fillDisplay();  // or no longer
    void rememberSize();

    std::unique_ptr<System> system_;
    std::unique_ptr<Renderer> renderer_;
    View view_;
    std::function<void(bool)> hiddenChanged_ = [](bool) {};
    bool wantsToClose_ = false;
    bool exposed_ = true;
    bool hidden_ = false;
    bool typing_ = false;
    Pointer pointer_{};
    bool givesOrder_ = false;  // by the last key, such as Ctrl+C: it writes no letter
    bool isLeft_ = false;      // for another program's window
    Vec2 besideColumn_;        // where the mouse's button went down
    std::optional<Vec2> heldPointer_;
    const TextTarget* field_ = nullptr;  // only to compare
    Rect typingArea_;
    Size normalSize_;
    Size knownSize_;
    unsigned sizedAt_ = 0;  // milliseconds
    bool wasMaximised_ = false;  // when it began to fill the display
};

// The part of a window of this many pixels in which the design is drawn, centred.
View viewFor(int pixelWidth, int pixelHeight);

// Where there is no window yet, or none any more: for what ends the program.
void showFault(const std::string& title, const std::string& text);

}  // namespace engine
