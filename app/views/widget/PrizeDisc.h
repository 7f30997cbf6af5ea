#pragma once

#include "app/component/Screens.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

#include <functional>
#include <string>
#include <vector>

// A disc with ten prizes under a fixed pointer. It turns while the host draws, and comes to rest with the prize under the
// pointer. The prizes stay upright; those that were won are ticked.
//
//     disc->spin([this] { rest(); });  // when no answer comes
//     disc->stopAt(place, [this] { gains_.end(); });  // when the answer is here
//     disc->rest();                                   // when there was none
class PrizeDisc final : public Node {
public:
    struct Prize {
        Gain gain;
        bool isWon = false;
    };
    PrizeDisc();

    void show(const std::vector<Prize>& prizes);  // question marks where there are none
    void spin(std::function<void()> unanswered);
    void stopAt(std::size_t place, std::function<void()> rested);
    void rest();
    bool isTurning() const { return isTurning_; }

    // The button in its middle.
    void setHub(const std::string& title, Gain price = {});
    Button& hub() { return *btn_hub; }

    std::string_view kind() const override { return "disc"; }

private:
    void turnTo(float degrees);
    void turnOn(int turns);

    std::vector<Node*> places_;
    std::size_t under_ = 0;  // the pointer
    float angle_ = 0;
    bool isTurning_ = false;
    std::function<void()> stop_;  // at the end of this turn
    std::function<void()> unanswered_;
    Node* img_disc = nullptr;
    Node* img_rim = nullptr;
    Button* btn_hub = nullptr;
};
