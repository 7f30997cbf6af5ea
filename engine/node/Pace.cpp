/*
 * Holds the pace of the few nodes whose time doesn't pass normally, and slows down a scene that
 * nobody touches. updateRest() weighs the idle time each frame and, when the state changes, sets
 * the scene's pace to 0 or back to 1. paceOf() then multiplies what applies to a node.
 */
#include "engine/node/Pace.h"

#include "engine/base/Scheduler.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace engine {
namespace {

// One battle and the few things that stand still in it: kept here, so that a plain node needs no room for it.
std::vector<std::pair<NodeRef<>, float>>& paces()
{
    static std::vector<std::pair<NodeRef<>, float>> all;
    return all;
}

struct Resting {
    NodeRef<> scene;
    std::function<bool()> mayRest;
    Duration since{};  // who watched a film before it hasn't touched it yet, either
    Rest now = Rest::None;
    Duration wokenUp{};
};
Resting& resting()
{
    static Resting known;
    return known;
}

bool isPartOf(const Node* node, const Node* whole)
{
    while (node && node != whole)
        node = node->parent();
    return node != nullptr;
}

}  // namespace

void setPace(Node& node, float pace)
{
    // Drops the node's earlier entry along with those of vanished nodes, so a node has one entry
    // at most.
    std::erase_if(paces(), [&](const auto& known) { return !known.first || known.first.get() == &node; });
    if (pace != 1)
        paces().emplace_back(node, pace);
}

void letRest(Node& scene, std::function<bool()> mayRest)
{
    resting() = {.scene = scene, .mayRest = std::move(mayRest), .since = scheduler().now()};
}

void wakeUp()
{
    resting().wokenUp = scheduler().now();
}

Rest rest()
{
    return resting().now;
}

void updateRest(Seconds untouched)
{
    using namespace std::chrono_literals;
    Resting& known = resting();
    // Idle time before the scene was registered doesn't count: 60 seconds untouched in a scene 3
    // seconds old are 3.
    untouched = std::min(untouched, Seconds{scheduler().now() - known.since});
    const bool mayRest = known.scene && known.scene->isShown() && untouched >= 5s && known.mayRest();
    const bool isAwake = untouched < 30s || scheduler().now() - known.wokenUp < 5s;
    // After 40 untouched seconds the scene stands still, but is merely calm if it was woken 2
    // seconds ago.
    const Rest now = !mayRest ? Rest::None : isAwake ? Rest::Calm : Rest::Still;
    if (now == known.now)
        return;
    known.now = now;
    if (known.scene)
        setPace(*known.scene.get(), now == Rest::Still ? 0 : 1);
}

float paceOf(const Node& node)
{
    float pace = 1;
    // A pace of 2 inside one of 0.5 gives 1, and a 0 anywhere above stops everything below.
    for (const auto& [slow, factor] : paces())
        if (slow && isPartOf(&node, slow.get()))
            pace *= factor;
    return pace;
}

}  // namespace engine
