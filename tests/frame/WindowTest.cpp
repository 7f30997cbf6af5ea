/*
 * Opens windows, tips and tab bars on a TestFrame, presses their buttons by name and collects what
 * the callbacks say in a string or a counter. One comparison at the end then shows which callbacks
 * ran, how often and in what order. Windows are mostly given a second after opening before they
 * are touched; the case of the return key also checks what happens when they are not.
 */
#include "app/component/global.h"
#include "tests/frame/TestFrame.h"

#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/scenes/GameScreens.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/WindowView/SimpleWindow.h"

using namespace std::chrono_literals;
using functionCommon::addWidgetToCurWindow;

TEST_CASE("a question answers by its buttons alone")
{
    TestFrame frame;
    std::string answers;
    const auto ask = [&] {
        openWindow<SimpleWindow>({.content = "Sure?", .lBtnCallback = [&] { answers += "yes "; }, .rBtnCallback = [&] { answers += "no "; }});
        frame.wait(1s);
    };
    // Five windows are closed in five ways: OK, Cancel, the cross, a tap beside the window and the
    // back event. The first two add a word, so "yes no " proves that the other three call neither
    // callback.
    ask();
    frame.play.tap("btn_sure");
    ask();
    frame.play.tap("btn_cancel");
    ask();
    frame.play.tap("btn_top_close");
    ask();
    frame.play.tapAt({320, 30});
    ask();
    gViewEvent.dispatchSecondLastEvent();
    CHECK(answers == "yes no ");
    CHECK(!frame.play.shows("panel_window"));
}

TEST_CASE("whoever speaks stands on the uppermost window, whole, and only where there is room")
{
    TestFrame frame;
    // Speaker and size are set before the window enters the layer, which then owns it. The
    // returned reference must not be used once that window has closed.
    const auto open = [&](float content) -> WindowBase& {
        auto window = std::make_unique<WindowBase>("Who?");
        window->setSpeaker(WhoSpeaks::goblin);
        window->fitTo(content);
        WindowBase& opened = addWidgetToCurWindow(std::move(window));
        frame.wait(1s);
        return opened;
    };
    // Every window here needs a node named "speaker", hidden or not, as the result is used without
    // a test for null.
    const auto speakerOf = [](const WindowBase& window) { return dynamic_cast<Image*>(window.find("speaker")); };
    WindowBase& low = open(200);
    CHECK(speakerOf(low)->isShown());
    CHECK(speakerOf(low)->worldBox().top() < screen().size().height);
    // Too tall to leave room for its own speaker, and still it hides the one below: that depends
    // on which window is uppermost, not on whether another speaker appears.
    WindowBase& high = open(2000);
    CHECK_FALSE(speakerOf(low)->isShown());
    CHECK_FALSE(speakerOf(high)->isShown());
    high.closeWindow();
    frame.wait(1s);
    CHECK(speakerOf(low)->isShown());
    // Subtracting from the screen's height turns the world's y into the y that tapAt takes. A tap
    // level with the speaker counts as beside the window and closes it.
    frame.play.tapAt({320, screen().size().height - speakerOf(low)->worldBox().middle().y});  // beside the window
    frame.wait(1s);
    CHECK_FALSE(frame.play.shows("panel_window"));
}

TEST_CASE("the return key says OK to the window on top, once")
{
    TestFrame frame;
    std::string answers;
    const auto ask = [&](const std::string& answer, std::function<void()> then) {
        // The answer and the next step are copied into the callback, because the parameters of ask
        // are gone by the time a key is pressed.
        openWindow<SimpleWindow>({.content = "Sure?", .lBtnCallback = [&answers, answer, then] {
                                      answers += answer;
                                      then();
                                  }});
    };
    ask("leave ", [] {});
    frame.wait(1s);
    ask("spend ", [&] { ask("all ", [] {}); });
    frame.wait(1s);
    // The first press answers "spend ", and its callback opens the "all " window. The other two
    // follow within 400 ms and must neither repeat the old answer nor give the new one; after a
    // further second the key counts again. The "leave " window underneath never answers.
    for (int i = 0; i < 3; ++i) {
        input().keyPressed(Key::Return);
        frame.wait(200ms);
    }
    CHECK(answers == "spend ");
    frame.wait(1s);
    input().keyPressed(Key::Return);
    CHECK(answers == "spend all ");
}

TEST_CASE("a manager's question: OK does it, Cancel doesn't")
{
    TestFrame frame;
    GameScreens screens;
    std::string answers;
    for (const char* button : {"btn_sure", "btn_cancel"}) {
        // With asks set, OK runs callback and Cancel runs refused; each round presses one of them.
        screens.showTip({.content = "Sell it?", .callback = [&] { answers += "sold "; }, .asks = true, .refused = [&] { answers += "kept "; }});
        frame.wait(1s);
        frame.play.tap(button);
    }
    CHECK(answers == "sold kept ");
}

TEST_CASE("a tip calls back by its button, and otherwise only if it must")
{
    TestFrame frame;
    int calls = 0;
    // Without the duty to call back, the button counts and the cross doesn't, which makes 1; with
    // it both count, which makes 2 more, 3 in all.
    for (const bool must : {false, true}) {
        for (const char* way : {"btn_sure", "btn_top_close"}) {
            openWindow<SimpleTipWindow>({.content = "Text", .callback = [&] { ++calls; }, .needCloseCallback = must});
            frame.wait(1s);
            frame.play.tap(way);
        }
    }
    CHECK(calls == 3);
}

TEST_CASE("a shield's time runs down in its tip, which stays")
{
    TestFrame frame;
    openWindow<SimpleTipWindow>({.errcode = ErrDefine::Err_Buff_Use, .time = 65s});
    frame.wait(1s);
    CHECK(frame.play.text("lab_tip").find("00:01:04") != std::string::npos);
    // Runs well past the 65 seconds: the clock must stop at zero, and the window must still be
    // there to show it.
    frame.wait(90s);
    CHECK(frame.play.text("lab_tip").find("00:00:00") != std::string::npos);
}

TEST_CASE("the next screen takes away the windows that belong to the last one")
{
    TestFrame frame;
    // Added by the Ex variant, the window belongs to the current screen and goes when another is
    // pushed; the one from openWindow stays.
    functionCommon::addWidgetToCurWindowEx(std::make_unique<WindowBase>()).setName("remembered");
    openWindow<WindowBase>().setName("other");
    frame.stack().pushNew<UIViewController>();
    CHECK(!frame.play.shows("remembered"));
    CHECK(frame.play.shows("other"));
}

TEST_CASE("no tap counts while the game waits for an answer")
{
    TestFrame frame;
    auto& window = openWindow<WindowBase>();
    frame.wait(1s);
    // While the lock is held, a tap on the cross is lost, not kept for later. After reset() the
    // same tap closes the window.
    TapSwitch::Lock lock = global.btnStatus.lock();
    frame.play.tap("btn_top_close");
    CHECK(window.isAlive());
    lock.reset();
    frame.play.tap("btn_top_close");
    CHECK(!frame.play.shows("panel_window"));
}

TEST_CASE("tab bars tell the screen which tab was chosen")
{
    TestFrame frame;
    std::string chosen;
    const auto hear = [&](int tag) { chosen += std::to_string(tag) + " "; };

    SUBCASE("two tabs draw the selection, and their sides hear first")
    {
        auto& tabs = openWindow<TabBarTwoBtnLayer>();
        tabs.setTitle({"A", "B"}, hear);
        tabs.setRightBtnListener([&](int) { chosen += "right "; });
        frame.play.tap("btn_left");  // open already
        frame.play.tap("btn_right");
        CHECK(!tabs.btn_right->isEnabled());
        CHECK(tabs.btn_left->isEnabled());
        // Together these two calls may add just one "right 2 " to what the tap gave; 3 is beyond
        // the two tabs of this bar.
        tabs.switchTab(2);
        tabs.switchTab(3);
        CHECK(chosen == "right 2 right 2 ");
    }
    SUBCASE("three tabs wait for the screen")
    {
        auto& tabs = openWindow<TabBarThreeBtnLayer>();
        tabs.setTitle({"A", "B", "C"}, hear);
        frame.play.tap("btn_3");
        // The tap has told the screen, but the button stays enabled until the screen calls
        // selectBtn. The third tab is told as 2 here, so this bar's tags are one less than its
        // button numbers.
        CHECK(tabs.btn(3).isEnabled());
        tabs.selectBtn(3);
        CHECK(!tabs.btn(3).isEnabled());
        tabs.switchTab(1, TabBar::Quietly);
        CHECK(chosen == "2 ");
    }
    SUBCASE("new titles leave the march's listener alone; the bag has no fourth kind")
    {
        auto& tabs = openWindow<TabBarFourBtnForMarch>();
        tabs.setTitle({"A", "B", "C", "D"}, hear);
        // Given without a listener, so the earlier one must stay; the "3 " at the end comes
        // through it.
        tabs.setTitle({"E", "F", "G", "H"});
        tabs.switchTab(3);
        auto& bag = openWindow<TabBarFourBtnLayer>();
        bag.setTitle({"A", "B", "C", "D"}, hear);
        // The fourth button of the bag is told as 5, not 4, so tags must not be taken for
        // positions.
        bag.btn(4).tap();
        CHECK(chosen == "3 5 ");
    }
    SUBCASE("badges come and go")
    {
        auto& tabs = openWindow<TabBarTwoBtnLayer>();
        // More than two digits don't fit the badge: 150 is shown as 99, and 0 takes the badge
        // away.
        tabs.setNoticeRight(150);
        CHECK(frame.play.text("btn_right/lab_count") == "99");
        tabs.setNoticeRight(0);
        CHECK(!frame.play.shows("btn_right/lab_count"));
    }
}
