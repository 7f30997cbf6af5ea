/*
 * Gives a widget a small count in its corner. show() looks for a BadgeLayer among the owner's
 * children and then makes, updates or removes it, so that repeated calls don't pile up badges. A
 * badge is either news, with a hopping picture, or quiet and at rest.
 */
#include "app/views/widget/BadgeLayer.h"

#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr float hop = 8;  // bars above cover what goes higher
constexpr int aboveAll = 99;

} // namespace

BadgeLayer::BadgeLayer() : layout_(addChild(loadLayout("badge")))
{
    setName("badge");
    setAnchor({0.5f, 0.5f});
    // Only the picture hops, so that the owner may place the badge at any time.
    setSize(layout_.size());
    bindNodes(layout_, {{"lab_count", lab_count}});
    // isQuiet_ starts as true, so this call counts as a change and sets picture, style and hop.
    // The label must be bound by now.
    setQuiet(false);
}

void BadgeLayer::setCount(int count)
{
    lab_count->setText(count < 0 ? std::string() : std::to_string(std::min(count, 99)));
}

void BadgeLayer::setQuiet(bool isQuiet)
{
    // Without this, each show() with the same state would start the hop over.
    if (std::exchange(isQuiet_, isQuiet) == isQuiet)
        return;
    layout_.get<Image>("img_bk").setPicture(isQuiet ? "level" : "badge");
    applyStyle(*lab_count, isQuiet ? "label.level" : "label.badge");
    layout_.stopActions();
    // A hop may have been stopped halfway, so the picture is put back in its place.
    layout_.setPosition({});
    const auto jump = [] { return sequence(moveTo(200ms, {0, hop}), moveTo(200ms, {0, 0})); };
    if (!isQuiet)
        layout_.run(forever(sequence(jump(), jump(), delay(4s))));
}

void BadgeLayer::show(Node& owner, int count, const Placement& where, bool isQuiet)
{
    const auto isBadge = [](const NodePtr<>& child) { return dynamic_cast<BadgeLayer*>(child.get()) != nullptr; };
    const auto found = std::ranges::find_if(owner.children(), isBadge);
    BadgeLayer* badge = found == owner.children().end() ? nullptr : static_cast<BadgeLayer*>(found->get());
    if (count <= 0) {
        if (badge)
            badge->remove();
        return;
    }
    // Only a new badge is placed; an existing one stays where it is, whatever the placement passed
    // in.
    if (!badge) {
        badge = &owner.addChild(std::make_unique<BadgeLayer>(), aboveAll);
        badge->setPlacement(where);
    }
    badge->setCount(count);
    badge->setQuiet(isQuiet);
}
