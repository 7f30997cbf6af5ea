#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "app/views/bag/UseItemCell.h"

#include <functional>
#include <string>

// The one item that something takes: a new name, a recall, a horn. Who owns it uses it; who doesn't buys it, and uses it
// in the same step if the caller can do both at once.
//
//     openWindow<PropWindow>({.item = SpecialItem::TOWN_PORTIAL, .use = [=] { marchMgr.recall(army); }});
class PropWindow final : public WindowBase {
public:
    struct Param {
        int item;
        std::function<void()> use{};        // without it the item is used as from the bag
        std::function<void()> buyAndUse{};  // without it one is bought, and the window offers its use
        std::string title{};
    };
    explicit PropWindow(Param param);

private:
    void refresh();
    void showTime();
    void act();

    Param param_;
    ItemOffer offer_{};
    bool perishes_ = false;
    Listener tick_;
    Node* layout_ = nullptr;
    Label* lab_own = nullptr;
    Label* lab_time = nullptr;
    Label* lab_gold = nullptr;
    Label* lab_buy = nullptr;
    Button* btn_use = nullptr;
    Button* btn_buy_new = nullptr;
};
