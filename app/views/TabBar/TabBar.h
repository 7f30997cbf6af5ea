#pragma once

#include "app/controllers/base/TitleBar.h"
#include "engine/widget/Button.h"
#include "engine/using.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A kind of tab bar: what makes one different from another.
struct TabBarKind {
    std::vector<int> tags;          // of its tabs; screens know the tabs by them
    bool drawsSelection = false;    // else the screen calls selectBtn when it really shows another page
    bool keepsListener = false;     // setTitle may come again for the titles alone
    int otherTab = 0;               // opened for a number that the bar doesn't have
    std::vector<std::string_view> pictures{};  // above the titles
};

// A row of tabs above what they open. The bar shows which one is open; the screen changes its content.
//
//     auto& tabs = add<TabBarThreeBtnLayer>();  // below the title bar, as long as nobody places it
//     tabs.setTitle({textOf("tab_army"), textOf("tab_traps"), textOf("tab_wall")}, [&](int tag) {
//         tabs.selectBtn(tag + 1);
//         showPage(tag);
//     });
class TabBar : public Node {
public:
    using Chosen = std::function<void(int tag)>;
    static constexpr float below = belowTitleBar + 66 - 4;  // its place on the screen, and their lower edge

    explicit TabBar(TabBarKind kind);

    void setTitle(const std::vector<std::string>& titles, Chosen listener = {});
    void selectBtn(int number);                       // from 1
    enum How : std::uint8_t { AsTapped, Quietly };
    virtual void switchTab(int tag, How how = AsTapped);  // quietly: the screen isn't told
    void setNotice(int number, int count);            // in a badge; none for 0
    void setOpenState(const std::vector<bool>& open); // tabs that aren't open yet say so
    Button& btn(int number) const { return *buttons_.at(number - 1); }

protected:
    void choose(int number);
    virtual void tell(int number);

private:
    TabBarKind kind_;
    std::vector<Button*> buttons_;
    Chosen listener_;
};

// Two tabs draw their selection themselves. Each side may have a listener of its own, which hears first.
class TabBarTwoBtnLayer final : public TabBar {
public:
    explicit TabBarTwoBtnLayer(int tab = 1);

    void clickLeftBtn() { choose(1); }
    void clickRightBtn() { choose(2); }
    void switchTab(int tag, How how = AsTapped) override;
    void setLeftBtnListener(Chosen listener) { sides_[0] = std::move(listener); }
    void setRightBtnListener(Chosen listener) { sides_[1] = std::move(listener); }
    void setNoticeLeft(int count) { setNotice(1, count); }
    void setNoticeRight(int count) { setNotice(2, count); }

    Button* btn_left = nullptr;
    Button* btn_right = nullptr;

private:
    void tell(int number) override;

    Chosen sides_[2];
};

struct TabBarThreeBtnLayer final : TabBar {
    TabBarThreeBtnLayer() : TabBar({.tags = {0, 1, 2}, .otherTab = 3}) {}
};
struct TabBarFourBtnNewLayer final : TabBar {
    TabBarFourBtnNewLayer() : TabBar({.tags = {0, 1, 2, 3}, .keepsListener = true}) {}
};
struct TabBarFourBtnForMarch final : TabBar {
    TabBarFourBtnForMarch() : TabBar({.tags = {0, 1, 2, 3}, .keepsListener = true}) {}
};
struct TabBarFourMailBtnLayer final : TabBar {
    TabBarFourMailBtnLayer() : TabBar({.tags = {0, 1, 2, 3}, .otherTab = 4}) {}
};
struct TehTabBarThreeBtnLayer final : TabBar {
    TehTabBarThreeBtnLayer() : TabBar({.tags = {0, 1, 2}, .drawsSelection = true}) {}
};

// The kinds of goods in the shop and in the bag, which lacks the fourth.
struct TabBarFiveBtnLayer final : TabBar {
    TabBarFiveBtnLayer() : TabBar({.tags = {1, 2, 3, 4, 5}, .drawsSelection = true, .pictures = {"97010", "90000", "46200", "45000", "96010"}}) {}
};
struct TabBarFourBtnLayer final : TabBar {
    TabBarFourBtnLayer() : TabBar({.tags = {1, 2, 3, 5}, .drawsSelection = true, .pictures = {"97010", "90000", "46200", "96010"}}) {}
};
struct TabBarSevenBtnLayer final : TabBar {
    TabBarSevenBtnLayer()
        : TabBar({.tags = {1, 2, 3, 4, 5, 6, 7},
                  .drawsSelection = true,
                  .pictures = {"41004", "90000", "46200", "45000", "96000", "shop_hot_icon", "shop_history_icon"}})
    {}
};
