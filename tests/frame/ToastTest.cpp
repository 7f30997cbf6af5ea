/*
 * Plays toasts, flying icons, tips and the growth layer on a TestFrame, lets time pass with wait
 * and then looks at the current window layer. Cases that send toasts through BottomPopControl set
 * global.gameStatus to Home first, since the first case expects a toast sent before that to
 * vanish. They set it back to EnterLogin at the end, because the status is global and outlives the
 * frame. The waits are picked around the moments when something comes or goes, so a change to the
 * timing of the views has to be followed here.
 */
#include "app/component/global.h"
#include "tests/frame/TestFrame.h"

#include "app/component/gViewEvent.h"
#include "app/constant/objectCateID.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/Toast/BaseUpgradeLayer.h"
#include "app/views/Toast/BottomPopControl.h"
#include "app/views/Toast/BottomPopLayer.h"

using namespace std::chrono_literals;

namespace {

// What is on the screen now, by the titles of toasts.
std::size_t shownToasts()
{
    // Looks at direct children of the layer, where a comparison adds 1 or 0; a toast placed inside
    // another node would not count.
    std::size_t count = 0;
    for (const auto& child : functionCommon::currentWindowLayer().children())
        count += child->order() == SceneOrder::Order_Toast;
    return count;
}

// An icon is recognised by a node named label_number inside it, so anything else in the layer with
// such a label would be counted too.
std::size_t flyingIcons()
{
    std::size_t count = 0;
    for (const auto& child : functionCommon::currentWindowLayer().children())
        count += child->find("label_number") != nullptr;
    return count;
}

}

TEST_CASE("toasts wait for each other, and come only at home")
{
    TestFrame frame;
    BottomPopControl toasts;
    // The status isn't Home yet, so this one must be dropped and not queued: after the switch the
    // first title to appear is "First".
    toasts.setPopInfo({.type = InfoType::Extortion, .name = "nobody hears of it"});
    CHECK(shownToasts() == 0);
    global.gameStatus = gameStatusEnum::Home;
    for (const char* name : {"First", "Second"})
        toasts.setPopInfo({.type = InfoType::Favorites, .name = name});
    CHECK(frame.play.text("lab_title") == "First");
    // There is a pause between two toasts: at 2500 ms the first is gone already, and at 3100 ms
    // the second is there.
    frame.wait(2500ms);
    CHECK(shownToasts() == 0);
    frame.wait(600ms);
    CHECK(frame.play.text("lab_title") == "Second");
    frame.wait(3s);  // the queue is empty, and its time is over
    toasts.setPopInfo({.type = InfoType::Favorites, .name = "Third"});
    CHECK(shownToasts() == 1);
    // Sent while "Third" is still shown, so it is waiting when stopBottomPop is called.
    toasts.setPopInfo({.type = InfoType::Favorites, .name = "Never"});
    toasts.stopBottomPop();
    frame.wait(10s);
    CHECK(shownToasts() == 0);
    global.gameStatus = gameStatusEnum::EnterLogin;
}

TEST_CASE("VIP points of many days are told in one line")
{
    TestFrame frame;
    global.gameStatus = gameStatusEnum::Home;
    BottomPopControl toasts;
    toasts.setPopInfo({.type = InfoType::Favorites, .name = "High Seat"});
    // These wait behind "High Seat" and are added up there: 20 * 30 = 600. Three seconds after the
    // sum was seen the layer must be empty, which it would not be if the messages came one by one.
    for (int day = 0; day < 20; ++day)
        toasts.setPopInfo({.type = InfoType::VIP_EXP, .value = 30});
    frame.wait(3100ms);
    CHECK(frame.play.text("lab_desc") == "VIP points +600");
    frame.wait(3s);
    CHECK(shownToasts() == 0);
    toasts.stopBottomPop();
    global.gameStatus = gameStatusEnum::EnterLogin;
}

TEST_CASE("whoever writes without end doesn't hold up other news")
{
    TestFrame frame;
    global.gameStatus = gameStatusEnum::Home;
    BottomPopControl toasts;
    // The letters share the value 4711, while the army's news has none. At about 3 s for a toast,
    // 6100 ms is the third place, so no more than two toasts may come before the army.
    for (int letter = 0; letter < 100; ++letter)
        toasts.setPopInfo({.type = InfoType::News, .value = 4711, .name = "A letter"});
    toasts.setPopInfo({.type = InfoType::News, .name = "An army comes"});
    frame.wait(6100ms);
    CHECK(frame.play.text("lab_desc") == "An army comes");
    toasts.stopBottomPop();
    global.gameStatus = gameStatusEnum::EnterLogin;
}

TEST_CASE("a toast that a celebration covers is shown once more afterwards")
{
    TestFrame frame;
    global.gameStatus = gameStatusEnum::Home;
    BottomPopControl toasts;
    toasts.setPopInfo({.type = InfoType::Favorites, .name = "High Seat"});
    frame.wait(300ms);
    // Added 300 ms after the toast began, so it covers a toast that has hardly been seen. The
    // layer owns the node, and the reference is good until remove() is called.
    Node& celebration = functionCommon::currentWindowLayer().addChild(std::make_unique<Node>(), SceneOrder::Order_Popup);
    frame.wait(10s);
    CHECK(shownToasts() == 0);
    celebration.remove();
    frame.wait(3s);
    CHECK(frame.play.text("lab_title") == "High Seat");
    frame.wait(10s);
    CHECK(shownToasts() == 0);
    global.gameStatus = gameStatusEnum::EnterLogin;
}

TEST_CASE("a toast unfolds where it belongs, above the next task")
{
    TestFrame frame;
    BottomPopLayer::show({.type = InfoType::Favorites, .name = "Here"});
    // The spans add up, so the toast is measured at 100 ms and at 500 ms; its middle must stay at
    // the same height while its size changes.
    for (const auto span : {100ms, 400ms}) {
        frame.wait(span);
        CHECK(std::round(frame.play.find("panel_toast").worldBox().middle().y) == 278);
    }
}

TEST_CASE("gained things fly one after the other, and newer ones take over")
{
    TestFrame frame;
    global.gameStatus = gameStatusEnum::Home;
    BottomPopControl toasts;
    toasts.setPopInfo({.type = InfoType::GetItem, .gains = {{objectCateID::FOOD, 5}, {objectCateID::WOOD, 5}, {41004, 1}}});
    CHECK(flyingIcons() == 1);
    frame.wait(520ms);
    CHECK(flyingIcons() == 2);  // the first can be read for a moment
    frame.wait(400ms);
    CHECK(flyingIcons() == 2);  // and is about to arrive
    // Comes 920 ms after the first gains. It takes the place of what still waits, so item 41004 is
    // dropped and gold starts at once.
    toasts.setPopInfo({.type = InfoType::GetItem, .gains = {{objectCateID::GOLD, 7}}});
    frame.wait(100ms);
    CHECK(flyingIcons() == 2);  // wood is on its way, the last one will never come
    frame.wait(2s);
    CHECK(flyingIcons() == 0);
    global.gameStatus = gameStatusEnum::EnterLogin;
}

TEST_CASE("a tip goes at the next touch beside it, which is felt below too")
{
    TestFrame frame;
    int taps = 0;
    // Fills the screen under the tip and counts the touches that get through to it.
    Node& below = functionCommon::currentWindowLayer().add<Node>();
    below.setSize({640, 1136});
    below.onTap([&] { ++taps; });
    GameTipController::show({320, 600}, 41004);
    frame.wait(1s);
    frame.play.tap("lab_value");
    CHECK(frame.play.shows("lab_value"));
    CHECK(taps == 0);
    frame.play.tapAt({320, 1100});
    CHECK(!frame.play.shows("lab_value"));
    CHECK(taps == 1);

    GameTipController::show({320, 600}, 41004);
    // Two taps on the text without any time between them close the tip, and exactly one reaches
    // the node below: taps goes from 1 to 2.
    frame.play.tap("lab_value");
    frame.play.tap("lab_value");
    CHECK(!frame.play.shows("lab_value"));
    CHECK(taps == 2);

    GameTipController::show({320, 600}, 41004);
    // The tip has to take this event itself: the dispatch returns true and the tip is gone.
    CHECK(gViewEvent.dispatchSecondLastEvent());
    CHECK(!frame.play.shows("lab_value"));
}

TEST_CASE("growth shows its values in turn, and ends at a tap")
{
    struct Growth final : BaseUpgradeLayer {
        // In the body of this constructor a virtual call already reaches Growth's
        // refreshProperList; from the base class's constructor it would not.
        Growth() : BaseUpgradeLayer({}) { start(); }
        std::vector<Row> refreshProperList() override { return {{"10010", 1200, 1500}, {"10011", 0.05, 0.05, true}}; }
    };
    TestFrame frame;
    // The tap may destroy the window, so it is held by a NodeRef, which is tested before isAlive()
    // is asked.
    const engine::NodeRef<> growth{openWindow<Growth>()};
    frame.wait(600ms);
    CHECK(!frame.play.shows("lab_name"));
    frame.wait(2s);
    CHECK(frame.play.text("lab_name") == textOf("hero_property_define_10011"));  // the last one
    CHECK(frame.play.shows("lab_tip"));
    frame.play.tapAt({320, 1100});
    CHECK((!growth || !growth->isAlive()));
}

TEST_CASE("toasts say what happened")
{
    TestFrame frame;
    const auto text = [](const Toast& toast) {
        const BottomPopLayer::Lines lines = BottomPopLayer::linesOf(toast);
        return lines.strTitle + ": " + lines.strDesc;
    };
    // Besides the wording, these pin down the form of the values: "100% Anna" loses its percent
    // sign, and 12500 is written as 12,500. A favourite's name is the title, while a hero's name
    // stands in the description.
    struct {
        Toast toast;
        std::string expected;
    } const cases[] = {
        {{.type = InfoType::DailyTask}, "Task finished: Daily quests: the reward is ready"},
        {{.type = InfoType::ChangeName, .objectID = 41004, .name = "100% Anna"}, "Name changed: From now on: 100 Anna"},
        {{.type = InfoType::CityMove, .objectID = 41004, .place = {1, 214, 87}}, "Your city has moved: Now at kingdom 1 (214, 87)"},
        {{.type = InfoType::HeroExp, .objectID = 41004, .value = 12500, .name = "Rowan"}, "Experience: Rowan: 12,500 more experience"},
        {{.type = InfoType::VIP_EXP, .value = 1500}, "VIP: VIP points +1,500"},
        {{.type = InfoType::Favorites, .name = "Good wheat"}, "Good wheat: Place saved"},
    };
    for (const auto& each : cases)
        CHECK(text(each.toast) == each.expected);
}
