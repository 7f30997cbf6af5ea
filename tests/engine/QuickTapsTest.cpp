/*
 * Checks which taps are held back when several come quickly at one place. The fixture puts buttons
 * there, taps them and counts the taps that get through, moving the scheduler on by a set time
 * after each. Handlers change titles or add, remove and hide nodes, so that a later tap finds
 * something new under the same finger.
 */
#include "tests/engine/FreshEngine.h"

#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"
#include "engine/widget/Slider.h"

#include <doctest/doctest.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

class Finger : FreshEngine {
public:
    static constexpr Vec2 place{300, 300};

    Button& addButton(Node& parent, std::string title, std::function<void()> tapped = {})
    {
        Button& button = parent.add<Button>("", std::move(title));
        button.setName("btn_" + std::to_string(parent.children().size()));
        button.setSize({200, 80});
        button.setPosition(place);
        // Counts first and then calls the test's own step. A later onTap on the same button takes
        // the place of this handler, and such taps count only if the new one does so itself.
        button.onTap([this, tapped = std::move(tapped)] {
            ++taps;
            if (tapped)
                tapped();
        });
        return button;
    }
    void tap(Vec2 point = place)
    {
        input().touchBegan(1, point);
        input().touchEnded(1, point);
        screen().endFrame();
    }
    // Time also passes after the last tap, so whatever follows comes at least `apart` later.
    int tapsAfter(int times, std::chrono::milliseconds apart)
    {
        taps = 0;
        for (; times > 0; --times) {
            tap();
            scheduler().advance(apart);
        }
        return taps;
    }

    // Reads the screen that is there once the base class has been built.
    Node& root = screen().root();
    int taps = 0;
};

}  // namespace

TEST_CASE_FIXTURE(Finger, "a quick second tap means what the first one meant")
{
    Button& button = addButton(root, "");
    const auto tapsOn = [&](const std::string& before, const std::string& after) {
        // Without this the taps of the previous call would still weigh on the first one here.
        input().quickTaps().forget();
        button.setTitle(before);
        button.onTap([&, after] {
            ++taps;
            button.setTitle(after);
        });
        return tapsAfter(2, 300ms);
    };
    CHECK(tapsOn("Collect", "Collect") == 2);
    // The titles differ only in their numbers, so the second tap still means the same.
    CHECK(tapsOn("3 left: 1,200", "2 left: 900") == 2);
    CHECK(tapsOn("Use", "Buy and use") == 1);
}

TEST_CASE_FIXTURE(Finger, "what opens under a finger can be read before it is answered")
{
    int answers = 0;
    addButton(root, "Occupy", [&] {
        Button& ok = addButton(root, "OK");
        ok.onTap([&] {
            ++answers;
            ok.remove();
        });
    });
    CHECK(tapsAfter(5, 300ms) == 1);  // who hammers has to pause
    CHECK(answers == 0);
    // With the 300 ms after the last of the five taps this makes a pause of 500 ms, and then OK
    // answers.
    scheduler().advance(200ms);
    tap();
    CHECK(answers == 1);
    tap();  // nor does closing it press what lies below
    CHECK(taps == 1);
    tap(Finger::place + Vec2{60, 0});  // elsewhere nobody waits
    CHECK(taps == 2);
}

TEST_CASE_FIXTURE(Finger, "in a list the next row takes the place of the last one")
{
    auto& list = root.add<ScrollView>();
    list.setSize({640, 1000});
    Node& column = list.setContent(std::make_unique<Node>());
    column.setSize({640, 1000});
    // A lambda can't call itself by name here, so it is handed to itself as the last argument.
    const auto addRow = [&](int number, const std::string& title, const auto& addNext) -> void {
        Node& row = column.add<Node>();
        row.setName("row_" + std::to_string(number));
        addButton(row, title, [&row, number, &addNext] {
            row.remove();
            addNext(number + 1, number < 3 ? "Collect" : "Go there", addNext);
        });
    };
    addRow(1, "Collect", addRow);
    // Rows 1 to 3 say "Collect" and go at 0, 150 and 300 ms. The fourth says "Go there", and the
    // three taps left over don't press it.
    CHECK(tapsAfter(6, 150ms) == 3);
}

TEST_CASE_FIXTURE(Finger, "what has been paid for isn't paid again at once, however long the answer takes")
{
    addButton(root, "Upgrade now", [] { input().quickTaps().paid(); });
    CHECK(tapsAfter(5, 150ms) == 2);  // at 0 and 450

    scheduler().advance(1s);
    Button& buy = addButton(root, "Buy");
    buy.onTap([&] {
        ++taps;
        input().quickTaps().paid();
        buy.setTitle("Use");
    });
    // Here the title changes with the payment, so even the taps at 700 ms and later are held back
    // while the tapping goes on.
    CHECK(tapsAfter(5, 350ms) == 1);  // nor is it used unseen
    buy.remove();

    scheduler().advance(1s);
    tap();
    scheduler().advance(600ms);
    // The tap comes 900 ms after the payment, longer than the 450 that sufficed above, but only
    // 300 after this call, which starts the wait again.
    input().quickTaps().renew();  // a wait is over
    scheduler().advance(300ms);
    taps = 0;
    tap();
    CHECK(taps == 0);
}

TEST_CASE_FIXTURE(Finger, "a touch that may not tap can still drag")
{
    auto& slider = root.add<Slider>();
    slider.setSize({400, 60});
    slider.setPosition(place);
    slider.setVisible(false);
    addButton(root, "How many?", [&] {
        // The button was added last, so it hides itself and uncovers the slider at the same place.
        root.children().back()->setVisible(false);
        slider.setVisible(true);
    });
    tap(place + Vec2{50, 0});
    tap(place + Vec2{50, 0});
    CHECK(slider.value() == 0);
    input().touchBegan(1, place + Vec2{50, 0});
    input().touchMoved(1, place + Vec2{100, 0});
    input().touchEnded(1, place + Vec2{100, 0});
    // The drag ends 100 to the right of the middle of a slider 400 wide, which is three quarters
    // of its length.
    CHECK(slider.value() == doctest::Approx(75));
}
