#pragma once

#include "engine/node/Screen.h"

#include <stdexcept>

namespace engine {

// A finger that finds things by their names: tests, and whoever plays without a display. Names are those of the layouts
// and of list rows, outer ones first: "row_41004/btn_buy". What can't be done throws a PlayError that says why.
class PlayError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

class Play {
public:
    explicit Play(Screen& screen) : screen_(screen) {}

    void tap(std::string_view path);
    void tapAt(Vec2 fromTop);
    void type(std::string_view path, std::string_view text);  // replaces what stands there, and sends it where return does so
    void drag(std::string_view path, Vec2 way);               // {0, -100}: the finger goes 100 up, as on a drawing
    void zoom(std::string_view path, float factor);
    void back() { screen_.input().back(); }

    std::string text(std::string_view path) const;
    bool shows(std::string_view path) const;  // in the tree, visible, and not wholly outside of its lists and the screen
    Node& find(std::string_view path) const;  // a visible one before others

    // The node that a finger would meet now by this name; nothing while it is hidden, disabled or covered, or while its list
    // shows only a part of it. "field_357_*" means any name that begins so, the nearest to the middle of the screen. Whatever
    // belongs to `ignoring` covers nothing.
    Node* reachable(std::string_view path, const Node* ignoring = nullptr) const;
    // Scrolls towards what has this name, also to a row that isn't made yet. False: there is nothing to scroll to.
    bool bringIntoView(std::string_view path);

    // One visible node a line: kind, name, text, then where it stands: left, top, width, height, and whether it takes taps.
    std::string tree() const;

private:
    bool isReachable(const Node& node, const Node* ignoring) const;
    Vec2 reach(Node& node, std::string_view path) const;  // where it can be touched

    Screen& screen_;
};

}  // namespace engine
