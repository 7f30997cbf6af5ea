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
    void type(std::string_view path, std::string_view text);  // replaces what stands there, then presses return
    void drag(std::string_view path, Vec2 way);               // {0, -100}: the finger goes 100 up, as on a drawing
    void zoom(std::string_view path, float factor);
    void back() { screen_.input().back(); }

    std::string text(std::string_view path) const;
    bool shows(std::string_view path) const;  // in the tree, visible, and not wholly outside of its lists and the screen
    Node& find(std::string_view path) const;  // a visible one before others

    // One visible node a line: kind, name, text, then where it stands: left, top, width, height, and whether it takes taps.
    std::string tree() const;

private:
    Vec2 reach(Node& node, std::string_view path) const;  // where it can be touched

    Screen& screen_;
};

}  // namespace engine
