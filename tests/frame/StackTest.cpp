/*
 * Checks the stack of screens: which hooks it calls and when, what the title bar shows, and who is
 * asked before a screen goes. Each case builds a TestFrame, pushes small screens made for its
 * purpose, and then pops them in code or taps the bar's buttons. Told screens write their hooks
 * into one shared string, which takeHeard() hands over and empties.
 */
#include "tests/frame/TestFrame.h"

#include "app/component/ModuleEvent.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/ScreenList.h"

using namespace std::chrono_literals;

namespace {

// Outside the screens, so that it still holds onExit and onCleanup when they are gone. It also
// lasts from case to case, so a case empties it before it relies on it.
std::string heard;

class Told final : public UIViewController {
public:
    explicit Told(std::string name) : name_(std::move(name)) { title = "Screen " + name_; }

    void viewDidLoad() override { tell("viewDidLoad"); }
    void refreshViewdata() override { tell("refreshViewdata"); }
    void onEnter() override { tell("onEnter"); }
    void onExit() override { tell("onExit"); }
    void onCleanup() override { tell("onCleanup"); }

private:
    // Gives "A.onEnter " for screen A; the blank at the end belongs to the expected strings too.
    void tell(const char* hook) { heard += name_ + "." + hook + " "; }
    std::string name_;
};

std::string takeHeard()
{
    return std::exchange(heard, {});
}

}

TEST_CASE("the stack calls the hooks of its screens in their order")
{
    TestFrame frame;
    int left = 0;
    const Listener leaving = gViewEvent.addEventListener<event_navigation_controller_pop_to_root>([&] { ++left; });
    takeHeard();

    frame.stack().pushNew<Told>("A");
    CHECK(takeHeard() == "A.viewDidLoad A.onEnter ");
    frame.stack().pushNew<Told>("B");
    // The lower screen is left before the new one is built.
    CHECK(takeHeard() == "A.onExit B.viewDidLoad B.onEnter ");
    CHECK(frame.play.text("lab_title") == "Screen B");

    frame.stack().popViewControllerAnimated();
    // On the way back the order turns round: A enters before B leaves and is cleaned up, and A's
    // data is refreshed last.
    CHECK(takeHeard() == "A.onEnter B.onExit B.onCleanup A.refreshViewdata ");
    CHECK(frame.play.text("lab_title") == "Screen A");

    frame.stack().pushNew<Told>("C");
    takeHeard();
    frame.play.tap("btn_close");  // all of them
    // A gets no second onExit, since it had left when C covered it. Cleaning up goes from the
    // bottom to the top.
    CHECK(takeHeard() == "C.onExit A.onCleanup C.onCleanup ");
    CHECK(!frame.stack().isAttached());
    // One event for the whole stack, however many screens it held.
    CHECK(left == 1);
}

TEST_CASE("a screen has its say in the title bar as soon as it is built")
{
    struct Captured final : UIViewController {
        // Asks for the button in the constructor, so hiding it in viewDidLoad has to win over this
        // wish.
        Captured() { isShowOption = true; }
        void viewDidLoad() override
        {
            navigationController->SetTopTitle("Chapter 2");
            navigationController->setOptionVisible(false);
        }
    };
    TestFrame frame;
    frame.stack().pushNew<Captured>();
    CHECK(frame.play.text("lab_title") == "Chapter 2");
    CHECK(!frame.play.shows("btn_option"));
    frame.stack().pushNew<UIViewController>();
    CHECK(frame.play.text("lab_title") == "");
    frame.stack().popViewControllerAnimated();
    // The title set in viewDidLoad belongs to its screen and comes back with it, though the screen
    // above had an empty one.
    CHECK(frame.play.text("lab_title") == "Chapter 2");
}

TEST_CASE("each screen has its own button in the title bar, or none")
{
    struct Optional final : UIViewController {
        explicit Optional(int& taps) : taps(taps) { isShowOption = true; }
        void viewDidLoad() override
        {
            navigationController->addButton("sign_list", [this] { ++taps; });
        }
        int& taps;
    };
    TestFrame frame;
    int lower = 0;
    int upper = 0;
    frame.stack().pushNew<Optional>(lower);
    frame.stack().pushNew<Optional>(upper);
    // The first tap has to reach the upper screen's button, and the one after the pop the lower
    // screen's.
    frame.play.tap("btn_option");
    frame.stack().popViewControllerAnimated();
    frame.wait(1s);
    frame.play.tap("btn_option");
    CHECK(lower == 1);
    CHECK(upper == 1);
    struct Unready final : UIViewController {
        Unready() { isShowOption = true; }
    };
    frame.stack().pushNew<Unready>();
    // The wish alone isn't enough: without addButton there is nothing to show.
    CHECK_FALSE(frame.play.shows("btn_option"));
}

TEST_CASE("a screen that shows two managers is drawn once for all that they say in a turn")
{
    struct Manager : ModuleEvent<int> {};
    struct Both final : UIViewController {
        Both(Manager& one, Manager& other)
        {
            redrawOn(one);
            redrawOn(other);
        }
        void refreshViewdata() override { ++draws; }
        int draws = 0;
    };
    TestFrame frame;
    Manager one;
    Manager other;
    auto& screen = frame.stack().pushNew<Both>(one, other);
    for (int turn = 1; turn <= 2; ++turn) {
        // Three messages from two managers fall into one turn. During it the count of draws must
        // stand still, at 0 in the first turn and 1 in the second; once the turn is over it has
        // risen by exactly one.
        const Listener messages = scheduler().after({}, [&] {
            one.dispatchModuleEvent(1);
            other.dispatchModuleEvent(2);
            one.dispatchModuleEvent(3);
            CHECK(screen.draws == turn - 1);
        });
        frame.wait(10ms);
        CHECK(screen.draws == turn);
    }
}

TEST_CASE("a screen is known by its key while it is open")
{
    TestFrame frame;
    frame.stack().pushNew<Told>("A");
    // The third argument is the key by which getLayerIsOpend finds the screen.
    frame.stack().pushViewController(std::make_unique<Told>("B"), false, "FirstPayLayer");
    CHECK(functionCommon::getLayerIsOpend("FirstPayLayer"));
    frame.stack().popViewControllerAnimated();
    CHECK(!functionCommon::getLayerIsOpend("FirstPayLayer"));
}

TEST_CASE("the back key goes to the newest window, then to the screens")
{
    TestFrame frame;
    frame.stack().pushNew<Told>("A");
    int closed = 0;
    const Listener window = gViewEvent.addBackSecondEventView([&] { ++closed; });
    // True says that a window took the key, so the stack must still hold its screen.
    CHECK(gViewEvent.dispatchSecondLastEvent());
    CHECK(closed == 1);
    CHECK(frame.stack().GetLayerLength() == 1);
    gViewEvent.dispatchLastEvent();
    CHECK(frame.stack().GetLayerLength() == 0);
}

TEST_CASE("a screen may ask before a player leaves it")
{
    struct Asking final : UIViewController {
        Asking() { isConfirmExit = true; }
        // Keeps the way on instead of taking it, so the screen stays until the test calls answer.
        void popConfirmExitWin(std::function<void()> goOn) override { answer = std::move(goOn); }
        std::function<void()> answer;
    };
    TestFrame frame;
    auto& asking = frame.stack().pushNew<Asking>();
    frame.play.tap("btn_return");
    CHECK(frame.stack().GetLayerLength() == 1);
    // Switched off first, so that going on doesn't lead to the same question again.
    asking.isConfirmExit = false;
    // Going on destroys the screen and its answer with it. std::exchange moves the function out
    // first, so it isn't destroyed while it runs.
    std::exchange(asking.answer, {})();
    CHECK(frame.stack().GetLayerLength() == 0);

    frame.stack().pushNew<UIViewController>();
    frame.stack().pushNew<Asking>();
    frame.play.tap("btn_close");
    // The question of the top screen holds back the whole stack, not just itself.
    CHECK(frame.stack().GetLayerLength() == 2);
    // Called from code, this asks nobody.
    frame.stack().popToRootViewControllerAnimated();
    CHECK(frame.stack().GetLayerLength() == 0);

    // The base class has to go on at once here, or a screen without a question could never be
    // left.
    frame.stack().pushNew<UIViewController>().isConfirmExit = true;  // and has no question
    frame.play.tap("btn_return");
    CHECK(frame.stack().GetLayerLength() == 0);
}

TEST_CASE("screens outlive the scene, and a screen that can't be built leaves the one below")
{
    struct Broken final : UIViewController {
        void viewDidLoad() override { throw std::runtime_error("no layout"); }
    };
    TestFrame frame;
    frame.stack().pushNew<Told>("A");
    frame.stack().detachFromScene();
    takeHeard();
    frame.stack().refreshView();
    // Only onEnter: the screen was kept and is not built a second time.
    CHECK(takeHeard() == "A.onEnter ");

    CHECK_THROWS(frame.stack().pushNew<Broken>());
    // The exception reaches the caller, and the broken screen must not remain. The title and the
    // button below show that A is in use again.
    CHECK(frame.stack().GetLayerLength() == 1);
    CHECK(frame.play.text("lab_title") == "Screen A");
    frame.play.tap("btn_return");
    CHECK(frame.stack().GetLayerLength() == 0);
}

TEST_CASE("a screen may open another one, or close itself, while it is being built")
{
    struct Leading final : UIViewController {
        void viewDidLoad() override { navigationController->pushNew<Told>("B"); }
    };
    struct Needless final : UIViewController {
        void viewDidLoad() override { navigationController->popViewControllerAnimated(); }
    };
    TestFrame frame;
    frame.stack().pushNew<Told>("A");
    // The screen is already gone when pushNew returns, so its reference isn't kept.
    frame.stack().pushNew<Needless>();
    CHECK(frame.stack().GetLayerLength() == 1);
    CHECK(frame.play.text("lab_title") == "Screen A");

    auto& leading = frame.stack().pushNew<Leading>();
    // A, Leading and B: the inner push is finished before the outer one returns, and B still ends
    // up on top.
    CHECK(frame.stack().GetLayerLength() == 3);
    CHECK(frame.play.text("lab_title") == "Screen B");
    // Covered while it was being built, so it must not run until B is gone.
    CHECK(!leading.isRunning());
    frame.stack().popViewControllerAnimated();
    CHECK(leading.isRunning());
    frame.stack().popToRootViewControllerAnimated();
    CHECK(!frame.stack().isAttached());
}
