/*
 * Feeds a list with nodes that outside listeners make on demand. The inner Source asks them for an
 * entry the first time a row is named or filled, keeps it under its index, and hands the node over
 * to the row. reload() sets up a new Source, while refresh() drops the kept entries before the
 * list refreshes itself.
 */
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
        Entry* const entry = entryAt(index);
        if (isOnlyData || !entry)
            return;
        // An earlier fill moved the node into a row and left only the tag here, so a fresh one is
        // asked for. If none comes, the row ends up empty.
        if (!entry->node)
            if (auto again = ask(index))
                *entry = std::move(*again);
        row.removeChildren();
        if (entry->node)
            row.addChild(std::move(entry->node));
    }
    std::string rowName(std::size_t index) const override
    {
        const Entry* const entry = entryAt(index);
        return entry ? "row_" + std::to_string(entry->tag) : "";
    }

    void forgetPlaces() { entries_.clear(); }

private:
    // A row is named before it is filled, so its entry is asked for then.
    Entry* entryAt(std::size_t index) const
    {
        const auto known = entries_.find(index);
        if (known != entries_.end())
            return &known->second;
        auto entry = ask(index);
        return entry ? &entries_.emplace(index, std::move(*entry)).first->second : nullptr;
    }

    std::optional<Entry> ask(std::size_t index) const
    {
        if (list_.init_)
            return list_.init_(static_cast<int>(index) + 1);
        // Without a listener by place, a known neighbour's tag is the key: first the one before,
        // then the one after. With neither known there is no entry.
        const auto previous = index > 0 ? entries_.find(index - 1) : entries_.end();
        if (previous != entries_.end() && list_.behind_)
            return list_.behind_(previous->second.tag);
        const auto next = entries_.find(index + 1);
        return next != entries_.end() && list_.before_ ? list_.before_(next->second.tag) : std::nullopt;
    }

    AsyncLoadListView& list_;
    mutable std::map<std::size_t, Entry> entries_;
};

void AsyncLoadListView::reload()
{
    setSource(std::make_unique<Source>(*this));
}

void AsyncLoadListView::refresh()
{
    // The cast holds as long as reload() set the source; before that there is nothing to forget.
    if (source())
        static_cast<Source*>(source())->forgetPlaces();
    ListView::refresh();
}
