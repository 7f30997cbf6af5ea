#pragma once

#include "app/views/Toast/PurpleFlagControllr.h"

#include <functional>
#include <string>

// Something new to wear: a portrait, or a look of the marches. It can be put on at once.
class NewLookWindow : public PurpleFlagControllr {
public:
    struct Look {
        std::string title, text;
        std::string cancel;
        std::function<void()> use;
    };
    explicit NewLookWindow(const Look& look);

    void btnCloseCheck() override { remove(); }

protected:
    Node* panel_look = nullptr;
};

class GetNewheadLayer final : public NewLookWindow {
public:
    explicit GetNewheadLayer(int icon);
    void btnCloseCheck() override;
};

class GetMarchViewLayer final : public NewLookWindow {
public:
    explicit GetMarchViewLayer(int look = 8000, std::function<void(int look)> use = {});
};
