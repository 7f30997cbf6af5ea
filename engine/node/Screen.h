#pragma once

#include "engine/node/Input.h"

namespace engine {

// The whole picture: one tree of nodes, 640 units wide and as high as the window's shape makes it. It works the same
// with a window, with pictures only, and without either.
class Screen {
public:
    static constexpr Size designSize{640, 1136};

    explicit Screen(Size size = designSize);
    ~Screen();
    Screen(const Screen&) = delete;
    Screen& operator=(const Screen&) = delete;

    Node& root() { return *root_; }
    Input& input() { return input_; }
    Size size() const { return size_; }
    void resize(Size size);
    Signal<>& resized() { return resized_; }

    // The scene fills the screen; the one before is removed. Overlays that outlive scenes are children of root().
    Node& enterScene(NodePtr<> scene);
    Node* scene() const { return scene_.get(); }

    // After the events and timers of a frame: places what changed and frees what was removed.
    void endFrame();
    bool needsDrawing() const { return needsDrawing_; }
    void draw(Canvas& canvas);

private:
    Size size_;
    NodePtr<> root_;
    Input input_;
    Signal<> resized_;
    NodeRef<> scene_;
    bool needsDrawing_ = true;
};

Screen& screen();
void useScreen(std::unique_ptr<Screen> replacement);  // a test begins with an empty one

}  // namespace engine
