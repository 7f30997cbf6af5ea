#pragma once

#include "app/controllers/base/Horizon.h"
#include "app/controllers/base/UIViewController.h"

#include <string>
#include <string_view>

// A screen on the common ground; what its class adds lies above that. Its layouts cover the whole screen, and the title
// bar lies over their upper 104.
class SimpleControllerBase : public UIViewController {
public:
    SimpleControllerBase();

protected:
    // The place that closes a short page, such as "place_market". A page that names none has none.
    void setHorizon(std::string_view picture);
    void settled() override;

    Node* img_top_banner = nullptr;  // just below the title bar

private:
    Horizon horizon_{*this};
};

// The look knows one ground, and every screen covers the display.
using SimpleControllerBasebrown = SimpleControllerBase;

// The same with a round picture and what the screen is about below the title bar.
class CommonController : public SimpleControllerBase {
public:
    explicit CommonController(std::string_view img);

    void setDescription(const std::string& text);
};
