/*
 * Loads small layouts from JSON and checks where their nodes end up, how styles combine and how
 * often texts are measured. Each test gets a new screen from the fixture, and load() hangs the
 * parsed nodes under its root. Expected places count from the top left, as in the layouts, and
 * fromTop() translates the engine's boxes, which count from the bottom.
 */
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

#include <doctest/doctest.h>

using namespace engine;

namespace {

struct Fixture {
    Fixture() { useScreen(std::make_unique<Screen>()); }
    // The direction of the language is global and would outlive the screen, so it is put back for
    // the tests that follow.
    ~Fixture()
    {
        setRightToLeft(false);
        useScreen(nullptr);
    }
    Node& load(std::string_view json) { return screen().root().addChild(parseLayout(json)); }
};

// Turns the upper edge around: on a screen 1136 high, a box whose top is at 60 lies 1076 from
// above.
Rect fromTop(const Node& node)
{
    const Rect box = node.worldBox();
    return {box.x, screen().size().height - box.top(), box.width, box.height};
}

}  // namespace

TEST_CASE_FIXTURE(Fixture, "nodes stand where the layout says, measured from the edges it names")
{
    Node& layout = load(R"({"children": [
        {"name": "plain",    "left": 10, "top": 20, "width": 30, "height": 40},
        {"name": "far",      "right": 10, "bottom": 20, "width": 30, "height": 40},
        {"name": "stretched","left": 12, "right": 12, "top": 100, "bottom": 36, "children": [
            {"name": "inner", "right": 0, "bottom": 0, "width": 10, "height": 10}]},
        {"name": "centred",  "middle": "xy", "left": 7, "width": 40, "height": 36},
        {"name": "at",       "at": [100, 200], "width": 20, "height": 20}
    ]})");
    const auto check = [&](std::string_view name, Rect expected) {
        CAPTURE(name);
        CHECK(fromTop(layout.get(name)) == expected);
    };
    check("plain", {10, 20, 30, 40});
    // The screen is 640 by 1136: 640 - 10 - 30 = 600 across and 1136 - 20 - 40 = 1076 down.
    check("far", {600, 1076, 30, 40});
    // Two opposite edges fix the size: 640 - 24 = 616 wide and 1136 - 136 = 1000 high.
    check("stretched", {12, 100, 616, 1000});
    check("inner", {618, 1090, 10, 10});
    // Beside "middle", "left" shifts from the centre: (640 - 40) / 2 + 7 = 307.
    check("centred", {307, 550, 40, 36});
    // "at" names the centre of the node, so half its size comes off on both axes.
    check("at", {90, 190, 20, 20});

    screen().resize({640, 960});
    // Only the height shrinks, by 176, and the inner node follows the lower edge of its parent.
    CHECK(fromTop(layout.get("stretched")) == Rect{12, 100, 616, 824});
    CHECK(fromTop(layout.get("inner")) == Rect{618, 914, 10, 10});
}

TEST_CASE_FIXTURE(Fixture, "a right-to-left language mirrors places, but nothing that stays upright")
{
    setRightToLeft(true);
    Node& layout = load(R"({"children": [
        {"name": "left", "left": 10, "top": 0, "width": 30, "height": 40},
        {"kind": "row", "name": "row", "left": 0, "top": 100, "gap": 10, "children": [
            {"name": "first", "width": 20, "height": 20}, {"name": "second", "width": 30, "height": 20}]},
        {"upright": true, "left": 0, "right": 0, "top": 0, "bottom": 0, "children": [
            {"name": "map", "left": 10, "top": 0, "width": 30, "height": 40}]}
    ]})");
    // The distance from the left now counts from the right: 640 - 10 - 30 = 600. The row begins at
    // the right edge as well, so its second node ends 10 left of the first, at 620 - 10 - 30 =
    // 580.
    CHECK(fromTop(layout.get("left")).x == 600);
    CHECK(fromTop(layout.get("first")).x == 620);
    CHECK(fromTop(layout.get("second")).x == 580);
    CHECK(fromTop(layout.get("map")).x == 10);
}

TEST_CASE_FIXTURE(Fixture, "rows and columns follow their texts")
{
    Node& layout = load(R"({"children": [
        {"kind": "column", "name": "column", "left": 0, "top": 0, "width": 200, "gap": 5, "stretch": true, "children": [
            {"name": "lab_long", "text": "short", "size": 20},
            {"name": "below", "height": 10}]},
        {"kind": "row", "left": 0, "top": 500, "width": 300, "height": 50, "children": [
            {"name": "fixed", "width": 100, "height": 10}, {"name": "rest", "grow": 1, "height": 10}]}
    ]})");
    // One line of 20 and the gap of 5. No frame is ended in this test, so asking for a box must
    // bring the layout up to date.
    CHECK(fromTop(layout.get("below")).y == 25);
    layout.get<Label>("lab_long").setText("thirty letters need two lines.");
    // The second line adds 24, which makes 44 + 5 = 49, and the column ends 10 further down.
    CHECK(fromTop(layout.get("below")).y == 49);
    CHECK(layout.get("column").height() == 59);
    // A hidden node gives up its gap along with its height, so the next one moves to the very top.
    layout.get("lab_long").setVisible(false);
    CHECK(fromTop(layout.get("below")).y == 0);
    CHECK(layout.get("rest").width() == 200);
}

TEST_CASE_FIXTURE(Fixture, "styles take over from each other, and the node has the last word")
{
    addStyles(R"({
        "button.test": {"picture": "a", "height": 90, "title": {"size": 28, "color": "#010203"}},
        "button.test.small": {"like": "button.test", "height": 44, "title": {"size": 20}}
    })");
    Node& layout = load(R"({"children": [{"name": "btn", "style": "button.test.small", "text": "Go", "width": 120}]})");
    auto& button = layout.get<Button>("btn");
    // The height comes from the smaller style and the width from the node. Below, the colour of
    // the title is still that of the style it is like.
    CHECK(button.size() == Size{120, 44});
    CHECK(button.titleLabel().textStyle().size == 20);
    CHECK(button.titleLabel().color() == Color::hex(0x010203));
    std::string told;
    setErrorHandler([&](const std::string& what) { told = what; });
    // An unknown style is reported, yet the node is made all the same.
    CHECK(load(R"({"children": [{"name": "btn", "style": "button.none"}]})").find("btn"));
    // The handler refers to a local string and must be gone before that is.
    setErrorHandler({});
    CHECK(told == "there is no style 'button.none'");
    forgetLayouts();
}

TEST_CASE_FIXTURE(Fixture, "a change measures what it touches once, and nothing else")
{
    struct Counting final : TextShaper {
        // Fetched before counting takes over as the shaper; afterwards it would find itself and
        // call itself without end.
        TextShaper& inner = textShaper();
        int shaped = 0;
        std::shared_ptr<const TextBlock> shape(const TextRequest& request) override
        {
            ++shaped;
            return inner.shape(request);
        }
    } counting;
    useTextShaper(&counting);
    Node& column = load(R"({"kind": "column", "stretch": true})");
    for (int i = 0; i < 300; ++i) {
        column.addChild(parseLayout(R"({"kind": "row", "height": 56, "children": [
            {"name": "lab_name", "text": "Food"}, {"kind": "column", "children": [{"text": "842.6k"}]}]})"));
    }
    screen().endFrame();
    // 300 rows with two texts each. The next frame and a change of the screen's height must not
    // measure any of them again.
    CHECK(counting.shaped == 600);
    screen().endFrame();
    screen().resize({640, 960});
    screen().endFrame();
    CHECK(counting.shaped == 600);
    column.get<Label>("lab_name").setText("Wood");
    screen().endFrame();
    CHECK(counting.shaped == 601);

    Label& hidden = column.get<Label>("lab_name");
    hidden.setVisible(false);
    hidden.setText("Stone");
    hidden.setText("Ore");
    screen().endFrame();
    // A hidden text isn't measured, however often it changes.
    CHECK(counting.shaped == 601);
    // The counting shaper lives on this stack frame, so it must not stay in use.
    useTextShaper(nullptr);
}
