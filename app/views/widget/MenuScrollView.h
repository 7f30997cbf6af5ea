#pragma once

#include "engine/using.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ScrollView.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// An entry of a menu: a picture, a title and a badge that counts what waits behind it.
class MenuCell : public Node {
public:
    struct Entry {
        std::string title{};
        std::string icon{};
        std::function<void()> callback{};
        int tag = 0;  // the name under which the menu knows it; 0: its place, from 1
    };
    explicit MenuCell(const Entry& entry) : MenuCell(entry, "buff_jianli_huadong") {}

    void setTitle(const std::string& text);
    void CollectCount(const std::string& text) { setTitle(text); }
    void setIcon(std::string_view picture);
    void setBadgeCount(int count);
    void addSelfEventListener(std::function<void()> listener) { callback_ = std::move(listener); }

    Button* img_bk = nullptr;

protected:
    MenuCell(const Entry& entry, std::string_view layout);

private:
    std::function<void()> callback_;
    Label* lab_obj_name = nullptr;
};

// One that is only a text.
class RankCell final : public MenuCell {
public:
    explicit RankCell(const Entry& entry) : MenuCell(entry, "rank_class_cell") {}
};

// The menu that many screens open with. It fills the place it is given.
class MenuScrollView final : public Node {
public:
    using Entry = MenuCell::Entry;
    explicit MenuScrollView(std::vector<Entry> itemlist = {}, bool isrank = false);

    void refresData(std::vector<Entry> itemlist);
    void setTopItem(NodePtr<> item);  // stays above the entries
    const std::map<int, MenuCell*>& getMenuCells() const { return menu_cells; }
    MenuCell* getMenuCell(int tag) const;

    static constexpr int atEnd = -1;
    Node& addMenuItem(NodePtr<> item, int index = atEnd);  // from 0
    void removeMenuItem(int tag);
    void sethonerstate(int tag, bool visible);

    ScrollView* listview = nullptr;

private:
    bool isrank_;
    Arrange* column_ = nullptr;
    NodeRef<> topItem_;
    std::map<int, MenuCell*> menu_cells;
};
