/*
 * Uses the widgets as a player would and checks the values, texts and offsets that result. The
 * fixture gives each case a virtual clock, a new screen and a Play for that screen. Play finds
 * nodes by name or path and acts on them, while input() takes touches, keys and wheel steps
 * directly. Scenes are built by hand or parsed from a layout, and movements go on only when the
 * test advances the scheduler, which lets it stop them halfway.
 */
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Inspect.h"
#include "engine/node/Play.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/DropDown.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ListView.h"
#include "engine/widget/PageView.h"
#include "engine/widget/ScrollView.h"
#include "engine/widget/Slider.h"

#include <doctest/doctest.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// The virtual clock is in place before the screen is made, so nothing on the screen starts by the
// real one.
Node& freshRoot()
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    useScreen(std::make_unique<Screen>());
    return screen().root();
}

struct Fixture {
    ~Fixture() { useScreen(nullptr); }
    // Must stay before `play`: members are built in this order, and it is this one that installs
    // the screen Play is given.
    Node& root = freshRoot();
    Play play{screen()};
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "a slider reports each real change once, and two that follow each other come to rest")
{
    auto& one = root.add<Slider>();
    auto& other = root.add<Slider>();
    one.setRange(0, 48000);
    other.setRange(0, 48000);
    int reports = 0;
    // The two listeners set each other's slider. 12345 makes the other 48000 - 12345 = 35655,
    // which sets the first to 12345 again. That is no change, so nothing more is reported and the
    // circle ends.
    const Listener a = one.changed().connect([&](double value) {
        ++reports;
        other.setValue(48000 - value);
    });
    const Listener b = other.changed().connect([&](double value) { one.setValue(48000 - value); });
    one.setValue(12345);
    CHECK(reports == 1);
    CHECK(other.value() == 35655);
    // Comes down to the same 12345 and so isn't reported.
    one.setValue(12345.2);
    CHECK(reports == 1);
}

TEST_CASE_FIXTURE(Fixture, "an edit box counts letters, not bytes, and takes digits only where it should")
{
    root.addChild(parseLayout(R"({"children": [
        {"kind": "edit", "name": "name", "left": 0, "top": 0, "width": 200, "height": 50, "max_length": 4},
        {"kind": "edit", "name": "count", "left": 0, "top": 100, "width": 200, "height": 50, "numeric": true}]})"));
    int returned = 0;
    const Listener listening = root.get<EditBox>("name").returned().connect([&] { ++returned; });
    play.type("name", "苹果abcd");
    // Four letters, though they take eight bytes, as each of the Chinese ones takes three. A cut
    // by bytes could fall inside a letter.
    CHECK(play.text("name") == "苹果ab");
    CHECK(returned == 1);
    play.type("name", std::string(1 << 20, 'a'));  // of a whole book only what fits, and at once
    CHECK(play.text("name") == "aaaa");
    play.type("name", "苹果ab");
    play.type("count", "-1a2'; DROP");
    // The minus sign, the letters, the quote and the rest are dropped one by one; they don't make
    // the whole input invalid.
    CHECK(play.text("count") == "12");
    play.type("count", "٠٩ and ۷, ３");
    // Digits of other scripts, here two kinds of Arabic ones and a full-width one, are taken and
    // turned into plain ones.
    CHECK(play.text("count") == "0973");

    play.tap("name");
    input().keyPressed(Key::Home);
    input().keyPressed(Key::Delete);
    // Delete takes the whole first letter with its three bytes.
    CHECK(play.text("name") == "果ab");

    auto& name = root.get<EditBox>("name");
    // Sets the text again from within its own change signal. The call with an unchanged text must
    // not tell of a change, or this would never end.
    const Listener rewriting = name.changed().connect([&] { name.setText(name.text() == "x果ab" ? "X果ab" : name.text()); });
    input().typed("x");
    input().keyPressed(Key::Delete);
    // The mark stood behind the new "x", and it stays there when the listener replaces the text,
    // so Delete takes the letter after the "X".
    CHECK(play.text("name") == "Xab");
}

TEST_CASE_FIXTURE(Fixture, "a field is edited as on every desktop")
{
    root.addChild(parseLayout(R"({"kind": "edit", "name": "line", "left": 0, "top": 0, "width": 600, "height": 50})"));
    auto& line = root.get<EditBox>("line");
    play.tap("line");
    input().typed("Bread and honey");
    // The second argument extends the selection while the mark moves, here back over one word.
    // What is typed next takes the place of that word.
    input().keyPressed(Key::WordLeft, true);
    CHECK(input().focused()->selectedText() == "honey");
    input().typed("two\r\nfigs");
    // The line has only one row, so the line break, though two characters, becomes a single space.
    CHECK(line.text() == "Bread and two figs");
    input().keyPressed(Key::WordLeft, true);
    // An escape character, two bytes that aren't valid where they stand and a letter broken off
    // after two of its three bytes. They are dropped, and the good letters around them are kept.
    input().typed("\033\200fi\351gs\346\260");
    CHECK(line.text() == "Bread and two figs");
    // Text that is still being composed shows in the label but isn't part of the value yet. The
    // typed result then takes its place.
    input().focused()->composing("shui");
    CHECK(line.label().text() == "Bread and two figsshui");
    CHECK(line.text() == "Bread and two figs");
    input().typed("水");
    CHECK(line.text() == "Bread and two figs水");
    input().focused()->composing("guo");
    // Losing the focus keeps what was being composed, so "guo" becomes part of the text. The three
    // backspaces further down take it away again.
    input().focus(nullptr);
    CHECK(line.text() == "Bread and two figs水guo");
    play.tap("line");
    input().keyPressed(Key::End);
    for (int i = 0; i < 3; ++i)
        input().keyPressed(Key::Backspace);

    // A click places the mark, a second one marks the word, and a drag selects.
    const float middle = line.worldBox().middle().y;
    for (int i = 0; i < 2; ++i) {
        input().touchBegan(Touch::mouse, {line.worldBox().x + 30, middle});
        input().touchEnded(Touch::mouse, {line.worldBox().x + 30, middle});
    }
    CHECK(input().focused()->selectedText() == "Bread");
    input().touchBegan(Touch::mouse, {line.worldBox().x + 10, middle});
    input().touchMoved(Touch::mouse, {line.worldBox().right() - 2, middle});
    input().touchEnded(Touch::mouse, {line.worldBox().right() - 2, middle});
    CHECK(input().focused()->selectedText() == line.text());
    // Also lifts the selection made by the drag; otherwise Delete would take the whole text and
    // not just the "B".
    input().keyPressed(Key::Home);
    input().keyPressed(Key::Delete);
    CHECK(line.text() == "read and two figs水");
    input().keyPressed(Key::SelectAll);
    input().keyPressed(Key::Backspace);
    CHECK(line.text().empty());
}

TEST_CASE_FIXTURE(Fixture, "a tap by name fails on what a finger couldn't reach, and says why")
{
    // The window comes after btn_low and blocks, so it lies over it and keeps touches from it. Its
    // own button sits at top 100, clear of btn_low.
    root.addChild(parseLayout(R"({"children": [
        {"kind": "button", "name": "btn_low", "text": "Low", "left": 0, "top": 0, "width": 100, "height": 100},
        {"kind": "button", "name": "btn_off", "left": 700, "top": 0, "width": 100, "height": 100},
        {"kind": "button", "name": "btn_hidden", "visible": false, "left": 300, "top": 0, "width": 100, "height": 100},
        {"name": "window", "blocks": true, "left": 0, "top": 0, "width": 200, "height": 200, "children": [
            {"kind": "button", "name": "btn_high", "text": "High", "left": 0, "top": 100, "width": 100, "height": 100}]}]})"));
    CHECK_THROWS_WITH(play.tap("btn_low"), "btn_low is covered by window");
    CHECK_THROWS_WITH(play.tap("btn_off"), "btn_off is off the screen, or scrolled out of its list");
    CHECK_THROWS_WITH(play.tap("btn_hidden"), "btn_hidden is hidden");
    CHECK_THROWS_WITH(play.tap("btn_none"), "there is no btn_none");
    int taps = 0;
    root.get("btn_high").onTap([&] { ++taps; });
    play.tap("window/btn_high");
    CHECK(taps == 1);
    // A line of the tree gives kind, name, text, left, top, width and height, and "tap" at the end
    // for what answers one. Hidden nodes don't appear.
    CHECK(play.tree().find("button btn_high \"High\" 0 100 100 100 tap") != std::string::npos);
    CHECK(play.tree().find("btn_hidden") == std::string::npos);
}

TEST_CASE_FIXTURE(Fixture, "two fingers zoom round their middle, within limits")
{
    auto& view = root.add<ScrollView>();
    view.setName("map");
    view.setSize({600, 600});
    view.setInnerSize({2000, 2000});
    view.setZoomLimits(0.5f, 2);
    view.showPoint({1000, 1000});
    std::string order;
    const Listener zoomed = view.zoomed().connect([&] { order += "z"; });
    const Listener scrolled = view.scrolled().connect([&] { order += "s"; });
    play.zoom("map", 1.5f);
    // The zoom comes from the movement of two fingers and isn't met exactly, hence the tolerance.
    // At the limit further down the value is exact.
    CHECK(view.zoom() == doctest::Approx(1.5f).epsilon(0.01));
    CHECK(view.shownPoint().x == doctest::Approx(1000).epsilon(0.01));
    // The new zoom is told before the scrolling that goes with it, so a listener to the second
    // already finds the first.
    CHECK(order.find("zs") != std::string::npos);
    play.zoom("map", 9);
    CHECK(view.zoom() == 2);
    // This is the top left corner, as y grows upwards. To bring it to the middle the view would
    // have to show what lies beyond the edge, so it stops at offset 0.
    view.showPoint({0, 2000});  // a corner: the edge stays outside
    CHECK(view.offset() == Vec2{0, 0});
}

TEST_CASE_FIXTURE(Fixture, "a view knows how far it goes before it is first seen")
{
    auto& view = root.add<ScrollView>();
    // The size follows from the parent, and no frame has ended yet. The largest offset has to be
    // right all the same.
    view.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    view.setInnerSize({3000, 3000});
    // Half the way puts the middle of the view on the middle of the content, whatever the size of
    // the view: (3000 - w) / 2 + w / 2 = 1500.
    view.scrollTo(view.largestOffset() * 0.5f);
    CHECK(view.shownPoint() == Vec2{1500, 1500});
}

TEST_CASE_FIXTURE(Fixture, "pages come to rest whole")
{
    auto& pages = root.add<PageView>();
    pages.setName("pages");
    pages.setSize({600, 400});
    for (int i = 0; i < 3; ++i)
        pages.addPage(std::make_unique<Node>());
    screen().endFrame();
    int turned = -1;
    const Listener listening = pages.turned().connect([&](int page) { turned = page; });
    // A little less than half of the 600 wide page, and still enough to turn it. The second
    // afterwards lets the page slide to its place.
    play.drag("pages", {-290, 0});
    scheduler().advance(1s);
    CHECK(turned == 1);
    CHECK(pages.offset().x == 600);
    play.drag("pages", {0, 200});
    scheduler().advance(1s);
    CHECK(pages.offset().x == 600);
}

TEST_CASE_FIXTURE(Fixture, "neither a tap nor the wheel leaves a page halfway")
{
    auto& pages = root.add<PageView>();
    pages.setSize({600, 400});
    pages.placeAt({0, 0});
    for (int i = 0; i < 3; ++i)
        pages.addPage(std::make_unique<Node>());
    screen().endFrame();
    pages.showPage(1, 300ms);
    scheduler().advance(100ms);
    // Stops the turning after 100 of 300 ms, with the view between two pages. It doesn't matter
    // here which page it chooses after the finger is lifted, only that it shows that page whole.
    input().touchBegan(1, {100, 100});
    scheduler().advance(100ms);
    input().touchEnded(1, {100, 100});
    scheduler().advance(1s);
    CHECK(pages.offset().x == 600.0f * float(pages.page()));
    pages.showPage(0);
    input().wheelTurned({100, 100}, -1);
    scheduler().advance(1s);
    CHECK(pages.page() == 1);
    CHECK(pages.offset().x == 600);
}

TEST_CASE_FIXTURE(Fixture, "scrolling sideways moves rows and pages, and nothing else")
{
    // The list lies around the pages, scrolls up and down and can zoom. A step sideways must
    // change none of that, whether it falls on the pages or beside them.
    auto& below = root.add<ScrollView>();
    below.setSize({600, 800});
    below.placeAt({0, 0});
    below.setInnerSize({600, 3000});
    below.setZoomLimits(0.5f, 2);
    auto& pages = below.add<PageView>();
    pages.setSize({600, 400});
    pages.placeAt({0, 0});
    for (int i = 0; i < 3; ++i)
        pages.addPage(std::make_unique<Node>());
    screen().endFrame();
    const auto turn = [&](Vec2 point, float steps) {
        input().wheelTurnedAcross(point, steps);
        scheduler().advance(1s);
        return pages.page();
    };
    CHECK(turn({100, 100}, 1) == 1);
    CHECK(turn({100, 100}, 1) == 2);
    // The third page is the last, so another step leaves it where it is.
    CHECK(turn({100, 100}, 1) == 2);
    CHECK(turn({100, 100}, -1) == 1);
    // The point lies below the pages, which are 400 high, and so meets only the list.
    CHECK(turn({100, 600}, 1) == 1);
    CHECK(below.zoom() == 1);
    CHECK(below.offset() == Vec2{0, 0});
    setRightToLeft(true);
    CHECK(turn({100, 100}, 1) == 0);
    // The direction holds for the whole program, not just for this screen, and would turn round
    // the cases that follow.
    setRightToLeft(false);
}

TEST_CASE_FIXTURE(Fixture, "a finger takes over a view that is on its way, and its rest is told")
{
    auto& view = root.add<ScrollView>();
    view.setSize({600, 600});
    view.placeAt({0, 0});
    view.setDirection(ScrollArea::Direction::Both);
    view.setInnerSize({3000, 3000});
    screen().endFrame();
    view.showPoint({2500, 500}, 500ms);
    scheduler().advance(100ms);
    input().touchBegan(1, {300, 300});
    input().touchMoved(1, {280, 300});
    const Vec2 held = view.offset();
    scheduler().advance(1s);
    // The 400 ms left of the movement must not pull the view away from the finger.
    CHECK(view.offset() == held);
    input().touchEnded(1, {280, 300});
    scheduler().advance(1s);

    int rests = 0;
    const Listener listening = view.movementEnded().connect([&] { ++rests; });
    view.scrollTo({0, 0}, 500ms);
    scheduler().advance(100ms);
    // This touch stops the movement without a drag. The end is told all the same, and once only,
    // not again when the finger is lifted.
    input().touchBegan(1, {300, 300});
    scheduler().advance(100ms);
    input().touchEnded(1, {300, 300});
    scheduler().advance(1s);
    CHECK(rests == 1);
}

TEST_CASE_FIXTURE(Fixture, "a drop-down unfolds over everything, and folds up by a choice, the back key or a tap elsewhere")
{
    addStyles(R"({"button.test_entry": {"height": 48}})");
    root.addChild(parseLayout(R"({"children": [{"kind": "drop_down", "name": "menu", "left": 100, "top": 500, "width": 200, "height": 50,
        "entries": ["All", "Mine", "Theirs"], "entry_style": "button.test_entry"}]})"));
    auto& menu = root.get<DropDown>("menu");
    play.tap("menu");
    // The unfolded list isn't a child of the menu, so it is found under a name of its own. Its
    // entries are numbered from 0, and entry_1 is "Mine".
    play.tap("drop_down/entry_1");
    CHECK(menu.chosen() == 1);
    CHECK(play.text("menu") == "Mine");
    CHECK_FALSE(menu.isOpen());
    play.tap("menu");
    play.back();
    CHECK_FALSE(menu.isOpen());
    play.tap("menu");
    // Well to the right of the menu, which ends at 300.
    play.tapAt({600, 1100});
    CHECK_FALSE(menu.isOpen());
    forgetLayouts();
}

TEST_CASE_FIXTURE(Fixture, "the inspection finds what is cut, tiny, overlaps, leaves the screen or has no text")
{
    // Each entry but two shows one fault. "tiny" has size 18 but is drawn at half of it, and "two"
    // starts 40 to the right of "one" and 5 lower. Nothing may be said of "fine", nor of "below",
    // which lies behind a picture and can't clash with the text on top of it.
    root.addChild(parseLayout(R"({"children": [
        {"name": "fine", "text": "Fine", "left": 10, "top": 10},
        {"name": "cut", "text": "far too long for this place", "left": 10, "top": 100, "width": 100, "lines": 1},
        {"name": "small", "scale": 0.5, "left": 10, "top": 150, "children": [{"name": "tiny", "text": "+2", "size": 18}]},
        {"name": "one", "text": "over each other", "left": 10, "top": 200},
        {"name": "two", "text": "over each other", "left": 50, "top": 205},
        {"name": "out", "text": "half outside", "left": 600, "top": 300},
        {"name": "key", "text": "city_name_title", "left": 10, "top": 400},
        {"name": "below", "text": "covered", "left": 10, "top": 500},
        {"picture": "window", "left": 0, "top": 480, "width": 200, "height": 60, "children": [
            {"name": "above", "text": "covering", "left": 10, "top": 20}]}
    ]})"));
    // The list is compared with its order. Overlaps come after the other complaints, so "two" is
    // last although it stands before "out" and "key" in the layout.
    const auto complaints = inspect(screen());
    CHECK(complaints ==
          std::vector<std::string>{"layout/cut \"far too long for this place\" is cut", "layout/small/tiny \"+2\" is too small to read",
                                   "layout/out \"half outside\" leaves the screen", "layout/key \"city_name_title\" shows a key: no such text",
                                   "layout/two \"over each other\" overlaps \"over each other\""});
}

TEST_CASE_FIXTURE(Fixture, "a finger reaches what is shown, enabled, uncovered and wholly in its list")
{
    // The sheet covers btn_low, and the overlay covers everything. In the list, 200 high, field_1
    // reaches from 20 to 120 and is whole, while field_2 reaches from 150 to 250 and is cut. The
    // button "sign" sits right on the middle of field_1.
    root.addChild(parseLayout(R"({"children": [
        {"kind": "button", "name": "btn_free", "left": 0, "top": 0, "width": 100, "height": 100},
        {"kind": "button", "name": "btn_off", "left": 200, "top": 0, "width": 100, "height": 100, "enabled": false},
        {"kind": "button", "name": "btn_hidden", "left": 300, "top": 0, "width": 100, "height": 100, "visible": false},
        {"kind": "scroll", "name": "scroll", "left": 0, "top": 200, "width": 300, "height": 200, "inner_size": [300, 900], "children": [
            {"kind": "button", "name": "field_1", "left": 0, "top": 20, "width": 100, "height": 100},
            {"kind": "button", "name": "field_2", "left": 0, "top": 150, "width": 100, "height": 100},
            {"kind": "button", "name": "sign", "left": 30, "top": 50, "width": 40, "height": 40}]},
        {"kind": "button", "name": "btn_low", "left": 0, "top": 500, "width": 100, "height": 100},
        {"name": "sheet", "left": 0, "top": 450, "width": 640, "height": 200, "blocks": true},
        {"name": "overlay", "left": 0, "top": 0, "width": 640, "height": 1136, "blocks": true}]})"));
    const Node& overlay = root.get("overlay");
    CHECK(!play.reachable("btn_free"));
    // The node given as the second argument doesn't count as a cover, so what lies under the
    // overlay can be reached.
    CHECK(play.reachable("btn_free", &overlay) == &root.get("btn_free"));
    for (const char* const name : {"btn_off", "btn_hidden", "btn_low", "field_2", "btn_unknown"}) {
        CAPTURE(name);
        CHECK(!play.reachable(name, &overlay));
    }
    // The star stands for the rest of a name. field_1 is found although another button covers its
    // middle, so looking at the middle alone wouldn't do.
    CHECK(play.reachable("field_*", &overlay) == &root.get("field_1"));
    // Now field_1 reaches from -80 to 20 and is cut at the top, while field_2 lies whole between
    // 50 and 150.
    root.get<ScrollView>("scroll").scrollTo({0, 100});
    CHECK(play.reachable("field_*", &overlay) == &root.get("field_2"));
}
