/*
 * Plays the program by the names of its nodes, as a finger and a keyboard would. A path is looked
 * up in the settled tree, the best match is chosen, and a point in its visible part gets real
 * touches through the screen's input, so the usual rules on covering and swallowing apply. Each
 * gesture ends with endFrame(). What can't be done is thrown as a PlayError that says why, while
 * the questions answer with false or null. Points inside are counted from the bottom, those given
 * or written out from the top.
 */
#include "engine/node/Play.h"

#include "engine/base/Scheduler.h"
#include "engine/node/NodeExtra.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ScrollView.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

namespace engine {

static constexpr std::chrono::milliseconds scrollTime{300};

// The part of a node that is neither outside of the screen nor clipped away.
static Rect visibleBox(const Node& node, Size screen)
{
    Rect box = node.worldBox();
    // Right and top are taken before x and y move. A box at 90 that is 30 wide, cut by a screen of
    // 100, keeps 10; if nothing is left, the width or height is 0.
    const auto cut = [&box](const Rect& edge) {
        const float right = std::min(box.right(), edge.right());
        const float top = std::min(box.top(), edge.top());
        box.x = std::max(box.x, edge.x);
        box.y = std::max(box.y, edge.y);
        box.width = std::max(right - box.x, 0.0f);
        box.height = std::max(top - box.y, 0.0f);
    };
    cut({0, 0, screen.width, screen.height});
    for (const Node* above = node.parent(); above; above = above->parent()) {
        const Size size = above->size();
        // A parent that lets no touch through just outside its left and lower edges is taken to
        // clip its children as well.
        if (!above->letsThrough({-1, size.height / 2}) && !above->letsThrough({size.width / 2, -1}))
            cut(above->worldBox());
    }
    return box;
}

static std::string describe(const Node& node)
{
    std::string text = node.name().empty() ? fmt::format("a {}", node.kind()) : node.name();
    if (const std::string shown = node.shownText(); !shown.empty())
        text += fmt::format(" \"{}\"", shown);
    // Only a nameless node needs a named parent to be recognised: it may read as a Button "Buy" in
    // shop.
    for (const Node* above = node.parent(); node.name().empty() && above; above = above->parent()) {
        if (!above->name().empty())
            return fmt::format("{} in {}", text, above->name());
    }
    return text;
}

static bool isMeant(std::string_view wanted, std::string_view name)
{
    // "row_*" fits "row_12", and "*" alone fits whatever has a name.
    return wanted.ends_with('*') ? !name.empty() && name.starts_with(wanted.substr(0, wanted.size() - 1)) : name == wanted;
}

// All nodes at a path, since a screen below may have the same names as the one on top of it.
static void collect(Node& below, std::string_view path, std::vector<Node*>& found)
{
    // A path may leave out levels: "shop/buy" finds buy at any depth below shop. The search also
    // goes on with the full path below a match, so a node can turn up twice when names are nested,
    // which does no harm to the callers.
    const std::size_t slash = path.find('/');
    for (const auto& child : below.children()) {
        if (isMeant(path.substr(0, slash), child->name())) {
            if (slash == path.npos)
                found.push_back(child.get());
            else
                collect(*child, path.substr(slash + 1), found);
        }
        collect(*child, path, found);
    }
}

Node& Play::find(std::string_view path) const
{
    screen_.root().settle();
    std::vector<Node*> found;
    collect(screen_.root(), path, found);
    if (found.empty())
        throw PlayError(fmt::format("there is no {}", path));
    // The last one that can be seen lies on top.
    const auto shown = std::find_if(found.rbegin(), found.rend(), [&](const Node* node) {
        const Rect box = visibleBox(*node, screen_.size());
        return node->isShown() && box.width > 0 && box.height > 0;
    });
    // If none can be seen, the last match is returned all the same, so that reach() can say what
    // is wrong with it.
    return shown != found.rend() ? **shown : *found.back();
}

bool Play::shows(std::string_view path) const
{
    std::vector<Node*> found;
    screen_.root().settle();
    collect(screen_.root(), path, found);
    return std::any_of(found.begin(), found.end(), [&](const Node* node) {
        const Rect box = visibleBox(*node, screen_.size());
        return node->isShown() && box.width > 0 && box.height > 0;
    });
}

static const ScrollArea* scrollerOf(const Node& node)
{
    for (const Node* above = node.parent(); above; above = above->parent())
        if (const auto* const area = dynamic_cast<const ScrollArea*>(above))
            return area;
    return nullptr;
}

// Tells whether a finger could get at the node now. Nodes at or below the ignored one are looked
// through as if they weren't there.
bool Play::isReachable(const Node& node, const Node* ignoring) const
{
    const auto* const button = dynamic_cast<const Button*>(&node);
    if (!node.isShown() || (button && !button->isEnabled()))
        return false;
    const Rect box = visibleBox(node, screen_.size());
    if (box.width <= 0 || box.height <= 0)
        return false;
    const auto isFree = [&](Vec2 point, const Node* beside) {
        // The hits are gone through in order until one decides: the node, something on it or
        // something it stands on means free, a stranger that swallows touches means covered. With
        // a node given as beside, strangers inside that one are tolerated.
        for (const Node* const hit : screen_.input().touchableAt(point)) {
            if (ignoring && isUnder(hit, *ignoring))
                continue;
            if (isUnder(hit, node) || isUnder(&node, *hit))
                return true;
            if (hit->swallows())
                return beside && isUnder(hit, *beside);
        }
        return false;
    };
    // What can be scrolled may lie under the bars around it: it counts only when all of it is free of them.
    if (const ScrollArea* const scroller = scrollerOf(node)) {
        const Rect whole = node.worldBox();
        // Of a node 100 wide, at least 95 must be in view.
        if (box.width < 0.95f * whole.width || box.height < 0.95f * whole.height)
            return false;
        // Four points a fifth of the way in from the edges: a box at 100 that is 50 wide is tried
        // at 110 and 140.
        std::array corners{Vec2{0.2f, 0.2f}, Vec2{0.8f, 0.2f}, Vec2{0.2f, 0.8f}, Vec2{0.8f, 0.8f}};
        for (Vec2& corner : corners)
            corner = {box.x + box.width * corner.x, box.y + box.height * corner.y};
        if (!std::ranges::all_of(corners, [&](Vec2 corner) { return isFree(corner, scroller); }))
            return false;
        // A neighbour's sign may hang over the middle of a house, whose walls take the finger all the same.
        if (std::ranges::any_of(corners, [&](Vec2 corner) { return isFree(corner, nullptr); }))
            return true;
    }
    // Outside of scroll areas the middle alone decides; inside, it is the last chance when every
    // corner belongs to a neighbour.
    return isFree(box.middle(), nullptr);
}

Node* Play::reachable(std::string_view path, const Node* ignoring) const
{
    screen_.root().settle();
    std::vector<Node*> found;
    collect(screen_.root(), path, found);
    std::erase_if(found, [&](const Node* node) { return !isReachable(*node, ignoring); });
    if (found.empty())
        return nullptr;
    const Vec2 middle{screen_.size().width / 2, screen_.size().height / 2};
    const auto distance = [middle](const Node* node) { return (node->worldBox().middle() - middle).length(); };
    // A path without a star means one node, so the last match is taken, as in find(). A star may
    // fit many, and the one nearest to the middle of the screen is chosen.
    return path.find('*') == path.npos ? found.back() : std::ranges::min(found, {}, distance);
}

static bool scrollToRow(Node& below, std::string_view row)
{
    if (!below.isVisible())
        return false;
    // Rows are looked up by name in the list's source, not among its nodes, so that a row without
    // a node can be found too.
    if (auto* const list = dynamic_cast<ListView*>(&below))
        for (std::size_t i = 0; i < list->count(); ++i)
            if (isMeant(row, list->source()->rowName(i))) {
                list->scrollToRow(i, scrollTime);
                return true;
            }
    return std::ranges::any_of(below.children(), [row](const NodePtr<>& child) { return scrollToRow(*child, row); });
}

// Scrolls to a node that exists already, otherwise to a list row named in the path. True means
// that scrolling has begun; it takes scrollTime to arrive.
bool Play::bringIntoView(std::string_view path)
{
    screen_.root().settle();
    std::vector<Node*> found;
    collect(screen_.root(), path, found);
    for (Node* const node : found) {
        // Only the nearest scroll area counts. If that is no ScrollView the cast gives null, and
        // the next match is tried.
        auto* const view = node->isShown() ? dynamic_cast<ScrollView*>(const_cast<ScrollArea*>(scrollerOf(*node))) : nullptr;
        if (!view)
            continue;
        view->showPoint(view->content().convertToNode(node->worldBox().middle()), scrollTime);
        return true;
    }
    while (!path.empty()) {  // "first_days/row_6004/btn_get": any part of it may be the row
        const std::size_t end = std::min(path.find('/'), path.size());
        if (scrollToRow(screen_.root(), path.substr(0, end)))
            return true;
        // Removes the part and its slash; the last part has no slash, and the limit keeps the cut
        // within the string.
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return false;
}

// Gives the middle of what can be seen of the node, which for a half-clipped one isn't its own
// middle.
Vec2 Play::reach(Node& node, std::string_view path) const
{
    if (!node.isShown())
        throw PlayError(fmt::format("{} is hidden", path));
    const Rect box = visibleBox(node, screen_.size());
    if (box.width <= 0 || box.height <= 0)
        throw PlayError(fmt::format("{} is off the screen, or scrolled out of its list", path));
    return box.middle();
}

void Play::tap(std::string_view path)
{
    Node& node = find(path);
    const Vec2 point = reach(node, path);
    // The finger must meet the node itself, something on it, or what it stands on.
    for (const Node* hit : screen_.input().touchableAt(point)) {
        if (isUnder(hit, node) || isUnder(&node, *hit))
            break;
        if (hit->swallows())
            throw PlayError(fmt::format("{} is covered by {}", path, describe(*hit)));
    }
    screen_.input().quickTaps().forget();  // who goes by names looks first
    screen_.input().touchBegan(0, point);
    screen_.input().touchEnded(0, point);
    screen_.endFrame();
}

void Play::tapAt(Vec2 fromTop)
{
    // On a screen 640 high, 40 from the top is 600 from the bottom.
    const Vec2 point{fromTop.x, screen_.size().height - fromTop.y};
    screen_.input().touchBegan(0, point);
    screen_.input().touchEnded(0, point);
    screen_.endFrame();
}

void Play::type(std::string_view path, std::string_view text)
{
    auto* const field = dynamic_cast<EditBox*>(&find(path));
    if (!field)
        throw PlayError(fmt::format("nobody can write into {}", path));
    // Editing begins with a tap, as for a player, and a field that doesn't react to it is
    // reported.
    tap(path);
    if (!field->isEditing())
        throw PlayError(fmt::format("{} takes no text now", path));
    // Emptied first, so that the new text replaces the old instead of being added to it.
    field->setText("");
    screen_.input().typed(text);
    if (field->returned().hasListeners())
        screen_.input().keyPressed(Key::Return);
    else
        field->endEditing();  // the key would go on to the next field
    screen_.endFrame();
}

void Play::drag(std::string_view path, Vec2 way)
{
    const Vec2 start = reach(find(path), path);
    constexpr int steps = 10;
    screen_.input().touchBegan(0, start);
    Vec2 end = start;
    // The way is covered in ten equal moves, 5 each for a way of 50, so that whoever follows the
    // finger sees it travel. The minus turns downwards into the screen's upward axis.
    for (int step = 1; step <= steps; ++step) {
        end = start + Vec2{way.x, -way.y} * (float(step) / steps);
        screen_.input().touchMoved(0, end);
    }
    screen_.input().touchEnded(0, end);
    screen_.endFrame();
}

void Play::zoom(std::string_view path, float factor)
{
    const Vec2 middle = reach(find(path), path);
    // The fingers are 40 from the middle at their closest: factor 2 goes from 40 to 80, factor 0.5
    // from 80 to 40. The lower limit prevents a division by zero.
    const float before = factor > 1 ? 40 : 40 / std::max(factor, 0.01f);
    const auto place = [&](int finger, float distance) { return middle + Vec2{finger == 1 ? -distance : distance, 0}; };
    // Both fingers are down before either moves, and both have moved before either is lifted.
    for (int finger : {1, 2})
        screen_.input().touchBegan(finger, place(finger, before));
    for (int finger : {1, 2})
        screen_.input().touchMoved(finger, place(finger, before * factor));
    for (int finger : {1, 2})
        screen_.input().touchEnded(finger, place(finger, before * factor));
    screen_.endFrame();
}

std::string Play::text(std::string_view path) const
{
    return find(path).shownText();
}

static void writeTree(const Node& node, Size screen, int depth, std::string& lines)
{
    // A hidden node leaves out its whole branch.
    if (!node.isVisible())
        return;
    const std::string text = node.shownText();
    // Nodes without name, text or touch get no line, and their children aren't indented further
    // for them.
    const bool isWorthALine = !node.name().empty() || !text.empty() || node.isTouchable();
    if (isWorthALine && node.parent()) {
        const Rect box = node.worldBox();
        const bool isInSight = box.meets({0, 0, screen.width, screen.height});
        // The empty string padded to twice the depth makes the indent. The top edge is turned into
        // a distance from the top of the screen, the way tapAt() counts.
        lines += fmt::format("{:{}}{}{}{}{} {:.0f} {:.0f} {:.0f} {:.0f}{}{}\n", "", depth * 2, node.kind(), node.name().empty() ? "" : " ",
                             node.name(), text.empty() ? "" : fmt::format(" \"{}\"", text), box.x, screen.height - box.top(), box.width, box.height,
                             node.isTouchable() ? " tap" : "", isInSight ? "" : " outside");
    }
    for (const auto& child : node.children())
        writeTree(*child, screen, depth + (isWorthALine && node.parent()), lines);
}

std::string Play::tree() const
{
    // Settled first, so that the boxes written are those of the finished layout.
    screen_.root().settle();
    std::string lines;
    writeTree(screen_.root(), screen_.size(), 0, lines);
    return lines;
}

}  // namespace engine
