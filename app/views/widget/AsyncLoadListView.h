#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ScrollView.h"

#include <cstdint>
#include <functional>
#include <optional>

// A list whose entries are known by their neighbours: the message after this one, the name before that one. Each is asked
// for when it comes near. Lists that know all their data use ListView::show.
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
    void removeItem(std::int64_t tag);
    Node* getItemByTag(std::int64_t tag) const;
    int getItemCount() const { return count_ ? count_() : 0; }

private:
    class Source;
    friend class Source;
    Source* entries() const;

    std::function<int()> count_;
    ByPlace init_;
    ByNeighbour before_;
    ByNeighbour behind_;
};

// Pages of entries that come when somebody pulls past an end, while the far ones go.
class DynamicLoadingScrollView final : public Node {
public:
    explicit DynamicLoadingScrollView(int countPerPage = 6);

    void addTopEventListener(std::function<void(std::optional<int> firstTag)> listener) { top_ = std::move(listener); }
    void addBottomEventListener(std::function<void(std::optional<int> lastTag)> listener) { bottom_ = std::move(listener); }
    void initWithItem(std::vector<NodePtr<>> items);
    void insertItemToTop(std::vector<NodePtr<>> items);  // the last one ends up at the very top
    void insertItemToBottom(std::vector<NodePtr<>> items);
    void removeItemByTag(int tag);
    int getItemCount() const;

private:
    Node& column() const;
    std::optional<int> tagAt(bool atTop) const;

    std::function<void(std::optional<int>)> top_;
    std::function<void(std::optional<int>)> bottom_;
    ScrollView* view_ = nullptr;
    int mostItems_;
};

using TQListView = ListView;

// An empty area for a form.
class CustomForm final : public Node {
public:
    explicit CustomForm(Size size = {400, 600}) { setSize(size); }
};
