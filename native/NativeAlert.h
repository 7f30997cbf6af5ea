#pragma once

#include <functional>
#include <string>
#include <vector>

// A notice that the system shows over the game.
class NativeAlert {
public:
    virtual ~NativeAlert() = default;
    virtual void show(const std::string& title, const std::string& text, const std::vector<std::string>& buttons, std::function<void()> closed);
};

NativeAlert& nativeAlert();
void useNativeAlert(NativeAlert* alert);  // nullptr: the one that only logs
