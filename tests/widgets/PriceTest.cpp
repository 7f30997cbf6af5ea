/*
 * Checks when a button that costs gold asks before it takes. A finger used to one button at a
 * place may hit a dearer one that has just come there, so each test puts buttons one after another
 * at the same place and taps it. PricedButton counts what was taken and reads the question, if one
 * is open. The order of show() and tap() is the test itself, since earlier taps decide whether the
 * next one asks.
 */
#include "tests/frame/TestFrame.h"

#include "app/constant/objectCateID.h"
#include "app/models/bag/ItemMgr.h"
#include "app/scenes/GameScreens.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/Button.h"

using namespace std::chrono_literals;

namespace {

// Measured from the top, as taps are; a node's position counts from the bottom, so show() turns y
// round.
constexpr Vec2 place{320, 560};

// A button that takes gold, or not, and whoever taps at its place.
struct PricedButton {
    PricedButton()
    {
        // Enough for prices such as 95 and too little for 5000. The buttons only count their taps
        // and spend nothing.
        itemMgr().AddItem({objectCateID::GOLD, 0}, 1000);
        frame.wait(100ms);
    }
    Button& show(const std::string& name, const std::string& title, std::int64_t price, Node* parent = nullptr)
    {
        // The old button must still exist here. Whoever removes its parent has to clear the
        // pointer first.
        if (button)
            button->remove();
        button = &(parent ? *parent : frame.host()).add<Button>("button_gold", title);
        button->setName(name);
        button->setSize({300, 104});
        button->setPosition({place.x, screen().size().height - place.y});
        button->onTap([this] { ++taken; });
        functionCommon::setPrice(*button, objectCateID::GOLD, price);
        return *button;
    }
    int tap()  // how often something was taken
    {
        frame.play.tapAt(place);
        frame.wait(1400ms);
        // Sets the count back, so each tap is counted alone; 0 means that the button didn't take.
        return std::exchange(taken, 0);
    }
    std::string question() { return frame.play.shows("lab_tip") ? frame.play.text("lab_tip") : ""; }

    TestFrame frame;
    GameScreens screens;
    Button* button = nullptr;
    int taken = 0;
};

}

TEST_CASE("a price that is new under the finger asks first, once")
{
    PricedButton game;
    game.show("btn_up", "Upgrade", 0);
    CHECK(game.tap() == 1);
    game.show("btn_up", "Upgrade", 95);
    CHECK(game.tap() == 0);
    CHECK(game.question() == "Upgrade for 95 gold?");
    CHECK(game.tap() == 0);  // the answer doesn't lie there
    // The answer makes up for the tap that was held back: the button takes once.
    game.frame.play.tap("btn_sure");
    game.frame.wait(1s);
    CHECK(std::exchange(game.taken, 0) == 1);
    game.show("btn_up", "Upgrade", 120);
    // Having agreed once, he isn't asked about this button again, though it went from 95 to 120.
    // Another button at the same place asks anew.
    CHECK(game.tap() == 1);
    game.show("btn_other", "Sell", 120);
    CHECK(game.tap() == 0);
}

TEST_CASE("a price that was there before takes without a question, also after a window")
{
    PricedButton game;
    game.show("btn_spin", "Spin", 30);
    CHECK(game.tap() == 1);
    openWindow<WindowBase>("Won");
    game.frame.wait(1s);
    game.frame.play.tapAt({320, 20});
    game.frame.wait(1s);
    CHECK(game.tap() == 1);
    itemMgr().AddItem({objectCateID::GOLD, 0}, 1);
    game.show("btn_free", "Free", 0);
    CHECK(game.tap() == 1);
    game.show("btn_spin", "Spin", 5000);  // he can't pay: the button itself says so
    CHECK(game.tap() == 1);
}

TEST_CASE("whoever lacks more than the price is told so, not asked about the price")
{
    PricedButton game;
    game.show("btn_look", "Look", 0);
    CHECK(game.tap() == 1);
    bool isLoyal = false;
    functionCommon::askOnlyIf(game.show("btn_bless", "Bless", 95), [&isLoyal] { return isLoyal; });
    // The price is new after a free button, but the condition is false, so the tap goes straight
    // to the button.
    CHECK(game.tap() == 1);
    // A free button goes between, so that the second try begins like the first and differs by the
    // condition alone.
    game.show("btn_look", "Look", 0);
    CHECK(game.tap() == 1);
    isLoyal = true;
    functionCommon::askOnlyIf(game.show("btn_other", "Bless", 95), [&isLoyal] { return isLoyal; });
    CHECK(game.tap() == 0);
}

TEST_CASE("whoever is used to a free button is asked when the next window wants gold for it")
{
    PricedButton game;
    Button& opener = game.frame.host().add<Button>("button_green", "Chest");
    opener.setSize({300, 104});
    const auto open = [&](const std::string& act, std::int64_t price) {
        game.frame.play.tapAt({150, screen().size().height - 52});
        Node& window = functionCommon::addWidgetToCurWindow(std::make_unique<Node>());
        window.setSize(screen().size());
        // The last button went with its window, and show() would otherwise remove it a second
        // time.
        game.button = nullptr;
        game.show(price ? "btn_pay" : "btn_act", act, price, &window);
        const int taken = game.tap();
        const std::string question = game.question();
        // Nothing taken means that a question is open. It is read above and answered here, and
        // what the answer takes is cleared before the next round.
        if (taken == 0)
            game.frame.play.tap("btn_sure");
        game.frame.wait(1s);
        window.remove();
        game.taken = 0;
        return question;
    };
    CHECK(open("Open", 30) == "");  // he has read it
    CHECK(open("Start", 0) == "");
    // The free "Start" came between, so the same 30 gold that passed at first now needs a
    // question. Once he has agreed, even 40 passes.
    CHECK(open("Open", 30) == "Open for 30 gold?");
    CHECK(open("Open", 40) == "");
}
