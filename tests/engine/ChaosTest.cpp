/*
 * Plays thirty seeded rounds of random changes to a node tree while that tree is calling its
 * nodes. Each step feeds touches and 33 ms of virtual time to the screen, which sets off the
 * callbacks; these end in doSomethingRash, which may add, remove or move nodes and so set off more
 * of them. After each frame checkWhole walks the tree from the root.
 */
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <doctest/doctest.h>

#include <random>

using namespace engine;
using namespace std::chrono_literals;

// Nodes that do something rash whenever they are called: in hooks, taps, actions, timers and while rows are filled.
// Nothing is checked but that the tree stays whole; the sanitizers see the rest.
namespace {

// The single source of chance, seeded anew for each round, so that a captured seed plays the same
// round again.
std::mt19937 dice;
// Gives 0 to limit - 1. The limit must be above zero, as it divides.
int below(int limit)
{
    return int(dice() % unsigned(limit));
}
// Counts the rash acts that are nested in each other. Adding a node can call its onEnter, which
// may add another; the sixth level returns at once, so the chain ends.
int depth = 0;
// Keeps detached nodes alive outside the tree until a later act puts them back or the round ends.
std::vector<NodePtr<>> detached;

void doSomethingRash(Node& self);

class RashRow final : public Arrange {
public:
    RashRow() : Arrange(Kind::Column)
    {
        add<Button>().onTap([this] { doSomethingRash(*this); });
    }
    void setData(int height)
    {
        // The button may be gone by now, since a rash act can hit any node of the tree.
        children().empty() ? void() : children().front()->setHeight(float(20 + height));
        if (below(20) == 0)
            doSomethingRash(*this);
    }
};

class RashNode final : public Arrange {
public:
    RashNode() : Arrange(Kind(below(3)))
    {
        setColumns(2);
        onTap([this] { doSomethingRash(*this); });
        keep(scheduler().every(std::chrono::milliseconds{20 + below(100)}, [this] {
            if (below(4) == 0)
                doSomethingRash(*this);
        }));
    }

private:
    void onEnter() override
    {
        if (below(6) == 0)
            doSomethingRash(*this);
    }
    void onExit() override
    {
        if (below(6) == 0)
            doSomethingRash(*this);
    }
};

// Walks down from the root and goes one level deeper three times out of four, so the root itself
// can be the answer.
Node& anyNode()
{
    Node* node = &screen().root();
    while (!node->children().empty() && below(4) != 0)
        node = node->children()[std::size_t(below(int(node->children().size())))].get();
    return *node;
}

void doSomethingRash(Node& self)
{
    if (depth > 4)
        return;
    ++depth;
    Node& other = below(3) == 0 ? anyNode() : self;
    switch (below(11)) {
    case 0:
    case 1: other.isAlive() ? void(other.add<RashNode>()) : void(); break;
    case 2: other.remove(); break;
    case 3:
        if (NodePtr<> taken = other.detach())
            detached.push_back(std::move(taken));
        break;
    case 4:
        if (!detached.empty() && anyNode().isAlive()) {
            // The node leaves the vector before it is added: addChild may call hooks that change
            // the vector themselves.
            NodePtr<> back = std::move(detached.back());
            detached.pop_back();
            screen().root().addChild(std::move(back), below(5) - 2);
        }
        break;
    case 5: other.run(forever(sequence(delay(30ms), call([&other] { doSomethingRash(other); })))); break;
    case 6: other.stopActions(); break;
    case 7: other.setVisible(below(3) != 0); break;
    case 8: other.setOrder(below(7) - 3); break;
    case 9: {
        auto& list = screen().root().add<ListView>();
        list.setSize({200, 300});
        list.show<RashRow>(std::vector<int>(std::size_t(below(60)), below(50)));
        break;
    }
    case 10:
        // The loop must end after the first list, because filling its rows can change the very
        // children it runs over.
        for (const auto& child : screen().root().children()) {
            if (auto* const list = dynamic_cast<ListView*>(child.get())) {
                list->show<RashRow>(std::vector<int>(std::size_t(below(60)), below(50)));
                list->scrollTo({0, float(below(900))}, below(2) * 50ms);
                break;
            }
        }
        break;
    }
    --depth;
}

void checkWhole(const Node& node)
{
    REQUIRE(node.isAlive());
    REQUIRE(node.isRunning());
    for (const auto& child : node.children()) {
        REQUIRE(child->parent() == &node);
        checkWhole(*child);
    }
}

}  // namespace

TEST_CASE("the tree stays whole whatever its nodes do while they are being called")
{
    for (unsigned seed = 1; seed <= 30; ++seed) {
        CAPTURE(seed);
        dice.seed(seed);
        useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
        useScreen(std::make_unique<Screen>());
        for (int step = 0; step < 150; ++step) {
            if (screen().root().children().size() < 3)
                screen().root().add<RashNode>().setSize({300, 300});
            if (screen().root().children().size() > 40)
                screen().root().removeChildren();
            const Vec2 point{float(below(300)), float(below(300))};
            input().touchBegan(step % 3, point);
            input().touchMoved(step % 3, point + Vec2{float(below(40)), float(below(40))});
            scheduler().advance(33ms);
            // The finger lifted is often not the one put down: step 2 begins with finger 2 and
            // ends finger 0. Finger 2 is never lifted.
            input().touchEnded(step % 2, point);
            screen().endFrame();
            checkWhole(screen().root());
        }
        // Detached nodes go while their screen still stands, then the screen, and the removed
        // nodes last, so that none reach the next seed.
        detached.clear();
        useScreen(nullptr);
        buryRemovedNodes();
    }
}
