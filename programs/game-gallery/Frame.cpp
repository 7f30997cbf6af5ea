/*
 * Shows what frames the game's content: windows, tab bars, a screen header, tips, toasts, the
 * growth screen and sliding panels. Windows are hung into the parent of the page's area, while
 * tips and toasts are called through static functions once the area has entered, which the helper
 * shown arranges. Pages that need the game's managers call beGame before they build anything. The
 * children are owned by the nodes they are added to, so handlers may keep plain references to
 * them.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/util/NodeEffects.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/Toast/BaseUpgradeLayer.h"
#include "app/views/Toast/BottomPopCompleteLayer.h"
#include "app/views/Toast/BottomPopLayer.h"
#include "app/views/Toast/PurpleFlagControllr.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/WindowView/SimpleObjInfoWindow.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/WindowView/TrialsWindowBase.h"
#include "app/views/map/FavoritesButtonLayer.h"
#include "app/views/overlay/SlidingPanel.h"
#include "engine/layout/Layout.h"
#include "programs/game-gallery/GamePage.h"

// A window covers the whole screen, the gallery's own buttons too.
static Node& whole(Node& area)
{
    // The area must already hang in a parent when a page asks for this, as the pointer is followed
    // at once.
    return *area.parent();
}

static const Page question("window question", [](Node& area) {
    whole(area)
        .addChild(std::make_unique<SimpleWindow>(SimpleWindow::Param{
                      .title = textOf("tip_cancle_title"), .content = textOf("tip_cancle_content"), .coordinate = "K 1 (214, 87)"}),
                  1)
        .addSmallTip(textOf("citywall_nofull2"));
});

static const Page twoButtons("window two buttons", [](Node& area) {
    auto& window = whole(area).addChild(std::make_unique<WindowWithTwoButton>(textOf("tip_cancle_title")), 1);
    window.setLeftButtonTitleText("left");
    window.setRightButtonTitleText("right");
    // Each tap on the left button turns the right one over: the first disables it, the second
    // enables it again. The right one closes the window, so it does that only while enabled.
    window.addLeftButtonListener([&window] { window.btn_right->setEnabled(!window.btn_right->isEnabled()); });
    window.addRightButtonListener([&window] { window.closeWindow(); });
});

static const Page tip("window tip", [](Node& area) {
    whole(area).addChild(std::make_unique<SimpleTipWindow>(TipWindow{.content = textOf("tip_no_empty_block_inside")}), 1);
});

static const Page longText("window long text", [](Node& area) {
    std::string text;
    // The same text as in the page before, 24 times and each with a line break, to see the same
    // window with far more than it usually holds.
    for (int i = 0; i < 24; ++i)
        text += textOf("tip_no_empty_block_inside") + "\n";
    whole(area).addChild(std::make_unique<SimpleTipWindow>(TipWindow{.content = text}), 1);
});

static const Page tabs("tabs", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    float top = 20;
    // Takes a bar of whatever type and returns it as that type, so calls that only one kind of bar
    // has can follow. It also moves top on, so the order of the calls below is the order on the
    // screen.
    const auto add = [&](auto bar, std::vector<std::string> titles) -> auto& {
        auto& added = area.addChild(std::move(bar));
        added.setTitle(titles);
        added.setPlacement({.left = 0, .right = 0, .top = top});
        Node& panel = area.addChild(parseLayout(R"({"style": "panel.flat", "left": 8, "right": 8, "height": 24})"));
        // The panel reaches 4 under its bar and is 24 high, which leaves 16 free before the next
        // bar. A bar 60 high at top 20 gets its panel from 76 to 100, and the next bar starts at
        // 116.
        panel.setPlacement({.left = 8, .right = 8, .top = top + added.height() - 4});
        top += added.height() + 36;
        return added;
    };
    // Every bar below is given all seven titles, also those whose names speak of fewer buttons.
    const std::vector<std::string> titles{textOf("main_tasks"), textOf("main_trials"), textOf("main_items"), textOf("main_mail"),
                                          textOf("main_more"),  textOf("main_rank"),   textOf("main_help")};
    add(std::make_unique<TabBarTwoBtnLayer>(2), titles).setNoticeLeft(3);
    add(std::make_unique<TabBarThreeBtnLayer>(), titles).setNotice(2, 120);
    add(std::make_unique<TabBarFourBtnNewLayer>(), titles).setOpenState({true, true, false, true});
    add(std::make_unique<TabBarFiveBtnLayer>(), titles);
    add(std::make_unique<TabBarSevenBtnLayer>(), titles);
    add(std::make_unique<TabBarFourMailBtnLayer>(), titles).selectBtn(1);
    add(std::make_unique<TehTabBarThreeBtnLayer>(), titles);
});

static const Page header("screen header", [](Node& area) {
    auto& screen = whole(area).addChild(std::make_unique<CommonController>("10004"));
    screen.setDescription(textOf("tip_no_empty_block_inside"));
});

static const Page object("window object", [](Node& area) {
    beGame();
    whole(area).addChild(std::make_unique<SimpleObjInfoWindow>(ObjectInfoSimpleView::Param{.oid = 41004, .isShowBtn = true}), 1);
});

static const Page result("window result", [](Node& area) {
    auto& window = whole(area).addChild(std::make_unique<TrialsWindowBase>("", 260), 1);
    window.SetBottomTip();
    // The window takes over the icon; nothing here keeps a pointer to it.
    window.addToWindowCenter(std::make_unique<ItemIcon>(10000, 120.f));
});

static const Page information("window information", [](Node& area) {
    // The three scales of the heading, 0.25, 0.4 and 0.35, add up to 1. A column more means
    // sharing them out anew, and giving each row below one more text.
    MoreInformation::Section levels{
        .desc = textOf("citywall_nofull2"),
        .subTitle = textOf("text_moreinfo_subtitle", {{"name", DescriptionLT::GetName(20002)}}),
        .tbHead = {{.text = textOf("prison_lv", {{"lv", ""}}), .scale = 0.25f},
                   {.text = DescriptionLT::GetName(357), .scale = 0.4f, .img = "food"},
                   {.text = DescriptionLT::GetName(358), .scale = 0.35f, .img = "wood"}},
        .currLv = 7};
    // Each row keeps the order of the heading: level, food, wood. Level 7, the one named by
    // currLv, becomes 7, 8750 and 525.
    for (int level = 1; level <= 40; ++level)
        levels.tbData.push_back({std::to_string(level), std::to_string(level * 1250), std::to_string(level * 75)});
    // A section with a subtitle and neither description nor table, to stand beside the full one.
    const MoreInformation::Section nothing{.subTitle = textOf("sealed_title")};
    whole(area).addChild(std::make_unique<MoreInformation>(DescriptionLT::GetName(20002), std::vector{levels, nothing}), 1);
});

// Tips and toasts stand in the scene that is running.
static Page shown(std::string name, std::function<void()> show)
{
    // The name and the function are moved into the page, so the page does not depend on anything
    // of the caller's.
    return {std::move(name), [show = std::move(show)](Node& area) {
                beGame();
                area.addChild(parseLayout(R"({"style": "panel.ground"})"));
                // Called at once, show would run while the page is still being built. The area
                // gets a copy, and the page's own function keeps show for another time.
                area.whenEntered(show);
            }};
}

static const Page itemTip = shown("tip item", [] {
    GameTipController::show({120, 900}, 41004);
    GameTipController::show({560, 500}, 58500);
});
static const Page equipmentTip = shown("tip equipment", [] {
    GameTipController::show({300, 600}, 1000000);
    GameTipController::show({300, 100}, 150002, 3);
});
static const Page opponentTip = shown("tip opponent", [] {
    // The third hero is given one value fewer than the two before him, so the tip is also seen
    // with that field at its default.
    GameTipController::show(
        {300, 600},
        {.playerName = "Aldric of Wenmark",
         .icon = 10001,
         .playerRank = 1204,
         .victoryNum = 87,
         .allianceName = "Lions",
         .formationPower = 246310,
         .heroData = {{{10002, 1}, 34, 316, 4}, {{10001, 2}, 30, 313, 3}, {{10003, 3}, 28, 311}}});
});
static const Page toast = shown("toast", [] { BottomPopLayer::show({.type = InfoType::SkillUp, .objectID = 150002, .value = 12}); });
static const Page warning = shown("toast warning", [] { BottomPopLayer::show({.type = InfoType::Monster_warning, .objectID = 31000}); });
static const Page goTo = shown("toast goto", [] { BottomPopLayer::show({.type = InfoType::Goto}); });
static const Page gain = shown("toast gains", [] {
    const auto late = [](int slot, Gain gain) {
        // The wait is 12 less the slot: slots 0, 2 and 4 get 12, 10 and 8, so the last one written
        // comes first. Gain and slot are captured by copy, because late has long returned when the
        // function runs.
        functionCommon::addFrameEndCallFunc(nullptr, 12 - slot, [=] { BottomPopCompleteLayer::show(gain, slot); });
    };
    late(0, {objectCateID::FOOD, 234567});
    late(2, {objectCateID::GOLD, 1500});
    late(4, {41004, 7});
});

namespace {

// Feeds the growth screen with fixed values through the two overrides, in place of a hero who has
// really grown.
class ExampleUpgrade final : public BaseUpgradeLayer {
public:
    // start is called here and not left to the base's constructor: only in this body do virtual
    // calls reach the overrides below.
    ExampleUpgrade() : BaseUpgradeLayer({.layerType = UpgradeType::Evolved, .showLv = 12}) { start(); }

private:
    // Rows hold a name, the value before and the value after. The third is the only one with
    // fractions and the only one that sets the fourth field; the last has nothing but its name.
    std::vector<Row> refreshProperList() override { return {{"10000", 120, 190}, {"10010", 12500, 13400}, {"10011", 0.05, 0.075, true}, {"random"}}; }
    // Both sides are the same hero at level 12, so the layer, 311 against 314, is the only
    // difference.
    void showNextStep() override { showChange({.objectID = {10002, 1}, .layer = 311, .lv = 12}, {.objectID = {10002, 1}, .layer = 314, .lv = 12}); }
};

}

static const Page upgrade(
    "growth",
    [](Node& area) {
        beGame();
        whole(area).addChild(std::make_unique<ExampleUpgrade>(), 1);
    },
    3);

static const Page flag("flag", [](Node& area) {
    whole(area).addChild(std::make_unique<PurpleFlagControllr>(), 1);
    area.add<PowerLabelChange>(1200).setPosition({200, 500});
});

// Tapped, the upper button takes the panel away and brings it back, as windows come on their chains; the lower one does it
// by way of the screen's top.
static const Page sliding("sliding panels", [](Node& area) {
    beGame();
    // The names in this layout are what get looks up below, so a name changed here has to change
    // there too.
    Node& page = whole(area).addChild(parseLayout(R"({"left": 0, "right": 0, "top": 0, "bottom": 0, "children": [
        {"name": "panel", "style": "panel.glass", "middle": "xy", "width": 420, "height": 300},
        {"kind": "row", "left": 20, "right": 20, "bottom": 150, "gap": 12, "children": [
            {"name": "btn_chains", "style": "button.green", "grow": 1, "text": "chains"},
            {"name": "btn_top", "style": "button.green", "grow": 1, "text": "top"}]}]})"));
    Node& panel = page.get("panel");
    page.get("btn_chains").onTap([&panel] {
        // The place is read when the button is tapped, before the slide moves the panel. Once the
        // panel is up, it is first put back there and only then slides down, so the second slide
        // starts from the panel's proper place.
        functionCommon::runSlideUpAction(panel, [&panel, place = panel.position()] {
            panel.setPosition(place);
            functionCommon::runSlideDownAction(panel);
        });
    });
    page.get("btn_top").onTap([&panel] {
        // No place is remembered for this pair; the second slide simply starts when the first one
        // reports its end.
        functionCommon::runSlideUpActionLoginView(panel, [&panel] { functionCommon::runSlideDownActionLoginView(panel); });
    });
});

static const Page bookmark("map bookmark button", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    // The object itself is gone at the end of this statement, so whatever remains to be seen
    // belongs to the node passed in.
    FavoritesButtonLayer{whole(area)};
});
