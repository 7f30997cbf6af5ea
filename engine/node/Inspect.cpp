/*
 * Walks the settled tree in drawing order and collects complaints about texts and pictures. On the
 * way down the visible area shrinks at nodes that clip, and each text is judged against what is
 * left of it. Texts that pass into texts_ are dropped again when a later picture or colour layer
 * covers them. What remains at the end is compared pair by pair for overlaps, so the result
 * depends on visiting nodes in the order in which they are drawn.
 */
#include "engine/node/Inspect.h"

#include "engine/node/ActionRunner.h"
#include "engine/widget/Button.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ScrollArea.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>

namespace engine {

namespace {

// "city_name_title" is what a text table answers when it has no such text.
bool looksLikeKey(const std::string& text)
{
    // The underscore is required, so plain words such as "ok" don't count. The parameter is an
    // unsigned char because std::islower and std::isdigit must not be given negative values, which
    // bytes beyond ASCII could be.
    const auto belongsToKey = [](unsigned char letter) { return letter == '_' || std::islower(letter) || std::isdigit(letter); };
    return text.find('_') != text.npos && std::all_of(text.begin(), text.end(), belongsToKey);
}

// The box is in screen coordinates and already cut to its visible part. The label isn't owned, so
// the tree must stay as it is until finish().
struct SeenText {
    Rect box;
    const Label* label;
};

// Good for one walk: look() from the root, then finish(), which moves the complaints out.
class Inspector {
public:
    explicit Inspector(Size screen) : screen_{0, 0, screen.width, screen.height} {}

    void look(const Node& node, Rect visible)
    {
        if (!node.isVisible() || node.opacity() == 0)
            return;
        const Size size = node.size();
        // Asks for a point just left of the node and one just below it. Only a node that lets
        // neither through is taken to clip its children, and the visible area shrinks to its box.
        if (!node.letsThrough({-1, size.height / 2}) && !node.letsThrough({size.width / 2, -1}))
            visible = common(visible, node.worldBox());
        std::size_t i = 0;
        const auto children = node.children();
        // Children with a negative order lie under the node's own picture, so they come before
        // judge(). With orders -1, 0 and 2, the first is looked at before the node and the others
        // after it. This relies on children() being sorted.
        for (; i < children.size() && children[i]->order() < 0; ++i)
            look(*children[i], visible);
        judge(node, visible);
        for (; i < children.size(); ++i)
            look(*children[i], visible);
    }

    std::vector<std::string> finish()
    {
        for (std::size_t i = 0; i < texts_.size(); ++i) {
            for (std::size_t j = i + 1; j < texts_.size(); ++j) {
                const Rect shared = common(texts_[i].box, texts_[j].box);
                // Small overlaps are let pass: a shared area of 3 by 20 is fine, one of 4 by 6 is
                // not. The complaint goes to the text drawn later.
                if (shared.width > 3 && shared.height > 5)
                    complain(*texts_[j].label, fmt::format("overlaps \"{}\"", texts_[i].label->text()));
            }
        }
        return std::move(complaints_);
    }

private:
    static Rect common(const Rect& a, const Rect& b)
    {
        const float x = std::max(a.x, b.x);
        const float y = std::max(a.y, b.y);
        // Boxes that don't meet give a width or height of 0, never a negative one. From 0 to 10
        // and from 15 to 20 the difference is -5, which becomes 0.
        return {x, y, std::max(std::min(a.right(), b.right()) - x, 0.0f), std::max(std::min(a.top(), b.top()) - y, 0.0f)};
    }

    void judge(const Node& node, const Rect& visible)
    {
        if (const auto* const label = dynamic_cast<const Label*>(&node)) {
            judgeText(*label, visible);
            return;
        }
        const auto* const image = dynamic_cast<const Image*>(&node);
        const auto* const layer = dynamic_cast<const ColorLayer*>(&node);
        if (image && image->frame() && image->frame()->missing)
            complain(node, fmt::format("has no picture {}", image->frame()->name));
        if ((!image || !image->frame()) && !layer)
            return;
        // Texts under a window or its veil were judged before it opened.
        const Rect cover = common(node.worldBox(), visible);
        std::erase_if(texts_, [&](const SeenText& text) {
            const Rect hidden = common(text.box, cover);
            // Forgotten when more than 70% of its area is hidden. Of a text of 100 by 20, a cover
            // of 80 by 20 hides 1600 of 2000 and drops it; one of 60 by 20 doesn't. This spares it
            // only the overlap check, as complaints already made stay.
            return hidden.width * hidden.height > 0.7f * text.box.width * text.box.height;
        });
    }

    static bool scrollsAcross(const Node& node)
    {
        for (const Node* above = node.parent(); above; above = above->parent())
            if (const auto* const area = dynamic_cast<const ScrollArea*>(above); area && area->direction() != ScrollArea::Direction::Vertical)
                return true;
        return false;
    }

    // What comes or goes is small for a moment.
    static bool isOnItsWay(const Node& node) { return ActionRunner::instance().moves(node) || (node.parent() && isOnItsWay(*node.parent())); }

    void judgeText(const Label& label, const Rect& visible)
    {
        const std::string text = label.text();
        if (text.empty())
            return;
        const bool isPreview = label.parent() && label.parent()->name() == "preview";
        if (label.isCut() && !isPreview)
            complain(label, "is cut");
        if (looksLikeKey(text))
            complain(label, "shows a key: no such text");

        const Size letters = label.textSize();
        const Vec2 corner = label.cornerOfText();
        const Rect box = label.toWorld().bounds({corner.x, corner.y, letters.width, letters.height});
        // Being cut or showing a key is reported even for texts out of view; the checks from here
        // on need something visible.
        if (common(box, visible).width <= 0 || common(box, visible).height <= 0)
            return;  // scrolled away
        constexpr float readable = 12.5f;  // letters that shrink by themselves stay above it
        // box.height / letters.height is the scale on the screen. Style size 20 with letters 24
        // high in a box of 12 gives 10, which is too small. For several lines the style size
        // decides, as the box is then higher than one line. The height can't be 0 here, since an
        // empty box has returned above.
        if (std::min(box.height, label.textStyle().size * box.height / letters.height) < readable && !isOnItsWay(label))
            complain(label, "is too small to read");
        constexpr float slack = 2;
        // Leaving here also spares the text the button and overlap checks, as it never gets into
        // texts_.
        if (scrollsAcross(label))
            return;  // it comes into view by a finger
        // True only if the visible area ends inside the screen on both sides. On a screen 400
        // wide, an area from 50 to 350 excuses a long text, one from 0 to 350 doesn't.
        const bool runsThroughWindow = visible.x > screen_.x && visible.right() < screen_.right();  // as the herald's words do
        if (!runsThroughWindow && (box.x < screen_.x - slack || box.right() > screen_.right() + slack))
            complain(label, "leaves the screen");
        for (const Node* above = label.parent(); above; above = above->parent()) {
            if (!dynamic_cast<const Button*>(above))
                continue;
            const Rect button = above->worldBox();
            // Only the nearest button above counts, and only if the middle of the text lies on it;
            // a caption placed beside its button may be wider.
            const bool standsOnIt = button.contains(box.middle());
            if (standsOnIt && (box.x < button.x - slack || box.right() > button.right() + slack))
                complain(label, "is wider than its button");
            break;
        }
        texts_.push_back({common(box, visible), &label});
    }

    void complain(const Node& node, std::string_view what)
    {
        std::string path;
        // Names from the node upwards, joined as "window/row/label". Nodes without a name are
        // skipped and the topmost is left out; if nothing remains, the path is "?".
        for (const Node* above = &node; above->parent(); above = above->parent()) {
            if (!above->name().empty())
                path = path.empty() ? above->name() : above->name() + "/" + path;
        }
        complaints_.push_back(
            fmt::format("{}{} {}", path.empty() ? "?" : path, node.shownText().empty() ? "" : fmt::format(" \"{}\"", node.shownText()), what));
    }

    Rect screen_;
    std::vector<SeenText> texts_;
    std::vector<std::string> complaints_;
};

}  // namespace

std::vector<std::string> inspect(Screen& screen)
{
    // All checks compare boxes, so pending layout has to be done first.
    screen.root().settle();
    Inspector inspector(screen.size());
    inspector.look(screen.root(), {0, 0, screen.size().width, screen.size().height});
    return inspector.finish();
}

}  // namespace engine
