#pragma once

#include "engine/widget/Arrange.h"
#include "engine/widget/ScrollArea.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {

// A list's data, shown in recycled rows: they are made when they come into view and filled again for other data when they leave
// it, so ten thousand cost no more than a hundred.
class ListSource {
public:
    virtual ~ListSource() = default;

    virtual std::size_t count() const = 0;
    virtual NodePtr<> makeRow(std::size_t index) = 0;
    // isOnlyData: the row shows this very entry already, only its numbers changed. No effect should begin anew.
    virtual void fillRow(Node& row, std::size_t index, bool isOnlyData) = 0;
    virtual void rowLeft(Node& /*row*/) {}  // out of view
    // The entry's name: "row_41004". A list that changes keeps its place at the rows that are still there.
    virtual std::string rowName(std::size_t index) const { return "row_" + std::to_string(index); }
    virtual int rowKind(std::size_t /*index*/) const { return 0; }  // rows of one kind can stand in for each other
};

// A vertical or horizontal list, or with several columns a grid.
//
//     list->show<BagRow>(items);  // BagRow has setData(const BagItem&, bool isOnlyData), or without the second
//
// BagRow may say who an item is: static int rowId(const BagItem&).
class ListView : public ScrollArea {
public:
    ListView();
    ~ListView() override;

    template <class Row, class Item>
    void show(std::vector<Item> items, std::function<std::unique_ptr<Row>()> make = std::make_unique<Row>);

    void setSource(std::unique_ptr<ListSource> source);  // shown from its beginning
    ListSource* source() const { return source_.get(); }
    void reload();       // from the beginning, every row filled anew
    void refresh();      // the source changed: entries came, went or moved; the place stays
    void refreshData();  // the same entries with other numbers

    void scrollToRow(std::size_t index, Seconds time = {});
    Node* row(std::size_t index) const;  // nullptr while it's out of view
    std::size_t indexOf(const Node& row) const;  // npos: none of ours
    static constexpr auto npos = std::size_t(-1);
    std::vector<Node*> rows() const;  // those that are in view, from the first
    std::size_t count() const { return source_ ? source_->count() : 0; }

    void setGap(Vec2 gap);
    void setPadding(Insets padding);
    void setColumns(int columns);

    std::string_view kind() const override { return "list"; }
    void apply(const Attributes& attributes) override;

protected:
    void layOut() override;
    bool arrangesChildren() const override { return true; }
    void childLeaves(Node& child) override;
    void showOffset() override;

private:
    struct Shown {
        std::size_t index;
        int kind;
        Node* node;
        std::string name;
    };

    bool isVertical() const { return direction() == Direction::Vertical; }
    ScrollAxis& axis() { return isVertical() ? y_ : x_; }
    std::size_t lines() const;
    float cellBreadth() const;
    float usualLength() const { return guess_ > 0 ? guess_ : 60; }
    void resetLengths();
    void updateStarts(std::size_t fromLine);
    std::size_t lineAt(double offset) const;
    void update();
    bool fillView();
    bool fillLines(std::size_t first, std::size_t last);
    std::size_t entryNamed(const std::string& name, std::size_t near) const;
    void fillShown(bool isOnlyData);
    Node& showEntry(std::size_t index);
    void putAway(Shown& shown);
    float lengthOf(Node& row) const;
    void placeRows();

    std::unique_ptr<ListSource> source_;
    std::unique_ptr<ListSource> nextSource_;  // given while rows were being filled
    std::vector<Shown> shown_;   // in the order of their entries
    std::vector<Shown> unused_;  // hidden, for the next entry of their kind
    std::vector<float> lengths_;  // of each line; guessed until it has been in view
    std::vector<double> starts_;  // where each line begins, and where the last one ends
    float guess_ = 0;
    int columns_ = 1;
    Vec2 gap_;
    Insets padding_;
    bool updating_ = false;   // rows are being filled; what they change here waits
    bool isOutdated_ = false;
};

// A row that is as high as its layout, which stretches to the list's width.
class Row : public Arrange {
public:
    explicit Row(std::string_view layout);
};

template <class Row, class Item>
class Items final : public ListSource {
public:
    Items(std::vector<Item> items, std::function<std::unique_ptr<Row>()> make) : items_(std::move(items)), make_(std::move(make)) {}
    void replace(std::vector<Item> items) { items_ = std::move(items); }

    std::size_t count() const override { return items_.size(); }
    NodePtr<> makeRow(std::size_t) override { return make_(); }
    void fillRow(Node& node, std::size_t index, bool isOnlyData) override
    {
        Row& row = static_cast<Row&>(node);
        const Item item = items_[index];  // a copy: filling a row may show other items
        if constexpr (requires { row.setData(item, isOnlyData); })
            row.setData(item, isOnlyData);
        else
            row.setData(item);
    }
    std::string rowName(std::size_t index) const override
    {
        if constexpr (requires { std::to_string(Row::rowId(items_[index])); })
            return "row_" + std::to_string(Row::rowId(items_[index]));
        else if constexpr (requires { std::string(Row::rowId(items_[index])); })
            return "row_" + std::string(Row::rowId(items_[index]));
        else
            return ListSource::rowName(index);
    }

private:
    std::vector<Item> items_;
    std::function<std::unique_ptr<Row>()> make_;
};

template <class Row, class Item>
void ListView::show(std::vector<Item> items, std::function<std::unique_ptr<Row>()> make)
{
    if (auto* const same = dynamic_cast<Items<Row, Item>*>(source_.get())) {
        same->replace(std::move(items));
        refresh();
    } else {
        setSource(std::make_unique<Items<Row, Item>>(std::move(items), std::move(make)));
    }
}

}  // namespace engine
