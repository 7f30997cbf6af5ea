#include "engine/node/Pace.h"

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

bool isPartOf(const Node* node, const Node* whole)
{
    while (node && node != whole)
        node = node->parent();
    return node != nullptr;
}

}  // namespace

void setPace(Node& node, float pace)
{
    std::erase_if(paces(), [&](const auto& known) { return !known.first || known.first.get() == &node; });
    if (pace != 1)
        paces().emplace_back(node, pace);
}

float paceOf(const Node& node)
{
    float pace = 1;
    for (const auto& [slow, factor] : paces())
        if (slow && isPartOf(&node, slow.get()))
            pace *= factor;
    return pace;
}

}  // namespace engine
