/*
 * Checks where typed text, keys and the wheel go when nobody has pointed at a target. The fixture
 * takes its screen and its virtual clock from FreshEngine, and the tests send input straight to
 * input() and let time pass with wait().
 */
#include "tests/engine/FreshEngine.h"

#include "engine/layout/Layout.h"
#include "engine/node/Play.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ScrollView.h"

#include <doctest/doctest.h>
#include <fmt/format.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// The base is built before the members, so root and play already refer to the new screen.
struct Fixture : FreshEngine {
    // Ends a frame so that the page has its place and inner size before input reaches it.
    ScrollView& addPage(float y, float height, float inner)
    {
        auto& page = root.add<ScrollView>();
        page.placeAt({0, y});
        page.setSize({640, height});
        page.setInnerSize({640, inner});
        screen().endFrame();
        return page;
    }
    void wait(Duration span)
    {
        scheduler().advance(span);
        screen().endFrame();
    }

    Node& root = screen().root();
    Play play{screen()};
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "tab and return lead from field to field, and return then asks the page")
{
    root.addChild(parseLayout(R"({"children": [
        {"kind": "edit", "name": "x", "left": 0, "top": 0, "width": 200, "height": 50},
        {"kind": "edit", "name": "hidden", "left": 0, "top": 100, "width": 200, "height": 50, "visible": false},
        {"kind": "edit", "name": "y", "left": 0, "top": 200, "width": 200, "height": 50}]})"));
    int answers = 0;
    const Listener page = input().onReturn([&] { return ++answers > 0; });
    const auto write = [](std::string_view text, Key key) {
        input().typed(text);
        input().keyPressed(key);
    };
    input().keyPressed(Key::Return);  // an empty field comes before the page's answer
    CHECK(input().focused());
    input().focus(nullptr);
    // Text without a focus goes to x, and Return leads on to y because that is still empty. Tab
    // then passes over the hidden field and returns to x, where 56 replaces 12.
    write("12", Key::Return);  // whoever just writes means the first field
    write("34", Key::Tab);
    CHECK(answers == 0);
    write("56", Key::Return);  // y is filled
    CHECK(answers == 1);
    CHECK(play.text("x") == "56");
    CHECK(play.text("y") == "34");
}

TEST_CASE_FIXTURE(Fixture, "whoever writes without choosing goes on in the only field, or gives another number")
{
    // Plain text goes on after what is there, 12 to 1234. In a numeric field the first digit
    // replaces the old number and the second follows it, which gives 34.
    for (const auto& [field, written] : {std::pair{R"("text": "12")", "1234"}, std::pair{R"("text": "12", "numeric": true)", "34"}}) {
        const NodeRef<> page =
            root.addChild(parseLayout(fmt::format(R"({{"children": [{{"kind": "edit", "name": "x", "width": 200, "height": 50, {}}}]}})", field)));
        input().typed("3");
        input().typed("4");
        CHECK(play.text("x") == written);
        // The field has to go, or the next round would no longer have an only field.
        page->remove();
    }
}

TEST_CASE_FIXTURE(Fixture, "a quick wheel goes as far as a slow one, and keys move only what lies on top")
{
    ScrollView& below = addPage(0, 1136, 9000);
    auto& shade = root.add<Node>();  // as it lies around every window
    shade.setSize(root.size());
    shade.onTap([] {});
    ScrollView& page = addPage(100, 900, 9000);
    for (const auto apart : {250ms, 15ms}) {
        page.scrollToStart();
        for (int i = 0; i < 8; ++i) {
            input().wheelTurned({300, 500}, -1);
            wait(apart);
        }
        wait(1s);
        // Eight notches of 90 make 720, whether or not the next one comes while the page still
        // moves.
        CHECK(page.offset().y == 720);
    }
    input().keyPressed(Key::PageDown);
    wait(1s);
    // A page down moves by the height of the page less 90, so a strip of the old view stays
    // visible.
    CHECK(page.offset().y == 720 + 900 - 90);

    page.onTap([] {});
    page.setSwallows(true);
    // The page can no longer scroll but still lies on top, so the key must not reach the one
    // below.
    page.setScrollable(false);
    input().keyPressed(Key::PageDown);
    wait(1s);
    CHECK(below.offset().y == 0);
}
