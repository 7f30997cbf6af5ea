/*
 * Builds a scrolling column of entries and finds each again by its tag. The column owns the cells
 * while menu_cells only points to them, so both have to change together, as in refresData and
 * removeMenuItem. Entries and the top item all enter through addMenuItem, which keeps the drawing
 * orders in step with their places.
 */
#include "app/views/widget/MenuScrollView.h"

#include "app/constant/WholeDefineTask.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"

#include <algorithm>

MenuCell::MenuCell(const Entry& entry, std::string_view layoutName) : callback_(entry.callback)
{
    Node& layout = addChild(loadLayout(layoutName));
    setSize(layout.size());
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"img_bk", img_bk}, {"lab_obj_name", lab_obj_name}});
    setTitle(entry.title);
    if (!entry.icon.empty())
        setIcon(entry.icon);
    // The tag is copied because the entry may be gone by the time of a tap.
    img_bk->onTap([this, tag = entry.tag] {
        // A march opens its screen after an answer: a second tap would open it twice.
        if (tag == todoCate::march)
            img_bk->setEnabled(false);
        // The copy keeps the function alive while it runs, even if it replaces callback_ or
        // removes this cell.
        if (const auto callback = callback_)
            callback();
    });
}

void MenuCell::setTitle(const std::string& text)
{
    lab_obj_name->setText(text);
}

void MenuCell::setIcon(std::string_view picture)
{
    if (auto* const image = dynamic_cast<Image*>(find("img_obj")))
        image->setPicture(picture);
}

void MenuCell::setBadgeCount(int count)
{
    BadgeLayer::show(*img_bk, count, {.right = -4, .top = -6});
}

MenuScrollView::MenuScrollView(std::vector<Entry> itemlist, bool isrank) : isrank_(isrank)
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    listview = &add<ScrollView>();
    listview->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    auto column = std::make_unique<Arrange>(Arrange::Kind::Column);
    column->setStretch(true);
    column->setGap(8);
    column->setPadding({12, 12, 12, 12});
    column_ = column.get();
    listview->setContent(std::move(column));
    refresData(std::move(itemlist));
}

void MenuScrollView::refresData(std::vector<Entry> itemlist)
{
    // Detached first, or it would go with the other children. It returns before the entries are
    // added and so stays above them.
    NodePtr<> top = topItem_ ? topItem_->detach() : nullptr;
    column_->removeChildren();
    menu_cells.clear();
    if (top)
        addMenuItem(std::move(top));
    int untagged = 0;
    for (Entry& entry : itemlist) {
        // Entries without a tag have a count of their own: 0, 7, 0 become 1, 7, 2. Tags must not
        // meet, since the map keeps one cell for each.
        const int tag = entry.tag ? entry.tag : ++untagged;
        auto cell = isrank_ ? std::make_unique<RankCell>(entry) : std::make_unique<MenuCell>(entry);
        menu_cells[tag] = cell.get();
        cell->setName("menu_" + std::to_string(tag));
        addMenuItem(std::move(cell));
    }
}

void MenuScrollView::setTopItem(NodePtr<> item)
{
    if (topItem_)
        topItem_->remove();
    topItem_ = NodeRef<>(addMenuItem(std::move(item), 0));
}

MenuCell* MenuScrollView::getMenuCell(int tag) const
{
    return lookUp(menu_cells, tag, nullptr);
}

Node& MenuScrollView::addMenuItem(NodePtr<> item, int index)
{
    const int count = static_cast<int>(column_->children().size());
    // Whatever lies outside of 0 to count means the end: with three children, -1 and 9 both give
    // place 3.
    const int place = index < 0 || index > count ? count : index;
    // The column stands in drawing order, so whatever follows moves on.
    std::vector<Node*> present;
    for (const auto& child : column_->children())
        present.push_back(child.get());
    std::ranges::stable_sort(present, {}, &Node::order);
    // Leaves a gap for the new item: with three children and place 1, they get the orders 0, 2 and
    // 3.
    for (int i = 0; i < count; ++i)
        present[static_cast<std::size_t>(i)]->setOrder(i < place ? i : i + 1);
    return column_->addChild(std::move(item), place);
}

void MenuScrollView::removeMenuItem(int tag)
{
    if (MenuCell* const cell = getMenuCell(tag)) {
        // Forgotten before it is removed, so the map keeps no pointer to a cell that is gone.
        menu_cells.erase(tag);
        cell->remove();
    }
}

void MenuScrollView::sethonerstate(int tag, bool visible)
{
    if (MenuCell* const cell = getMenuCell(tag))
        cell->setVisible(visible);
}
