/*
 * Finds the button that the return key stands for, and repeats an action while a button is held.
 * questionOf picks a candidate from the tree of a page; tappedOnReturn asks for one at each press
 * and taps it only if a touch would reach it. tapOnReturn ties that listener to a page.
 */
#include "app/util/Keys.h"

#include "engine/base/Scheduler.h"
#include "engine/node/Input.h"
#include "engine/widget/ScrollArea.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <vector>

namespace functionCommon {

namespace {

using namespace std::chrono_literals;

// Goes through the touchable nodes at the point in the order given. The first other node that
// answers or swallows touches hides this one.
bool isMetAt(const Node& node, Vec2 point)
{
    for (const Node* const met : input().touchableAt(point)) {
        if (met == &node)
            return true;
        if (met->answersTouch() || met->swallows())
            return false;
    }
    return false;
}

// What lies behind a window is met beside it.
bool isInReach(const Node& node)
{
    const Rect box = node.worldBox();
    // One free point is enough: a button whose middle is covered still counts if its corner can be
    // met.
    return node.isShown() && (isMetAt(node, box.middle()) || isMetAt(node, {box.x + 4, box.y + 4}));
}

bool hasWords(const Node& node)
{
    return node.isVisible() &&
           (!node.shownText().empty() || std::ranges::any_of(node.children(), [](const NodePtr<>& child) { return hasWords(*child); }));
}

// Plus and minus, arrows and signs are no answers.
void collectButtons(Node& node, std::vector<Node*>& buttons)
{
    // Returning here leaves out the whole subtree, so the rows of a list can't make the choice
    // ambiguous.
    if (!node.isVisible() || dynamic_cast<const ScrollArea*>(&node))
        return;
    if (dynamic_cast<const Button*>(&node) && hasWords(node))
        buttons.push_back(&node);
    for (const auto& child : node.children())
        collectButtons(*child, buttons);
}

// Of several none is the one thing that the page asks for.
std::vector<Button*> mainButtons(Node& node)
{
    std::vector<Button*> found;
    if (!node.isVisible())
        return found;
    if (auto* const button = dynamic_cast<Button*>(&node); button && button->isMain() && hasWords(*button) && isInReach(*button))
        found.push_back(button);
    for (const auto& child : node.children())
        std::ranges::copy(mainButtons(*child), std::back_inserter(found));
    return found;
}

// Shared by the callbacks of one button. The beat is first the delay of 400 ms, then the
// repetition that takes its place.
struct Hold {
    Listener beat;
    bool hasRepeated = false;  // lifting the finger adds nothing then
};

}

void tapOnReturn(Node& page, std::function<Node*()> answer)
{
    input().focus(nullptr);
    page.keep(tappedOnReturn(std::move(answer)));
}

Listener tappedOnReturn(std::function<Node*()> answer)
{
    // The answer is worked out at the press, so a button that appeared or changed since the page
    // opened is found.
    return input().onReturn([answer = std::move(answer)] {
        Node* const node = answer();
        if (!node || !isInReach(*node))
            return false;
        input().tapByKey(*node);
        return true;
    });
}

Node* questionOf(Node& page, Node* close)
{
    for (const std::string_view name : {"btn_sure", "btn_confirm"})
        if (Node* const found = page.find(name); found && found->isShown())
            return found;
    // Two or more main buttons end the search with null; the plain ones aren't tried after them.
    if (const std::vector<Button*> main = mainButtons(page); !main.empty())
        return main.size() == 1 ? main.front() : nullptr;
    std::vector<Node*> buttons;
    collectButtons(page, buttons);
    if (buttons.empty())
        return close;
    return buttons.size() == 1 ? buttons.front() : nullptr;
}

void onTapOrHold(Button& button, std::function<void()> action)
{
    const auto hold = std::make_shared<Hold>();
    const auto repeat = [hold, action] {
        hold->hasRepeated = true;
        action();
    };
    const auto end = [hold] { hold->beat.end(); };
    // A tap that ends a long hold would otherwise run the action once more.
    button.onTap([hold, action] {
        if (!hold->hasRepeated)
            action();
    });
    button.onTouch({.began =
                        [hold, repeat](const Touch& touch) {
                            // Cleared at each new touch, or the first tap after a hold would do
                            // nothing.
                            hold->hasRepeated = false;
                            if (!touch.hasJumped)
                                hold->beat = scheduler().after(400ms, [hold, repeat] { hold->beat = scheduler().every(60ms, repeat); });
                            return true;
                        },
                    .moved =
                        [end](const Touch& touch) {
                            if (touch.hasJumped)
                                end();
                        },
                    .ended = [end](const Touch&) { end(); },
                    .cancelled = [end](const Touch&) { end(); }});
    // A button that leaves the scene under the finger must stop its beat too, or the action would
    // go on.
    button.whenExited(end);
}

}
