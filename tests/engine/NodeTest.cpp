/*
 * Builds small scenes by hand and checks them through calls that a game would use. Each case
 * starts with a new screen from the fixture and hangs its nodes under that screen's root. Touches
 * go in through input(), and what comes out is read from counters in handlers, from positions and
 * from the list of children. Where time matters, a case installs a scheduler with a virtual clock
 * and moves it on itself, so the results don't depend on the speed of the machine.
 */
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"

#include <doctest/doctest.h>

using namespace engine;
using namespace std::chrono_literals;

namespace {

// Writes a sign and the name for each hook, so that one comparison of the string checks both which
// hooks ran and in which order. The string is only referred to and must outlive the node, because
// leaving and cleaning up write to it too.
class Diary final : public Node {
public:
    Diary(std::string name, std::string& page) : page_(page) { setName(std::move(name)); }

private:
    void onEnter() override { page_ += "+" + name(); }
    void onExit() override { page_ += "-" + name(); }
    void onCleanup() override { page_ += "x" + name(); }

    std::string& page_;
};

Node& freshRoot()
{
    useScreen(std::make_unique<Screen>());
    return screen().root();
}

struct Fixture {
    // Runs after the body of the test, when the counters and strings declared there are already
    // gone. Nodes still on the root by then must not reach for them.
    ~Fixture() { useScreen(nullptr); }
    Node& root = freshRoot();
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "hooks run from the top on entering and from the bottom on leaving")
{
    std::string page;
    auto& parent = root.add<Diary>("a", page);
    parent.add<Diary>("b", page);
    CHECK(page == "+a+b");

    page.clear();
    // The pointer now owns the nodes, so `parent` stays valid while they are off the screen.
    // Detaching writes no "x": cleaning up belongs to removal.
    NodePtr<> detached = parent.detach();
    CHECK(page == "-b-a");
    root.addChild(std::move(detached));
    CHECK(page == "-b-a+a+b");

    page.clear();
    parent.remove();
    // Both nodes leave before either is cleaned up, and in both rounds the child comes before its
    // parent.
    CHECK(page == "-b-axbxa");
}

TEST_CASE_FIXTURE(Fixture, "a node may remove itself, its parent and its neighbours while it is being tapped")
{
    auto& window = root.add<Node>();
    window.setSize({300, 300});
    auto& button = window.add<Button>();
    button.setSize({100, 100});
    button.setPosition({100, 100});
    // Turns false once the button is gone. It is asked inside the button's own handler as well, so
    // removal has to show at once and not only after the touch or the frame.
    const NodeRef<Button> looking(button);
    button.onTap([&] {
        window.remove();
        CHECK_FALSE(looking);
    });
    input().touchBegan(1, {100, 100});
    input().touchEnded(1, {100, 100});
    CHECK_FALSE(looking);
    screen().endFrame();
    CHECK(root.children().empty());
}

TEST_CASE_FIXTURE(Fixture, "a moved finger is no tap, and what swallows hides what lies behind")
{
    int front = 0;
    int behind = 0;
    // Both nodes get the same size and place, so they cover each other wholly and the one added
    // later lies in front. The handler refers to the caller's counter, not to the parameter, and
    // may run after this lambda has returned.
    const auto add = [&](int& taps) -> Node& {
        Node& node = root.add<Node>();
        node.setSize({100, 100});
        node.onTap([&taps] { ++taps; });
        return node;
    };
    add(behind);
    Node& upper = add(front);
    const auto tap = [](Vec2 from, Vec2 to) {
        input().touchBegan(1, from);
        input().touchEnded(1, to);
    };
    tap({50, 50}, {52, 50});
    CHECK(front == 1);
    CHECK(behind == 0);
    tap({50, 50}, {65, 50});
    CHECK(front == 1);
    upper.setSwallows(false);
    tap({50, 50}, {50, 50});
    CHECK(front == 2);
    CHECK(behind == 1);
}

TEST_CASE_FIXTURE(Fixture, "a click may slide by small steps, but neither jump nor go far away")
{
    Node& node = root.add<Node>();
    node.setSize({100, 100});
    int taps = 0;
    node.onTap([&] { ++taps; });
    // Presses at {50, 50}, makes the given number of equal moves and lets go at the last point.
    // The count starts anew each time, so the result is the clicks of this one press.
    const auto tapsAfter = [&](int steps, Vec2 step, float pixel = 1) {
        taps = 0;
        Vec2 point{50, 50};
        input().touchBegan(Touch::mouse, point, pixel);
        for (; steps > 0; --steps)
            input().touchMoved(Touch::mouse, point = point + step);
        input().touchEnded(Touch::mouse, point);
        return taps;
    };
    // {4, 4} is about 5.7 long and still clicks, while {5, 0} is shorter and doesn't. Straight
    // distance can't be the measure, so don't put it in place of a look at each axis.
    CHECK(tapsAfter(1, {4, 4}) == 1);
    CHECK(tapsAfter(1, {5, 0}) == 0);
    CHECK(tapsAfter(1, {5, 0}, 1.6f) == 1);  // three pixels of a small window
    // Thirty steps come to 90 on each axis, a hundred to 300. With equal steps only the whole way
    // differs, so it has a limit of its own beside the one for a single step.
    CHECK(tapsAfter(30, {3, 3}) == 1);
    CHECK(tapsAfter(100, {3, 3}) == 0);
}

TEST_CASE_FIXTURE(Fixture, "children stand in drawing order as soon as they are added or moved")
{
    // The child is added before the argument of setTag is worked out, so the size already counts
    // it and the tags run from 1 to 5.
    for (const int order : {3, 1, 2, 1, -1})
        root.addChild(std::make_unique<Node>(), order).setTag(int(root.children().size()));
    const auto tags = [&] {
        std::string found;
        for (const auto& child : root.children())
            found += std::to_string(child->tag());
        return found;
    };
    // Tags 2 and 4 share the order 1 and keep the sequence in which they were added. Tag 5 with
    // order -1 comes first, tag 1 with order 3 last.
    CHECK(tags() == "52431");
    // Index 2 is the node with tag 4. Its new order 4 is above the 3 of tag 1, so it goes to the
    // end.
    root.children()[2]->setOrder(4);
    CHECK(tags() == "52314");
}

TEST_CASE_FIXTURE(Fixture, "only what answers a tap is asked for it; a finger that is lifted is told anyway")
{
    auto& button = root.add<Button>();
    button.setSize({100, 100});
    button.setPosition({100, 100});
    int asked = 0;
    int lifted = 0;
    // Lets every tap through and only counts the questions.
    input().setTapGate([&](Node&) { return ++asked > 0; });
    const Listener fingers = input().lifted().connect([&](Vec2) { ++lifted; });
    const auto touch = [&] {
        input().touchBegan(1, {100, 100});
        input().touchMoved(1, {109, 100});  // fingers are not so steady
        input().touchEnded(1, {109, 100});
    };
    touch();
    CHECK(asked == 0);
    int taps = 0;
    button.onTap([&] { ++taps; });
    touch();
    // The third touch raises neither `asked` nor `taps`, but the lifted finger is still told,
    // hence three lifts for three touches.
    button.setEnabled(false);
    touch();
    CHECK(asked == 1);
    CHECK(taps == 1);
    CHECK(lifted == 3);
}

TEST_CASE_FIXTURE(Fixture, "points go through position, anchor, scale and rotation and back")
{
    Node& node = root.add<Node>();
    node.setSize({100, 50});
    node.setAnchor({0.5f, 0.5f});
    node.setPosition({200, 300});
    // The anchor lies at {50, 25} inside the node, so its corner is at 200 - 50 and 300 - 25.
    CHECK(node.convertToWorld({0, 0}) == Vec2{150, 275});
    node.setRotation(90);  // clockwise: the right side points down
    // This point is 50 to the right of the anchor. A quarter turn clockwise puts it 50 below, at
    // {200, 250}, as y grows upwards.
    const Vec2 right = node.convertToWorld({100, 25});
    CHECK(right.x == doctest::Approx(200));
    CHECK(right.y == doctest::Approx(250));
    node.setScale({-2, 1});
    const Vec2 back = node.convertToNode(node.convertToWorld({10, 20}));
    CHECK(back.x == doctest::Approx(10));
    CHECK(back.y == doctest::Approx(20));
}

TEST_CASE_FIXTURE(Fixture, "actions lose no time between each other, pause with a detached node and end with a removed one")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Node& node = root.add<Node>();
    int called = 0;
    node.run(sequence(moveTo(100ms, {100, 0}), call([&] { ++called; }), moveBy(100ms, {0, 50})));
    scheduler().advance(150ms);
    CHECK(called == 1);
    // The first move uses up 100 of the 150 ms, and the other 50 are half of the second move,
    // hence 25. The tolerance is wide, but it still refuses 0, where the node would stand if the
    // rest of the step were lost.
    CHECK(node.position().y == doctest::Approx(25).epsilon(0.7));

    NodePtr<> detached = node.detach();
    const Vec2 place = node.position();
    scheduler().advance(1s);
    CHECK(node.position() == place);
    root.addChild(std::move(detached));
    scheduler().advance(1s);
    CHECK(node.position() == Vec2{100, 50});

    node.run(forever(sequence(delay(10ms), call([&] {
                                  ++called;
                                  node.remove();
                              }))));
    scheduler().advance(1s);
    // The action would repeat every 10 ms for a whole second, but the node removes itself in the
    // first round, so the count rises by one only.
    CHECK(called == 2);
    CHECK_FALSE(scheduler().needsFrames());
}

TEST_CASE_FIXTURE(Fixture, "whoever hops while he is hidden stands in his place when he appears")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Node& node = root.add<Node>();
    node.setPlacement({.left = 50, .bottom = 40});
    node.setVisible(false);
    node.run(jumpBy(400ms, Vec2{}, 12));
    scheduler().advance(100ms);
    node.setVisible(true);
    scheduler().advance(100ms);
    CHECK(node.position().x == 50);
    // After 200 of 400 ms the jump is at its top, 12 above the 40 of the placement.
    CHECK(node.position().y == doctest::Approx(52).epsilon(0.05));
    scheduler().advance(1s);
    CHECK(node.position() == Vec2{50, 40});
}

TEST_CASE_FIXTURE(Fixture, "nothing needs drawing until something visible changes")
{
    Node& hidden = root.add<Node>();
    Node& node = hidden.add<Node>();
    hidden.setVisible(false);
    screen().endFrame();
    struct Nothing final : Canvas {
        void picture(const Frame&, const Rect&, const Paint&) override {}
        void picturePart(const Frame&, const Rect&, const Rect&, const Paint&) override {}
        void nineSlice(const Frame&, const Insets&, const Rect&, const Paint&) override {}
        void text(const TextBlock&, Vec2, const Paint&) override {}
        void rectangle(const Rect&, const Paint&) override {}
        void triangles(const Frame*, std::span<const Vertex>, const Paint&) override {}
        void custom(Painter&, const Rect&, const Paint&) override {}
        void pushClip(const Clip&, const Paint&) override {}
        void popClip() override {}
    } canvas;
    // Drawing once settles what building the scene left to be drawn, so the next check sees the
    // effect of the move alone. The canvas ignores all it is given.
    screen().draw(canvas);
    node.setPosition({5, 5});
    screen().endFrame();
    CHECK_FALSE(screen().needsDrawing());
    hidden.setVisible(true);
    screen().endFrame();
    CHECK(screen().needsDrawing());
}
