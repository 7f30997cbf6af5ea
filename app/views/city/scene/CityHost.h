#pragma once

#include "engine/node/Node.h"

#include <functional>
#include <memory>
#include <string_view>

class UIViewController;

// The city's host is the layer that it fills: the main screen, or the stage of the opening movie.
class CityHost {
public:
    virtual ~CityHost() = default;

    // Empties the stack of screens and opens this one.
    virtual void initNavigationController(std::string_view screen) = 0;  // a listed one; an open one stays as it is
    virtual void initNavigationController(engine::NodePtr<UIViewController> screen) = 0;

    // A window that nobody has asked for: it waits until no other is open.
    virtual void popUp(std::function<engine::NodePtr<>()> make) = 0;

    // Lies over the city and over the buttons on it. Nothing in a film, where nobody touches anything.
    virtual engine::Node* overCity() { return nullptr; }

    virtual bool isMovie() const { return false; }  // then there are no monsters, and nobody is led

    bool sunmove = false;  // a drag turns the rays of the sun
};
