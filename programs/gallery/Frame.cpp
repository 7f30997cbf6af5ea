/*
 * Gallery pages for the game's own windows and tab bars. The windows are hung into the parent of
 * the page's area, the tab bars into the area itself. The texts are looked up inside the page
 * functions, so when a page is shown and not while the static Pages are constructed.
 */
#include "app/config/Text.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "engine/layout/Layout.h"
#include "programs/gallery/GamePage.h"

// A window covers the whole screen, the gallery's own buttons too.
static Node& whole(Node& area)
{
    // Needs an area that already hangs in a scene; show() sees to that before it calls the build
    // function.
    return *area.parent();
}

// show() adds its label and buttons after this has run, so the window is given order 1 to lie
// above them.
static const Page question{"window question", [](Node& area) {
    whole(area).addChild(std::make_unique<SimpleWindow>(SimpleWindow::Param{
        .title = textOf("tip_cancle_title"), .content = textOf("tip_cancle_content"), .coordinate = "K 1 (214, 87)"}), 1)
        .addSmallTip(textOf("citywall_nofull2"));
}};

static const Page tip{"window tip", [](Node& area) {
    whole(area).addChild(std::make_unique<SimpleTipWindow>(TipWindow{.content = textOf("tip_no_empty_block_inside")}), 1);
}};

// Twenty-four lines, to see how the window copes with more text than usual.
static const Page longText{"window long text", [](Node& area) {
    std::string text;
    for (int i = 0; i < 24; ++i)
        text += textOf("tip_no_empty_block_inside") + "\n";
    whole(area).addChild(std::make_unique<SimpleTipWindow>(TipWindow{.content = text}), 1);
}};

static const Page tabs{"tabs", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    float top = 20;
    // Stacks a bar and a flat panel below the previous pair. It returns the bar in its own type,
    // so that the calls below can reach what just that kind of bar offers.
    const auto add = [&](auto bar, std::vector<std::string> titles) -> auto& {
        auto& added = area.addChild(std::move(bar));
        added.setTitle(titles);
        added.setPlacement({.left = 0, .right = 0, .top = top});
        Node& panel = area.addChild(parseLayout(R"({"style": "panel.flat", "left": 8, "right": 8, "height": 60})"));
        // The panel starts 4 above the bar's lower edge so that the two join. It is 60 high and
        // ends at height + 56, which leaves a gap of 20 before the next top at height + 76.
        panel.setPlacement({.left = 8, .right = 8, .top = top + added.height() - 4});
        top += added.height() + 76;
        return added;
    };
    const std::vector<std::string> titles{textOf("main_tasks"), textOf("main_trials"), textOf("main_items"), textOf("main_mail"),
                                          textOf("main_more"), textOf("main_rank"), textOf("main_help")};
    add(std::make_unique<TabBarTwoBtnLayer>(2), titles).setNoticeLeft(3);
    add(std::make_unique<TabBarThreeBtnLayer>(), titles).setNotice(2, 120);
    add(std::make_unique<TabBarFourBtnNewLayer>(), titles).setOpenState({true, true, false, true});
    add(std::make_unique<TabBarFiveBtnLayer>(), titles);
    add(std::make_unique<TabBarSevenBtnLayer>(), titles);
}};
