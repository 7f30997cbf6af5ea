#pragma once

#include "app/component/Screens.h"
#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Goods in a chest, a package or a wheel. The window may have a button, with a price in gold, and ask for one of its
// goods first.
//
//     openWindow<GoodsWindow>({
//         .title = textOf("box_info"), .sections = {{.goods = goods}}, .act = textOf("get"), .tap = [](int) { fetch(); }});
class GoodsWindow : public WindowBase {
public:
    struct Section {
        std::string title{};
        std::vector<Gain> goods{};
        std::string amount{};  // of its one thing, where luck decides: "5–8"
    };
    struct Param {
        std::string title{};
        std::string picture{};  // of what holds them
        std::string about{};
        std::vector<Section> sections{};
        std::function<std::string()> time{};        // both are asked every second
        std::function<std::int64_t()> price{};
        std::string act{};                          // its button; none if empty
        std::function<void(int chosen)> tap{};      // hears which of the first section's goods, then the window closes...
        std::string done{};                         // ... or stays, and its button says this
        std::string choose{};                       // asks for one of them; said to whoever has chosen none
    };
    explicit GoodsWindow(Param param);

private:
    void addCertain(const Section& section);
    void addSection(const Section& section, bool isChoice);
    void choose(int place);
    bool hasToChoose() const { return !param_.choose.empty() && chosen_ < 0; }
    void act();
    void showNumbers();

    Param param_;
    int chosen_ = -1;
    std::vector<Node*> places_;
    Node* img_chosen = nullptr;
    Node* content = nullptr;
    Node* panel_time = nullptr;
    Label* lab_time = nullptr;
    Button* btn_act = nullptr;
    Button* btn_pay = nullptr;
};
