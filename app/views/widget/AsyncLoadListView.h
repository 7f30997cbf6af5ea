#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <optional>

// A list whose entries are nodes that somebody else makes, each when it comes near: by its place, or where only the
// neighbours are known by them. Lists that know all their data use ListView::show.
class AsyncLoadListView final : public ListView {
public:
    struct Entry {
        NodePtr<> node;
        std::int64_t tag;
    };
    using ByPlace = std::function<std::optional<Entry>(int position)>;  // from 1
    using ByNeighbour = std::function<std::optional<Entry>(std::int64_t tag)>;

    void setCountListener(std::function<int()> listener) { count_ = std::move(listener); }
    void setInitListener(ByPlace listener) { init_ = std::move(listener); }
    void setBeforeListener(ByNeighbour listener) { before_ = std::move(listener); }
    void setBehindListener(ByNeighbour listener) { behind_ = std::move(listener); }

    void reload();
    void refresh();  // entries came or went, wherever
    void removeItem(std::int64_t) { refresh(); }
    Node* getItemByTag(std::int64_t tag) const { return find("row_" + std::to_string(tag)); }
    int getItemCount() const { return count_ ? count_() : 0; }

private:
    class Source;
    friend class Source;

    std::function<int()> count_;
    ByPlace init_;
    ByNeighbour before_;
    ByNeighbour behind_;
};

// An empty area for a form.
class CustomForm final : public Node {
public:
    explicit CustomForm(Size size = {400, 600}) { setSize(size); }
};
