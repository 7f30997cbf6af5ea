#include "app/views/guide/Lead.h"

#include "app/component/gViewEvent.h"
#include "app/controllers/base/UINavigationController.h"
#include "engine/node/Play.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr Duration untilScrolled = 600ms;
constexpr Duration untilCleared = 2s;
constexpr Duration untilClearedInLesson = 5s;  // what has opened by itself wants to be read
constexpr Duration untilGivenUp = 20s;
constexpr Duration untilHopeless = 40s;
constexpr Duration untilBack = 1500ms;  // screens take a while to change
constexpr Duration afterDrag = 1500ms;  // a map glides on

// A picture that breathes stands still all the same.
bool standsStill(const Rect& before, const Rect& now)
{
    constexpr float slack = 3;
    return (before.middle() - now.middle()).length() < slack && std::abs(before.width - now.width) < 2 * slack;
}

bool givesUp(Lead::Kind kind)
{
    return kind == Lead::Kind::Task || kind == Lead::Kind::Hint;
}

// As the back key would, so that nothing is lost that has to be answered.
void closeWhatIsOpen()
{
    constexpr int most = 10;
    for (int i = 0; i < most && gViewEvent.dispatchSecondLastEvent(); ++i) {
    }
    functionCommon::popToMain();
}

} // namespace

Node& buttonOf(Node& sign)
{
    constexpr float highest = 240;  // what is larger is a whole list or the map
    Node* node = &sign;
    while (node && !node->isTouchable())
        node = node->parent();
    return node && node->worldBox().height < highest ? *node : sign;
}

void Lead::look(Kind kind)
{
    inVain_ += pace;
    isOver_ = isOver_ || (givesUp(kind) && inVain_ > untilHopeless);
    if (find(kind)) {
        lost_ = {};
        looksAround_ = false;
        return;
    }
    target_ = {};
    const Duration before = std::exchange(lost_, lost_ + pace);
    // Whoever has dragged it out of view wants to see something else first.
    if (before == Duration{} && givesUp(kind))
        looksAround_ = furthest_ && scheduler().now() - input().lastUse() < afterDrag;
    if (before / untilScrolled != lost_ / untilScrolled)
        bringIntoView();
    // Screens that a player has opened on his way to a task are his own affair.
    const bool mayClear = kind == Kind::Lesson || (kind == Kind::Task && !furthest_ && !hasCleared_);
    const Duration patience = kind == Kind::Lesson ? untilClearedInLesson : untilCleared;
    if (mayClear && before / patience != lost_ / patience) {
        hasCleared_ = true;
        closeWhatIsOpen();
    }
    isOver_ = isOver_ || (givesUp(kind) && lost_ > untilGivenUp);
}

bool Lead::find(Kind kind)
{
    const engine::Play play{screen()};
    for (std::size_t i = way_.size(); i-- > 0;) {
        Node* const sign = play.reachable(way_[i], &overlay_);
        if (!sign)
            continue;
        Node* const found = &buttonOf(*sign);
        // He has done what he was led to, or wants something else.
        back_ = furthest_ && i < *furthest_ ? back_ + pace : Duration{};
        isOver_ = isOver_ || (givesUp(kind) && back_ > untilBack);
        place_ = i;
        const Rect before = std::exchange(box_, found->worldBox());
        const bool isBehindHim = givesUp(kind) && back_ > Duration{};
        target_ = standsStill(before, box_) && !isBehindHim ? NodeRef<>{*found} : NodeRef<>{};
        if (target_ && (!furthest_ || i > *furthest_)) {
            furthest_ = i;
            inVain_ = {};
        }
        return true;
    }
    return false;
}

void Lead::bringIntoView() const
{
    engine::Play play{screen()};
    const std::size_t first = looksAround_ ? place_ + 1 : 0;
    for (std::size_t i = way_.size(); i-- > first;)
        if (play.bringIntoView(way_[i]))
            return;
}

void Lead::tapped(Vec2 point)
{
    if (furthest_ == place_ && place_ == way_.size() - 1 && box_.contains(point))
        isOver_ = true;
}
