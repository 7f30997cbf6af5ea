#pragma once

#include "app/views/widget/NumJump.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/using.h"

#include <functional>
#include <string>

class UINavigationController;
class UIViewController;

// The title bar above every screen: back, what the screen puts beside it, title, and the player's gold.
class TopLayer final : public Node {
public:
    explicit TopLayer(UINavigationController& navigation);
    void onEnter() override;

    void setTitle(const std::string& title);
    void showButtonsFor(const UIViewController* top);
    void backButtonCallback();

    Button* btn_return = nullptr;
    Button* btn_info = nullptr;

private:
    void placeTitle();
    void closeAll();
    void btnInfoCallback();
    void btnOptionCallback();
    void showGoldAction();

    UINavigationController& navigation_;
    Button* btn_close = nullptr;
    Button* btn_option = nullptr;
    Button* btn_recharge = nullptr;
    Node* panel_gold = nullptr;
    Label* lab_title = nullptr;
    NumJump* lab_gold = nullptr;
    Image* img_gold = nullptr;
};
