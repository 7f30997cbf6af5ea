/*
 * Builds a row of tab buttons from a TabBarKind and passes taps on to a listener. Tabs have a
 * number from 1, used inside the bar, and a tag, which the listener gets. A tap runs choose(),
 * which draws the selection if the kind says so and then calls tell(); otherwise the screen has to
 * call selectBtn() itself.
 */
#include "app/views/TabBar/TabBar.h"

#include "app/views/widget/BadgeLayer.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>

namespace {

// The comma expression lets both addKind calls run while static objects are initialised.
const bool areShelvesKnown = (addKind<TabBarFourBtnLayer>("bag_shelves"), addKind<TabBarFiveBtnLayer>("shop_shelves"), true);

// TabBar::below in the header repeats this 66, so the two must change together.
constexpr float plainHeight = 66;
constexpr float heightWithPictures = 104;

}

TabBar::TabBar(TabBarKind kind) : kind_(std::move(kind))
{
    const bool hasPictures = !kind_.pictures.empty();
    setPlacement({.left = 0, .right = 0, .top = belowTitleBar});
    setHeight(hasPictures ? heightWithPictures : plainHeight);
    Node& row = addChild(loadLayout("tab_bar"));
    for (std::size_t i = 0; i < kind_.tags.size(); ++i) {
        const int number = int(i) + 1;
        auto& tab = dynamic_cast<Button&>(row.addChild(loadLayout(hasPictures ? "tab_picture" : "tab")));
        tab.setName("btn_" + std::to_string(number));
        tab.setTag(kind_.tags[i]);
        tab.onTap([this, number] { choose(number); });
        // pictures runs parallel to tags: if there are any, each tab needs one.
        if (hasPictures)
            tab.get<Image>("img_icon").setPicture(kind_.pictures[i]);
        buttons_.push_back(&tab);
    }
    // Draws the first tab as open without telling anybody; there is no listener yet.
    selectBtn(1);
}

void TabBar::setTitle(const std::vector<std::string>& titles, Chosen listener)
{
    for (std::size_t i = 0; i < buttons_.size(); ++i)
        buttons_[i]->setTitle(i < titles.size() ? titles[i] : "");
    // With keepsListener the first listener stays for good. Without it, a call with titles alone
    // clears the listener.
    if (!kind_.keepsListener || !listener_)
        listener_ = std::move(listener);
}

void TabBar::selectBtn(int number)
{
    // With three tabs and an otherTab of 3, number 7 opens the third. An otherTab of 0 matches no
    // tab, so all stay enabled.
    if (number < 1 || number > int(buttons_.size()))
        number = kind_.otherTab;
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        applyStyle(*buttons_[i], kind_.pictures.empty() ? "button.tab" : "button.tab.picture");
        buttons_[i]->setEnabled(int(i) + 1 != number);  // the open one looks so, and takes no taps
    }
}

void TabBar::choose(int number)
{
    if (kind_.drawsSelection)
        selectBtn(number);
    tell(number);
}

void TabBar::tell(int number)
{
    // A copy, so that a listener may call setTitle() without destroying itself while it runs.
    if (const Chosen listener = listener_)
        listener(btn(number).tag());
}

void TabBar::switchTab(int tag, How how)
{
    const auto found = std::ranges::find(kind_.tags, tag);
    // Tags {1, 2, 3, 5} put tag 5 at number 4, while the unknown tag 4 falls back to number 1.
    const int number = found == kind_.tags.end() ? 1 : int(found - kind_.tags.begin()) + 1;
    if (how == AsTapped)
        choose(number);
    else if (kind_.drawsSelection)
        selectBtn(number);
}

void TabBar::setNotice(int number, int count)
{
    BadgeLayer::show(btn(number), count, {.right = -8, .top = 0});  // the title bar above would cover a hop
}

void TabBar::setOpenState(const std::vector<bool>& open)
{
    for (std::size_t i = 0; i < buttons_.size(); ++i) {
        // Tabs beyond the end of the list count as not open.
        const bool isOpen = i < open.size() && open[i];
        buttons_[i]->get("lab_note").setVisible(!isOpen);
        Placement title{.left = 8, .right = 8, .middleY = true};
        title.bottom = isOpen ? 0 : 8;  // above the note
        buttons_[i]->titleLabel().setPlacement(title);
    }
}

TabBarTwoBtnLayer::TabBarTwoBtnLayer(int tab) : TabBar({.tags = {1, 2}, .drawsSelection = true})
{
    btn_left = &btn(1);
    btn_left->setName("btn_left");
    btn_right = &btn(2);
    btn_right->setName("btn_right");
    selectBtn(tab == 2 ? 2 : 1);
}

void TabBarTwoBtnLayer::switchTab(int tag, How how)
{
    // Unknown tags are ignored here, where the base would open the first tab.
    if (tag == btn_left->tag() || tag == btn_right->tag())
        TabBar::switchTab(tag, how);
}

void TabBarTwoBtnLayer::tell(int number)
{
    if (const Chosen side = sides_[number - 1])
        side(btn(number).tag());
    TabBar::tell(number);
}
