#include "engine/node/QuickTaps.h"

#include "engine/base/Scheduler.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollArea.h"

#include <algorithm>

namespace engine {

static constexpr std::chrono::milliseconds pause{400};
static constexpr float samePlace = 40;  // neighbours that can be tapped stand further apart

// The map and the city move both ways; what stands on them is no row of a list.
static bool isList(const Node& node)
{
    const auto* const area = dynamic_cast<const ScrollArea*>(&node);
    return area && area->direction() != ScrollArea::Direction::Both;
}

static Node* listOf(const Node& node)
{
    Node* above = node.parent();
    while (above && !isList(*above))
        above = above->parent();
    return above;
}

static void collectWords(const Node& node, std::string& words)
{
    if (!node.isVisible())
        return;
    words += node.shownText();
    for (const auto& child : node.children())
        collectWords(*child, words);
}

// Numbers go on while somebody taps: a price, a row, what is left.
static std::string withoutNumbers(std::string text)
{
    std::erase_if(text, [](unsigned char letter) { return letter < 128 && !std::isalpha(letter) && letter != '/'; });
    return text;
}

QuickTaps::Target::Target(Node& node) : node(node)
{
    Node* const list = listOf(node);
    Node* const top = list ? list : node.parent();
    if (top)
        holder = *top;
    for (const Node* each = &node; each && each != top; each = each->parent())
        names += each->name() + "/";
    names = withoutNumbers(std::move(names));
    // Elsewhere words may change under the finger: a teacher goes on speaking.
    if (list || dynamic_cast<const Button*>(&node))
        collectWords(node, words);
    words = withoutNumbers(std::move(words));
}

bool QuickTaps::Target::isLike(const Target& other) const
{
    const bool isSame = node && node.get() == other.node.get();
    const bool hasItsPlace = holder && holder.get() == other.holder.get() && names == other.names && !names.starts_with('/');
    return (isSame || hasItsPlace) && words == other.words;
}

Duration QuickTaps::now()
{
    return scheduler().now();
}

bool QuickTaps::allows(Vec2 point, const Target& target)
{
    if (!last_ || (point - last_->point).length() > samePlace)
        return true;
    const bool isLike = target.isLike(last_->target);
    const bool rests = last_->paid && now() - *last_->paid < pause;
    if (!rests && (isLike || now() - last_->time >= pause))
        return true;
    if (!isLike)
        last_->time = now();
    return false;
}

void QuickTaps::paid()
{
    if (last_)
        last_->paid = now();
}

void QuickTaps::renew()
{
    if (!last_)
        return;
    last_->time = now();
    if (last_->paid)
        last_->paid = now();
}

}  // namespace engine
