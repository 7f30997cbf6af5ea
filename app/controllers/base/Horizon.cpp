/*
 * Finds the highest free strip of a page and puts a picture of a place into it. fill() has
 * measure() send a Survey through the visible nodes; it collects the heights they occupy, and
 * strip() picks the largest hole between them. The result is compared with what was shown last, so
 * an unchanged page is not rebuilt. Otherwise show() takes away the old place and glass and builds
 * anew, through showSentence() if the page has a sentence of its own. What is added here is left
 * out of the next survey, or each filling would change its own measure.
 */
#include "app/controllers/base/Horizon.h"

#include "engine/layout/Layout.h"
#include "engine/widget/ColorLayer.h"

#include <algorithm>
#include <array>
#include <vector>

namespace {

constexpr float titleBar = 100;  // what begins right below it begins behind its edge
// A free height of 200 is enough for a place by itself, but not for one with a sentence in front.
// The first limit also decides from which height a panel counts as hollow, see count().
constexpr float leastStrip = 190, leastWithSentence = 260;
constexpr float gap = 8;

struct Span {
    float low, high;
};

// What stands on a page, from its lower edge up.
class Survey {
public:
    explicit Survey(const Node& page) : page_{0, 0, page.size().width, page.size().height}
    {
        for (const auto& child : page.children())
            look(*child, {}, page_);
    }

    // The highest strip that nothing stands in.
    Rect strip()
    {
        // Sweeps upwards: low is the highest upper edge met so far, so spans that overlap leave no
        // hole between them. On a page 1000 high with spans 0 to 120 and 600 to 650, the
        // candidates are 120 to 592 and 650 to 900, and the first wins with 472.
        std::ranges::sort(taken_, {}, &Span::low);
        const float end = page_.height - titleBar;
        Span best{0, 0};
        float low = 0;
        const auto consider = [&](float high) {
            // Of two equal strips the lower one stays. A negative height can't win either, so a
            // full page ends with 0 to 0.
            if (high - low > best.high - best.low)
                best = {low, high};
        };
        for (const Span& span : taken_) {
            consider(std::min(span.low - gap, end));
            low = std::max(low, span.high);
        }
        consider(end);
        Rect strip{0, best.low, page_.width, best.high - best.low};
        for (const Rect& frame : frames_)
            if (frame.y <= strip.y && frame.top() >= strip.top()) {
                // The strip lies within this panel and must keep inside its sides. The right edge
                // is taken before x moves, since it is reckoned from x.
                const float right = std::min(strip.right(), frame.right());
                strip.x = std::max(strip.x, frame.x);
                strip.width = right - strip.x;
            }
        return strip;
    }

    const Label* sentence() const { return sentence_; }
    bool hasPlace() const { return hasPlace_; }
    bool hasFace() const { return hasFace_; }

private:
    // Without an overlap the width or height comes out zero or negative; look() tests for that.
    static Rect common(const Rect& a, const Rect& b)
    {
        const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
        return {x, y, std::min(a.right(), b.right()) - x, std::min(a.top(), b.top()) - y};
    }

    // Boxes and `visible` are in page coordinates, `above` leads there from the parent's.
    // `scrolls` is a copy, so it holds for a node and what is below it but not for its siblings.
    void look(const Node& node, const Transform& above, const Rect& visible, bool scrolls = false)
    {
        if (!node.isVisible() || node.name() == Horizon::nameOfPlace)
            return;
        const Transform own = above * node.toParent();
        const Size size = node.size();
        const Rect box = common(own.bounds({0, 0, size.width, size.height}), visible);
        const auto* const label = dynamic_cast<const Label*>(&node);
        // The sentence and its children count as free room: showSentence() moves it within the
        // strip and hangs the place and the glass below it.
        if (label && label->find("clearing")) {
            sentence_ = label;
            return;
        }
        hasPlace_ |= node.kind() == "place" && node.get("ground").isVisible();
        if (box.width > 0 && box.height > 0)
            count(node, label, box);
        scrolls |= node.kind() == "scroll";
        hasFace_ |= !scrolls && isFace(node, box);
        // Probes one point left of the node and one below it. If both are refused, the children
        // are cut to its box; a node that holds back just one side leaves them the wider one.
        const bool clips = !node.letsThrough({-1, size.height / 2}) && !node.letsThrough({size.width / 2, -1});
        if (clips && (box.width <= 0 || box.height <= 0))
            return;
        for (const auto& child : node.children())
            look(*child, own, clips ? box : visible, scrolls);
    }

    // Or a land: a scene from edge to edge above what is listed. What a letter begins with scrolls away with it.
    bool isFace(const Node& node, const Rect& box) const
    {
        const auto* const image = dynamic_cast<const Image*>(&node);
        const bool isPicture = image && image->frame() && image->frame()->slice == engine::Insets{};
        return isPicture && box.width >= page_.width && box.height >= leastStrip && box.height < page_.height;
    }

    void count(const Node& node, const Label* label, const Rect& box)
    {
        static constexpr std::array solid{"button", "drop_down", "bar", "check", "slider", "edit", "figure", "sheet"};
        constexpr float edge = 5;
        const auto* const image = dynamic_cast<const Image*>(&node);
        const bool isFrame = image && image->frame() && image->frame()->slice != engine::Insets{};
        const bool isArea = isFrame || dynamic_cast<const ColorLayer*>(&node);
        if (box.height >= page_.height)
            return;  // the page's own ground
        // A high panel is hollow: its two edges take room, and what is free between them may be
        // the strip. One from 100 to 500 takes 100 to 105 and 495 to 500, so if it is empty
        // inside, the strip there runs from 105 to 487.
        if (isArea && box.height >= leastStrip) {
            taken_.push_back({box.y, box.y + edge});
            taken_.push_back({box.top() - edge, box.top()});
            frames_.push_back({box.x + edge, box.y, box.width - 2 * edge, box.height});
        } else if (isArea || (image && image->frame()) || (label && !label->text().empty()) || std::ranges::count(solid, node.kind()) > 0) {
            taken_.push_back({box.y, box.top()});
        }
    }

    Rect page_;
    std::vector<Span> taken_;
    std::vector<Rect> frames_;
    const Label* sentence_ = nullptr;
    bool hasPlace_ = false;
    bool hasFace_ = false;
};

} // namespace

void Horizon::fill()
{
    // Showing a strip settles the page again, and settled() of a screen calls fill(); the flag
    // ends such an inner call at once. A page without width has not been laid out yet.
    if (isFilling_ || page_.size().width <= 0)
        return;
    const Strip strip = measure();
    if (strip == shown_)
        return;
    isFilling_ = true;
    show(strip);
    page_.settle();
    isFilling_ = false;
    shown_ = strip;
}

Horizon::Strip Horizon::measure() const
{
    Survey survey(page_);
    Label* const sentence = const_cast<Label*>(survey.sentence());  // NOLINT: of a page that is ours
    // An empty strip is an answer too: it differs from a shown one, so fill() then has show()
    // clear the page.
    if (survey.hasPlace() || (picture_.empty() && !sentence))
        return {};
    const Rect area = survey.strip();
    if (!sentence)
        return area.height >= leastStrip && !survey.hasFace() ? Strip{.area = area, .picture = picture_} : Strip{};
    if (area.height < leastWithSentence)
        return {};
    // The size of the words is part of the comparison in fill(), so a new text of another size
    // gets a new glass.
    return {.area = area, .picture = sentence->get<Image>("clearing").frame()->name, .sentence = sentence, .words = sentence->textSize()};
}

void Horizon::show(const Strip& strip)
{
    if (place_)
        place_->remove();
    if (glass_)
        glass_->remove();
    if (strip.picture.empty())
        return;
    auto place = std::make_unique<Place>();
    place->setName(std::string(nameOfPlace));
    place->setGround(strip.picture);
    place->setSize({strip.area.width, strip.area.height});
    // The reference is taken while the node is still held here; after the move the page or the
    // sentence owns it.
    place_ = *place;
    if (strip.sentence)
        return showSentence(strip, std::move(place));
    constexpr float lower = 930;
    place->setLower(lower);
    place->setDusk(true);
    place->setPosition({strip.area.x, strip.area.y});
    page_.addChild(std::move(place));
}

// Right below the people, where one looks.
void Horizon::showSentence(const Strip& strip, std::unique_ptr<Place> place)
{
    constexpr float lower = 1010, beginOfGlass = 956, leastBelow = 34;
    constexpr float besideWords = 26, aboveWords = 12;
    constexpr int behind = -1;
    Label& sentence = *strip.sentence;
    place->setLower(lower);
    const float height = strip.area.height;
    // Measured down from the strip's upper edge, and limited so that the words and 34 below them
    // still fit. In a strip of 300 with words 40 high the limit is 226: a depthOf() of 180 gives
    // 192, one of 230 gives 226.
    const float depth = std::min(place->depthOf(beginOfGlass, height) + aboveWords, height - leastBelow - strip.words.height);

    const auto inPage = [&](const Node& node) { return page_.toWorld().inverse() * node.toWorld(); };
    const Node& parent = *sentence.parent();
    // Every other vertical rule is cleared, so that the distance from the parent's upper edge
    // alone decides. The parent may be moved or scaled within the page, hence the way through its
    // inverse.
    engine::Placement where = *sentence.placement();
    where.middleY = false;
    where.atY = where.bottom = engine::Placement::none;
    where.top = parent.height() - inPage(parent).inverse()({0, strip.area.top() - depth}).y;
    sentence.setPlacement(where);
    // The sentence must stand in its new position first, because the place is positioned in the
    // sentence's own coordinates.
    page_.settle();

    place->setPosition(inPage(sentence).inverse()({strip.area.x, strip.area.y}));
    sentence.addChild(std::move(place), behind);
    auto glass = std::make_unique<Image>();
    applyStyle(*glass, "panel.glass");
    glass->setSize({strip.words.width + 2 * besideWords, strip.words.height + 2 * aboveWords});
    glass->setPlacement({.middleX = true, .middleY = true});
    glass_ = *glass;
    sentence.addChild(std::move(glass), behind);
}
