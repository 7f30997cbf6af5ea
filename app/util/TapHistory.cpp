#include "app/util/TapHistory.h"

#include "app/util/Windows.h"

#include <algorithm>
#include <typeinfo>

namespace {

constexpr float samePlace = 40;  // neighbours that can be tapped stand further apart
constexpr std::size_t most = 200;

// "Three times 1.2K" stays what it is at another price.
void addLetters(const std::string& text, std::string& words)
{
    bool isNumber = false;
    for (const char letter : text) {
        const bool isDigit = letter >= '0' && letter <= '9';
        isNumber = isDigit || (isNumber && letter != ' ');
        if (!isNumber && letter != ' ')
            words += letter;
    }
}

void collectWords(const Node& node, std::string& words)
{
    if (!node.isVisible())
        return;
    addLetters(node.shownText(), words);
    for (const auto& child : node.children())
        collectWords(*child, words);
}

bool isSame(const TapHistory::Tap& one, const TapHistory::Tap& other)
{
    return one.stands == other.stands && one.what == other.what;
}

}

TapHistory::Tap TapHistory::of(Node& widget, Vec2 place, Node* page, int good)
{
    Tap tap{.place = place, .isOnPage = page != nullptr, .what = widget.name() + "/", .good = good};
    if (page)
        tap.page = *page;
    const Node& scene = functionCommon::currentWindowLayer();
    for (Node* node = &widget; node && node != &scene; node = node->parent()) {
        if (node != &widget)
            tap.stands += typeid(*node).name() + node->name() + "/";
        tap.window = *node;
    }
    collectWords(widget, tap.what);
    return tap;
}

// What lay in a window that has gone again counts only while the finger hasn't been elsewhere, and hasn't known the button
// before that window came. Of other pages and their windows only those of the same kind count: there it said "Free".
bool TapHistory::isNew(const Tap& tap) const
{
    bool isOverWindow = false;
    for (auto before = taps_.rbegin(); before != taps_.rend(); ++before) {
        if ((before->place - tap.place).length() > samePlace)
            continue;
        const bool isHere = before->isOnPage == tap.isOnPage && before->page.get() == tap.page.get();
        const bool isLast = before == taps_.rbegin();  // it may have opened this page
        if (isHere || isLast) {
            if (isSame(*before, tap) && before->good == tap.good)
                return false;
            if (before->window)
                return true;
            isOverWindow = isOverWindow || isLast;
        }
        if (before->stands == tap.stands)
            return isOverWindow || before->good == 0;
    }
    return isOverWindow;
}

bool TapHistory::isNewHere(const Tap& tap) const
{
    const auto isSeen = [&](const Tap& before) { return isSame(before, tap) && before.page.get() == tap.page.get(); };
    if (taps_.empty() || (taps_.back().place - tap.place).length() > samePlace)
        return false;
    const Tap& last = taps_.back();
    const bool isFromHere = last.page.get() == tap.page.get() && last.window.get() == tap.window.get();
    return !isFromHere && std::ranges::none_of(taps_, isSeen);
}

void TapHistory::add(Tap tap)
{
    if (taps_.size() == most)
        taps_.erase(taps_.begin());
    taps_.push_back(std::move(tap));
}

std::vector<Vec2> TapHistory::placesInWindows() const
{
    std::vector<Vec2> places;
    for (const Tap& tap : taps_)
        if (tap.window && tap.window->order() >= SceneOrder::Order_Window)
            places.push_back(tap.place);
    return places;
}
