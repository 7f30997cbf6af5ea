#include "app/views/widget/AsyncLoadListView.h"

#include <algorithm>
#include <map>

class AsyncLoadListView::Source final : public ListSource {
public:
    explicit Source(AsyncLoadListView& list) : list_(list) {}

    std::size_t count() const override { return static_cast<std::size_t>(std::max(list_.getItemCount(), 0)); }
    NodePtr<> makeRow(std::size_t) override
    {
        auto holder = std::make_unique<Arrange>(Arrange::Kind::Column);
        holder->setStretch(true);
        return holder;
    }
    void fillRow(Node& row, std::size_t index, bool isOnlyData) override
    {
        if (isOnlyData)
            return;
        row.removeChildren();
        if (auto entry = ask(index)) {
            tags_[index] = entry->tag;
            row.addChild(std::move(entry->node));
        }
    }
    std::string rowName(std::size_t index) const override
    {
        const auto known = tags_.find(index);
        return "row_" + (known == tags_.end() ? "at_" + std::to_string(index) : std::to_string(known->second));
    }

    std::optional<std::size_t> find(std::int64_t tag) const
    {
        const auto found = std::ranges::find(tags_, tag, [](const auto& known) { return known.second; });
        return found == tags_.end() ? std::nullopt : std::optional{found->first};
    }
    void forget(std::size_t index)
    {
        std::map<std::size_t, std::int64_t> moved;
        for (const auto& [place, tag] : tags_)
            if (place != index)
                moved[place > index ? place - 1 : place] = tag;
        tags_ = std::move(moved);
    }

private:
    std::optional<Entry> ask(std::size_t index) const
    {
        const auto previous = index > 0 ? tags_.find(index - 1) : tags_.end();
        if (previous != tags_.end() && list_.behind_)
            return list_.behind_(previous->second);
        const auto next = tags_.find(index + 1);
        if (next != tags_.end() && list_.before_)
            return list_.before_(next->second);
        return list_.init_ ? list_.init_(static_cast<int>(index) + 1) : std::nullopt;
    }

    AsyncLoadListView& list_;
    std::map<std::size_t, std::int64_t> tags_;
};

AsyncLoadListView::Source* AsyncLoadListView::entries() const
{
    return static_cast<Source*>(source());
}

void AsyncLoadListView::reload()
{
    setSource(std::make_unique<Source>(*this));
}

void AsyncLoadListView::removeItem(std::int64_t tag)
{
    const auto index = entries() ? entries()->find(tag) : std::nullopt;
    if (!index)
        return;
    entries()->forget(*index);
    refresh();
}

Node* AsyncLoadListView::getItemByTag(std::int64_t tag) const
{
    const auto index = entries() ? entries()->find(tag) : std::nullopt;
    return index ? row(*index) : nullptr;
}

DynamicLoadingScrollView::DynamicLoadingScrollView(int countPerPage) : mostItems_(2 * countPerPage)
{
    view_ = &add<ScrollView>();
    view_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    auto column = std::make_unique<Arrange>(Arrange::Kind::Column);
    column->setStretch(true);
    view_->setContent(std::move(column));
    keep(view_->scrolledToStart().connect([this] {
        if (top_)
            top_(tagAt(true));
    }));
    keep(view_->scrolledToEnd().connect([this] {
        if (bottom_)
            bottom_(tagAt(false));
    }));
}

Node& DynamicLoadingScrollView::column() const
{
    return view_->content();
}

int DynamicLoadingScrollView::getItemCount() const
{
    return static_cast<int>(column().children().size());
}

std::optional<int> DynamicLoadingScrollView::tagAt(bool atTop) const
{
    const auto items = column().children();
    return items.empty() ? std::nullopt : std::optional{(atTop ? items.front() : items.back())->tag()};
}

void DynamicLoadingScrollView::initWithItem(std::vector<NodePtr<>> items)
{
    column().removeChildren();
    insertItemToBottom(std::move(items));
    view_->scrollToStart();
}

void DynamicLoadingScrollView::insertItemToTop(std::vector<NodePtr<>> items)
{
    // What the player was looking at stays where it was.
    const float before = column().height();
    for (NodePtr<>& item : items) {
        const auto present = column().children();
        const int order = present.empty() ? 0 : present.front()->order() - 1;
        column().addChild(std::move(item), order);
    }
    const float added = column().height() - before;
    while (getItemCount() > mostItems_)
        column().children().back()->remove();
    view_->scrollTo({0, view_->offset().y + added});
}

void DynamicLoadingScrollView::insertItemToBottom(std::vector<NodePtr<>> items)
{
    for (NodePtr<>& item : items) {
        const auto present = column().children();
        const int order = present.empty() ? 0 : present.back()->order() + 1;
        column().addChild(std::move(item), order);
    }
    const float before = column().height();
    while (getItemCount() > mostItems_)
        column().children().front()->remove();
    view_->scrollTo({0, view_->offset().y - (before - column().height())});
}

void DynamicLoadingScrollView::removeItemByTag(int tag)
{
    if (Node* const item = column().childWithTag(tag))
        item->remove();
}
