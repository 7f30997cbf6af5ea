/*
 * Measures and places the visible children of a row, a column or a grid. Both passes begin with
 * items(), which gives a child a length along the line and a breadth across it, so that rows and
 * columns share their code. measureLine also sets the sizes of growing and stretched children, and
 * layOutLine relies on finding them set. Positions are reckoned from the upper left and turned
 * into lower left corners when a child is placed.
 */
#include "engine/widget/Arrange.h"

#include "engine/layout/Attributes.h"

#include <algorithm>

namespace engine {

static float share(Align align)
{
    // The part of the spare room that goes before a child: of 40 to spare, Start puts 0 there,
    // Middle 20 and End 40.
    return align == Align::Start ? 0 : align == Align::Middle ? 0.5f : 1;
}

void Arrange::setGap(Vec2 gap)
{
    gap_ = gap;
    invalidateSize();
    invalidateLayout();
}

void Arrange::setPadding(Insets padding)
{
    padding_ = padding;
    invalidateSize();
    invalidateLayout();
}

void Arrange::setColumns(int columns)
{
    // Both grid methods divide by this, so it never falls below 1.
    columns_ = std::max(columns, 1);
    invalidateSize();
    invalidateLayout();
}

void Arrange::setAlign(Align align)
{
    align_ = align;
    invalidateLayout();
}

void Arrange::setSpread(Align spread)
{
    spread_ = spread;
    invalidateLayout();
}

void Arrange::setStretch(bool stretch)
{
    stretch_ = stretch;
    // A new breadth can change a child's length, as with texts that wrap, so the size goes stale
    // too.
    invalidateSize();
    invalidateLayout();
}

std::string_view Arrange::kind() const
{
    return kind_ == Kind::Row ? "row" : kind_ == Kind::Column ? "column" : "grid";
}

std::vector<Arrange::Item> Arrange::items() const
{
    std::vector<Item> found;
    found.reserve(children().size());
    for (const auto& child : children()) {
        if (!child->isVisible())
            continue;
        const Size size = child->size();
        const Placement* const placement = child->placement();
        const float grow = placement ? placement->grow : 0;
        // A grid takes the same form as a row: length is the width, breadth the height.
        found.push_back(kind_ == Kind::Column ? Item{child.get(), size.height, size.width, grow} : Item{child.get(), size.width, size.height, grow});
    }
    const auto before = [](const Item& a, const Item& b) { return a.node->order() < b.node->order(); };
    // Children of equal order keep the sequence in which they are held, hence the stable sort.
    if (!std::ranges::is_sorted(found, before))
        std::stable_sort(found.begin(), found.end(), before);
    return found;
}

Size Arrange::measure(Size given)
{
    return kind_ == Kind::Grid ? measureGrid(given) : measureLine(given);
}

void Arrange::layOut()
{
    return kind_ == Kind::Grid ? layOutGrid() : layOutLine();
}

Size Arrange::measureLine(Size given)
{
    const bool down = kind_ == Kind::Column;
    const Size padding{padding_.left + padding_.right, padding_.top + padding_.bottom};

    // A column's width comes first: texts wrap at it, and only then know their height.
    const float givenBreadth = down ? given.width - padding.width : given.height - padding.height;
    // A given size of 0 is an open one. Tested before padding is taken off, which could make it
    // negative.
    const bool hasBreadth = (down ? given.width : given.height) > 0;
    if (stretch_) {
        float breadth = givenBreadth;
        if (!hasBreadth) {
            breadth = 0;
            for (const Item& item : items())
                breadth = std::max(breadth, item.breadth);
        }
        // Comes before the lengths are read below: a child's new breadth can change its length.
        for (const Item& item : items())
            down ? item.node->setWidth(breadth) : item.node->setHeight(breadth);
    }

    auto found = items();
    const float gap = down ? gap_.y : gap_.x;
    // The count is unsigned, so an empty line must not reach the subtraction.
    float length = found.empty() ? 0 : gap * float(found.size() - 1);
    float breadth = 0;
    float grow = 0;
    for (const Item& item : found) {
        length += item.grow > 0 ? 0 : item.length;
        breadth = std::max(breadth, item.breadth);
        grow += item.grow;
    }
    const float givenLength = down ? given.height - padding.height : given.width - padding.width;
    const bool hasLength = (down ? given.height : given.width) > 0;
    if (grow > 0) {
        // With 300 given, no padding, gaps of 10, a fixed child of 80 and two that grow by 1 and
        // 3, length is 100 so far and rest 200, which makes parts of 50 and 150.
        const float rest = hasLength ? std::max(givenLength - length, 0.0f) : 0;
        for (const Item& item : found) {
            if (item.grow <= 0)
                continue;
            // At least 1, even in an overfull line, since 0 would count as an open size.
            const float part = hasLength ? std::max(rest * item.grow / grow, 1.0f) : item.length;
            if (hasLength)
                down ? item.node->setHeight(part) : item.node->setWidth(part);
            const Size size = item.node->size();
            length += part;
            breadth = std::max(breadth, down ? size.width : size.height);
        }
    }
    const Size own = down ? Size{breadth, length} : Size{length, breadth};
    return {given.width > 0 ? given.width : own.width + padding.width, given.height > 0 ? given.height : own.height + padding.height};
}

void Arrange::layOutLine()
{
    const bool down = kind_ == Kind::Column;
    const Size size = this->size();
    const auto found = items();
    const float gap = down ? gap_.y : gap_.x;
    float used = found.empty() ? 0 : gap * float(found.size() - 1);
    for (const Item& item : found)
        used += item.length;
    const float across = size.width - padding_.left - padding_.right;
    const float up = size.height - padding_.top - padding_.bottom;
    const float room = down ? up : across;
    const float breadth = down ? across : up;
    // With 200 of room and 140 used, Middle starts 30 in. If the children need more than there is,
    // Start lets them run over at the end, End at the beginning, Middle at both.
    float along = (down ? padding_.top : padding_.left) + (room - used) * share(spread_);
    for (const Item& item : found) {
        const float aside = (breadth - item.breadth) * share(align_);
        Vec2 upperLeft = down ? Vec2{padding_.left + aside, along} : Vec2{along, padding_.top + aside};
        const Size child = down ? Size{item.breadth, item.length} : Size{item.length, item.breadth};
        if (isMirrored())
            upperLeft.x = size.width - upperLeft.x - child.width;
        item.node->placeAt({upperLeft.x, size.height - upperLeft.y - child.height});
        along += item.length + gap;
    }
}

Size Arrange::measureGrid(Size given)
{
    const auto found = items();
    // Rounded up: 7 children in 3 columns make (7 + 2) / 3 = 3 rows.
    const int rows = (int(found.size()) + columns_ - 1) / columns_;
    Size cell;
    for (const Item& item : found)
        cell = {std::max(cell.width, item.length), std::max(cell.height, item.breadth)};
    return {given.width > 0 ? given.width : cell.width * float(columns_) + gap_.x * float(columns_ - 1) + padding_.left + padding_.right,
            given.height > 0 ? given.height : cell.height * float(rows) + gap_.y * float(std::max(rows - 1, 0)) + padding_.top + padding_.bottom};
}

void Arrange::layOutGrid()
{
    const Size size = this->size();
    const auto found = items();
    float cellHeight = 0;
    for (const Item& item : found)
        cellHeight = std::max(cellHeight, item.breadth);
    const float room = size.width - padding_.left - padding_.right - gap_.x * float(columns_ - 1);
    // Cells share the real width, whatever the children need: 320 without padding, less two gaps
    // of 10, gives three of 100. Spare height is not shared out and stays at the bottom.
    const float cellWidth = room / float(columns_);
    for (std::size_t i = 0; i < found.size(); ++i) {
        const auto column = float(i % std::size_t(columns_));
        const auto row = float(i / std::size_t(columns_));
        // Across, a child stands in the middle of its cell in any case; align_ acts up and down
        // alone.
        float x = padding_.left + column * (cellWidth + gap_.x) + (cellWidth - found[i].length) / 2;
        if (isMirrored())
            x = size.width - x - found[i].length;
        const float top = padding_.top + row * (cellHeight + gap_.y) + (cellHeight - found[i].breadth) * share(align_);
        found[i].node->placeAt({x, size.height - top - found[i].breadth});
    }
}

void Arrange::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (Vec2 gap; attributes.read("gap", gap))
        setGap(gap);
    if (Insets padding; attributes.read("padding", padding))
        setPadding(padding);
    if (int columns = 0; attributes.read("columns", columns))
        setColumns(columns);
    const std::initializer_list<std::pair<std::string_view, Align>> aligns{{"start", Align::Start}, {"middle", Align::Middle}, {"end", Align::End}};
    if (Align align{}; attributes.read("align", align, aligns))
        setAlign(align);
    if (Align spread{}; attributes.read("spread", spread, aligns))
        setSpread(spread);
    if (bool flag = false; attributes.read("stretch", flag))
        setStretch(flag);
}

}  // namespace engine
