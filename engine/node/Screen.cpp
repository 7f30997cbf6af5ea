/*
 * Holds the tree of nodes and hands out the one current screen. In each frame endFrame() settles
 * the tree, frees removed nodes and notes whether something visible changed; draw() settles once
 * more, clears that note and paints.
 */
#include "engine/node/Screen.h"

namespace engine {

Screen::Screen(Size size) : size_(size), root_(std::make_unique<Node>()), input_(*root_)
{
    root_->setName("screen");
    root_->setSize(size);
    root_->enter();
}

Screen::~Screen()
{
    // Focus is let go while the tree still stands; nodes that were removed are freed last.
    input_.focus(nullptr);
    root_.reset();
    buryRemovedNodes();
}

void Screen::resize(Size size)
{
    if (size == size_)
        return;
    size_ = size;
    root_->setSize(size);
    resized_.dispatch();
}

Node& Screen::enterScene(NodePtr<> scene)
{
    if (scene_)
        scene_->remove();
    scene->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& entered = *scene;
    scene_ = NodeRef<>(entered);
    return root_->addChild(std::move(scene));
}

void Screen::endFrame()
{
    root_->settle();
    buryRemovedNodes();
    // The call stands before || so that it can't be skipped, and a change not yet drawn stays
    // noted until draw().
    needsDrawing_ = takeVisibleChange() || needsDrawing_;
}

void Screen::draw(Canvas& canvas)
{
    root_->settle();
    needsDrawing_ = false;
    root_->paint(canvas, Paint{});
}

static std::unique_ptr<Screen>& current()
{
    static std::unique_ptr<Screen> screen;
    return screen;
}

Screen& screen()
{
    if (!current())
        current() = std::make_unique<Screen>();
    return *current();
}

void useScreen(std::unique_ptr<Screen> replacement)
{
    if (current())
        current()->root().removeChildren();  // while there is still a screen that they may ask for
    current() = std::move(replacement);
}

Input& input()
{
    return screen().input();
}

}  // namespace engine
