#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/widget/PrizeDisc.h"
#include "engine/widget/Button.h"

#include <vector>

// The goblin's wheel: ten prizes under the pointer, none of which comes twice. Below it run the strips of all wheels while
// another one is drawn.
class WheelController final : public SimpleControllerBase {
public:
    WheelController();

    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;  // every wheel with its prizes

private:
    void showTime();
    void push();
    void turned(std::size_t place);
    void drawAnother();
    void takeAll();
    void runStrips(int target);
    void showStrips(int middle);
    void passOn();
    void fitStrips();
    void rest();

    PrizeDisc* disc = nullptr;
    Node* strips = nullptr;
    std::vector<Node*> strips_;
    int shown_ = 0;  // the wheel in the middle strip
    bool isDrawing_ = false;
    Listener running_;
    Listener gains_;  // nobody hears of the prize before the disc rests
    Label* lab_time = nullptr;
    Label* lab_points = nullptr;
    Label* lab_left = nullptr;
    Button* btn_select = nullptr;
    Button* btn_right = nullptr;
};
