/*
 * Shows the entries of a source in row nodes that are reused as the list scrolls. layOut() and
 * showOffset() lead to update(), which has fillView() find the lines in view, get rows for them
 * and measure them, and then places the rows. starts_ follows from lengths_, so updateStarts() has
 * to run after a length, gap or padding changes. Filling a row runs the source's code, which may
 * call back into the list; while updating_ is set, a new source or a refresh is only noted in
 * isOutdated_ and carried out by the next layOut().
 */
#include "engine/widget/ListView.h"

#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace engine {

Row::Row(std::string_view layout) : Arrange(Kind::Column)
{
    setStretch(true);
    addChild(loadLayout(layout));
}

ListView::ListView() = default;
ListView::~ListView() = default;

void ListView::setSource(std::unique_ptr<ListSource> source)
{
    // The present source may be in the middle of fillRow(), so it must not be destroyed yet.
    if (updating_) {
        nextSource_ = std::move(source);
        isOutdated_ = true;
        invalidateLayout();
        return;
    }
    // Before source_ is replaced, as putAway() tells the old source that its rows have left.
    for (Shown& shown : shown_)
        putAway(shown);
    shown_.clear();
    // Rows of the old source can't stand in for those of the new one. unused_ is emptied first, so
    // childLeaves() can't erase from the list this loop walks through.
    for (const Shown& unused : std::exchange(unused_, {}))
        unused.node->remove();
    source_ = std::move(source);
    guess_ = 0;
    reload();
}

void ListView::reload()
{
    if (updating_) {
        isOutdated_ = true;
        invalidateLayout();
        return;
    }
    for (Shown& shown : shown_)
        putAway(shown);
    shown_.clear();
    resetLengths();
    x_.jumpTo(0);
    y_.jumpTo(0);
    offsetChanged();
}

void ListView::refresh()
{
    if (!source_ || updating_) {
        isOutdated_ = true;
        invalidateLayout();
        return;
    }
    // The first row in view that is still there keeps its place; the others follow.
    struct Old {
        std::string name;
        std::size_t index;
        double place;
        float length;
    };
    std::vector<Old> before;
    for (const Shown& shown : shown_) {
        // Lines that end above the offset are out of view. A line that is partly scrolled out has
        // a negative place.
        const std::size_t line = shown.index / std::size_t(columns_);
        if (line + 1 < starts_.size() && starts_[line + 1] > axis().offset())
            before.push_back({shown.name, shown.index, starts_[line] - axis().offset(), lengths_[line]});
    }
    std::vector<Shown> kept = std::move(shown_);
    shown_.clear();
    const std::size_t count = this->count();
    lengths_.resize(lines(), usualLength());  // what was known of rows out of view is the best guess: the end stays where it is

    std::optional<std::pair<std::size_t, double>> anchor;
    std::size_t lastMove = 0;
    for (const Old& old : before) {
        // Neighbours tend to move together, so the search begins where the last row found has
        // moved to. lastMove is unsigned and wraps: after a move from 5 to 3, adding it to 6 gives
        // 4. A sum that falls below zero wraps to a huge number, which std::min() cuts to count.
        const std::size_t now = entryNamed(old.name, std::min(old.index + lastMove, count));
        if (now == npos)
            continue;
        lastMove = now - old.index;
        lengths_[now / std::size_t(columns_)] = old.length;
        if (!anchor)
            anchor = {now / std::size_t(columns_), old.place};
    }
    updateStarts(0);
    // Brings the anchor back to its old distance from the edge. If it began at 600 with the offset
    // at 620, its place was -20; with 60 more above it the shift is 660 + 20 - 620 = 60. At the
    // very beginning nothing shifts, so new first entries come into view.
    if (anchor && axis().offset() > 0)
        axis().shift(starts_[anchor->first] - anchor->second - axis().offset());

    // Rows whose entry is still in view are filled in place; the others wait for new entries.
    for (Shown& shown : kept) {
        const std::size_t now = entryNamed(shown.name, std::min(shown.index + lastMove, count));
        // A row of another kind can't show this entry, so it is put away like one whose entry is
        // gone.
        if (now == npos || source_->rowKind(now) != shown.kind) {
            putAway(shown);
            continue;
        }
        shown.index = now;
        shown_.push_back(shown);
    }
    // Entries may have changed places, and fillView() takes the first of shown_ as its anchor.
    std::sort(shown_.begin(), shown_.end(), [](const Shown& a, const Shown& b) { return a.index < b.index; });
    fillShown(false);
    invalidateLayout();
    update();
}

// An entry has seldom moved far, so the search goes outwards from where it was, and gives up in time.
std::size_t ListView::entryNamed(const std::string& name, std::size_t near) const
{
    const std::size_t count = this->count();
    // From 7 the order is 7, 8, 6, 9, 5. An entry more than 500 away counts as gone. The checks on
    // way and count keep near - way from wrapping and allow a start beyond the end.
    for (std::size_t way = 0; way <= std::min(std::max(near, count), std::size_t(500)); ++way) {
        if (near + way < count && source_->rowName(near + way) == name)
            return near + way;
        if (way > 0 && way <= near && near - way < count && source_->rowName(near - way) == name)
            return near - way;
    }
    return npos;
}

void ListView::refreshData()
{
    fillShown(true);
}

void ListView::fillShown(bool isOnlyData)
{
    if (updating_)
        return;
    updating_ = true;
    for (const Shown& shown : std::vector(shown_)) {
        // Once a row has asked for a refresh or a new source, the rest are left for layOut().
        if (!isOutdated_ && shown.index < count())
            guarded([&] { source_->fillRow(*shown.node, shown.index, isOnlyData); });
    }
    updating_ = false;
}

void ListView::childLeaves(Node& child)
{
    const auto isChild = [&](const Shown& shown) { return shown.node == &child; };
    // Rows are held by plain pointers, so a child that leaves must be forgotten in both lists.
    std::erase_if(shown_, isChild);
    std::erase_if(unused_, isChild);
}

Node* ListView::row(std::size_t index) const
{
    const auto found = std::find_if(shown_.begin(), shown_.end(), [index](const Shown& shown) { return shown.index == index; });
    return found == shown_.end() ? nullptr : found->node;
}

std::size_t ListView::indexOf(const Node& row) const
{
    const auto found = std::find_if(shown_.begin(), shown_.end(), [&](const Shown& shown) { return shown.node == &row; });
    return found == shown_.end() ? npos : found->index;
}

std::vector<Node*> ListView::rows() const
{
    std::vector<Node*> nodes;
    for (const Shown& shown : shown_)
        nodes.push_back(shown.node);
    return nodes;
}

void ListView::scrollToRow(std::size_t index, Seconds time)
{
    if (index >= count())
        return;
    // A scroll that had to wait for the size is made without its time, as a jump.
    if (waitsForSize([this, index] { scrollToRow(index); }))
        return;
    update();
    const double start = starts_[index / std::size_t(columns_)];
    // Less the padding, so that row 0 gives offset 0 and other rows stop at the same distance from
    // the edge.
    const auto offset = float(start - (isVertical() ? padding_.top : padding_.left));
    scrollTo(isVertical() ? Vec2{0, offset} : Vec2{offset, 0}, time);
}

void ListView::setGap(Vec2 gap)
{
    gap_ = gap;
    updateStarts(0);
    invalidateLayout();
}

void ListView::setPadding(Insets padding)
{
    padding_ = padding;
    updateStarts(0);
    invalidateLayout();
}

void ListView::setColumns(int columns)
{
    if (columns == columns_)
        return;
    // At least one, since indices are divided by it. Lengths belong to lines, so another number of
    // columns makes the known ones useless.
    columns_ = std::max(columns, 1);
    resetLengths();
    invalidateLayout();
}

std::size_t ListView::lines() const
{
    // Rounds up: 7 entries in 3 columns take 3 lines.
    return (count() + std::size_t(columns_) - 1) / std::size_t(columns_);
}

float ListView::cellBreadth() const
{
    const Size view = size();
    const float whole = isVertical() ? view.width - padding_.left - padding_.right : view.height - padding_.top - padding_.bottom;
    // A view 340 wide with padding of 10 on both sides, a gap of 10 and 3 columns gives (320 - 20)
    // / 3 = 100.
    return std::max((whole - (isVertical() ? gap_.x : gap_.y) * float(columns_ - 1)) / float(columns_), 1.0f);
}

void ListView::resetLengths()
{
    lengths_.assign(lines(), usualLength());
    updateStarts(0);
}

void ListView::updateStarts(std::size_t fromLine)
{
    const float gap = isVertical() ? gap_.y : gap_.x;
    // One more than there are lines. With padding 10, gap 5 and lengths 60 and 40 the starts are
    // 10, 75 and 120. If fromLine isn't 0, its own start must be right already.
    starts_.resize(lengths_.size() + 1);
    if (fromLine == 0)
        starts_[0] = isVertical() ? padding_.top : padding_.left;
    for (std::size_t line = fromLine; line < lengths_.size(); ++line)
        starts_[line + 1] = starts_[line] + lengths_[line] + gap;
    const double end = isVertical() ? padding_.bottom : padding_.right;
    const Size view = size();
    // The last start includes a gap that no line follows, so it is taken off: 120 - 5 + 10 - 100 =
    // 25 for a view of 100 and a padding of 10 at the end.
    axis().setLimit(starts_.back() - (lengths_.empty() ? 0 : gap) + end - (isVertical() ? view.height : view.width));
}

std::size_t ListView::lineAt(double offset) const
{
    const auto after = std::upper_bound(starts_.begin(), starts_.end(), offset);
    return after == starts_.begin() ? 0 : std::size_t(after - starts_.begin()) - 1;
}

void ListView::layOut()
{
    // Cleared before the work is done, because update() places no rows while it is set.
    if (std::exchange(isOutdated_, false)) {
        if (nextSource_)
            setSource(std::move(nextSource_));
        else
            refresh();
    }
    updateStarts(0);
    update();
    sizeIsKnown();
}

void ListView::showOffset()
{
    // Scrolling needs no new layout, only rows for what has come into view.
    update();
}

void ListView::update()
{
    if (!source_ || updating_)
        return;
    updating_ = true;
    // A row that turns out higher than guessed moves those below it, which may then be out of view.
    for (int round = 0; round < 8 && !isOutdated_ && fillView(); ++round) {
    }
    // With an outdated list the indices may no longer match the source. Whoever set the flag has
    // also asked for another layout.
    if (!isOutdated_)
        placeRows();
    updating_ = false;
}

// False once every line in view has its true length.
bool ListView::fillView()
{
    const std::size_t count = this->count();
    // The source's count may have changed without a refresh; the lengths then start over as
    // guesses.
    if (lengths_.size() != lines())
        resetLengths();
    const Size size = this->size();
    const double view = isVertical() ? size.height : size.width;
    const double offset = axis().offset();
    const std::size_t firstLine = lineAt(offset);
    std::size_t lastLine = firstLine;
    while (lastLine < lengths_.size() && starts_[lastLine] < offset + view)
        ++lastLine;
    const std::size_t first = firstLine * std::size_t(columns_);
    const std::size_t last = std::min(lastLine * std::size_t(columns_), count);

    // What was in view before stays where it is, whatever is learned about rows above it.
    std::optional<std::size_t> anchor;
    std::vector<Shown> kept;
    // Rows out of view are put away before new ones are needed, so showEntry() can use them at
    // once.
    for (Shown& shown : shown_) {
        if (shown.index >= first && shown.index < last) {
            if (!anchor)
                anchor = shown.index / std::size_t(columns_);
            kept.push_back(std::move(shown));
        } else {
            putAway(shown);
        }
    }
    shown_ = std::move(kept);
    const double anchorStart = anchor ? starts_[*anchor] : 0;

    if (!fillLines(firstLine, lastLine))
        return false;
    if (guess_ <= 0) {
        // The first row seen speaks for all that haven't been seen.
        guess_ = lengths_[firstLine];
        // Only lines below the view take the guess; those above keep what is known of them.
        for (std::size_t line = lastLine; line < lengths_.size(); ++line)
            lengths_[line] = guess_;
    }
    updateStarts(0);
    // If a line above the anchor was guessed at 60 and is 90, the anchor starts 30 later, and the
    // offset goes along by 30.
    if (anchor && offset > 0)
        axis().shift(starts_[*anchor] - anchorStart);
    return true;
}

// Whether any of them turns out longer or shorter than it was known to be.
bool ListView::fillLines(std::size_t first, std::size_t last)
{
    const std::size_t count = this->count();
    const float breadth = cellBreadth();
    bool changed = false;
    for (std::size_t line = first; line < last; ++line) {
        float length = 0;
        for (std::size_t index = line * std::size_t(columns_); index < std::min((line + 1) * std::size_t(columns_), count); ++index) {
            Node* node = row(index);
            if (!node)
                node = &showEntry(index);
            // Filling that row changed the source, so the remaining indices mean nothing. False
            // also ends the rounds in update().
            if (isOutdated_)
                return false;
            // Set before measuring, as wrapped text gets its height from its width.
            isVertical() ? node->setWidth(breadth) : node->setHeight(breadth);
            length = std::max(length, lengthOf(*node));
        }
        if (std::abs(length - lengths_[line]) > 0.01f) {
            lengths_[line] = length;
            changed = true;
        }
    }
    return changed;
}

Node& ListView::showEntry(std::size_t index)
{
    const int kind = source_->rowKind(index);
    Shown shown{index, kind, nullptr, source_->rowName(index)};
    const auto unused = std::find_if(unused_.begin(), unused_.end(), [kind](const Shown& each) { return each.kind == kind; });
    if (unused != unused_.end()) {
        shown.node = unused->node;
        unused_.erase(unused);
        shown.node->setVisible(true);
    } else {
        shown.node = &addChild(source_->makeRow(index));
    }
    shown.node->setName(shown.name);
    isVertical() ? shown.node->setWidth(cellBreadth()) : shown.node->setHeight(cellBreadth());
    // Keeps shown_ in the order of its indices. The row goes in before it is filled, so row() and
    // indexOf() already know it inside fillRow().
    const auto place = std::find_if(shown_.begin(), shown_.end(), [index](const Shown& each) { return each.index > index; });
    shown_.insert(place, shown);
    guarded([&] { source_->fillRow(*shown.node, index, false); });
    return *shown.node;
}

void ListView::putAway(Shown& shown)
{
    if (source_)
        source_->rowLeft(*shown.node);
    // Hidden but still a child, so that showEntry() needn't make a new one for the next entry of
    // its kind.
    shown.node->setVisible(false);
    shown.node->setName({});
    unused_.push_back(shown);
}

float ListView::lengthOf(Node& row) const
{
    const Size own = row.size();
    const float length = isVertical() ? own.height : own.width;
    if (length > 0 || row.children().empty())
        return length;
    // A plain node around a layout is as large as that.
    const Size inner = row.children().front()->size();
    return isVertical() ? inner.height : inner.width;
}

void ListView::placeRows()
{
    const Size view = size();
    const float breadth = cellBreadth();
    for (const Shown& shown : shown_) {
        const std::size_t line = shown.index / std::size_t(columns_);
        const auto column = float(shown.index % std::size_t(columns_));
        // On whole units, or frames and letters would jump to their pixels one by one.
        const auto along = float(starts_[line] - std::round(axis().offset()));
        const float width = shown.node->width();
        const float height = isVertical() ? lengthOf(*shown.node) : shown.node->height();
        Vec2 upperLeft =
            isVertical() ? Vec2{padding_.left + column * (breadth + gap_.x), along} : Vec2{along, padding_.top + column * (breadth + gap_.y)};
        // Counted from the other side: in a view 300 wide, a row 100 wide at 10 goes to 190.
        if (isMirrored())
            upperLeft.x = view.width - upperLeft.x - width;
        // Places count from the top, nodes from the bottom: in a view 400 high, a row 60 high at
        // 50 has its lower edge at 290.
        shown.node->placeAt({upperLeft.x, view.height - upperLeft.y - height});
    }
}

void ListView::apply(const Attributes& attributes)
{
    ScrollArea::apply(attributes);
    if (Vec2 gap; attributes.read("gap", gap))
        setGap(gap);
    if (Insets padding; attributes.read("padding", padding))
        setPadding(padding);
    if (int columns = 0; attributes.read("columns", columns))
        setColumns(columns);
}

}  // namespace engine
