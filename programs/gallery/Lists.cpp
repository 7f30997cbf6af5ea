/*
 * Gallery pages for long lists, a grid, a zoomable view and turning pages. EntryRow and Cell are
 * two looks for the same Entry: each builds its children once in the constructor and takes its
 * content through setData(). The pages name the type in ListView::show() and hand over the
 * entries, numbered from 1.
 */
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"
#include "engine/widget/PageView.h"
#include "engine/widget/ScrollView.h"
#include "programs/gallery/Page.h"

#include <fmt/format.h>

using namespace engine;

namespace {

struct Entry {
    int number;
};

class EntryRow final : public Arrange {
public:
    EntryRow() : Arrange(Kind::Column)
    {
        setStretch(true);
        // The names in this layout are the ones get() asks for below, so change them together.
        addChild(parseLayout(R"({"style": "panel.row", "children": [
            {"name": "name", "style": "label", "left": 20, "middle": "y"},
            {"name": "more", "style": "button.green.small", "text": "More", "right": 6, "middle": "y", "width": 100}]})"));
        // The thanks are written into the label alone, not into the entry, so the next setData()
        // replaces them.
        get<Button>("more").onTap([this] { get<Label>("name").setText("Thank you"); });
    }
    void setData(const Entry& entry) { get<Label>("name").setText(fmt::format("Entry {}", entry.number)); }
};

class Cell final : public Node {
public:
    // The label is added in the initializer list because a reference must be bound there. That
    // makes it child 0 and the picture child 1.
    Cell() : number_(add<Label>("", 24.f))
    {
        add<Image>("panel_flat").setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
        // The picture was added after the number and would cover it, so it is moved below. The
        // index depends on the order in which the two are added.
        children()[1]->setOrder(-1);
        number_.setPlacement({.middleX = true, .middleY = true});
        setHeight(100);
    }
    void setData(const Entry& entry) { number_.setText(std::to_string(entry.number)); }

private:
    // Refers to a child of this node, so it lives as long as the cell keeps that child.
    Label& number_;
};

}  // namespace

static std::vector<Entry> entries(int count)
{
    std::vector<Entry> made;
    for (int number = 1; number <= count; ++number)
        made.push_back({number});
    return made;
}

// Far more rows than fit on a screen, to show how the list copes with many entries.
static const Page list("list of 10,000", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    auto& rows = area.add<ListView>();
    rows.setPlacement({.left = 12, .right = 12, .top = 12, .bottom = 12});
    rows.setGap({0, 6});
    rows.show<EntryRow>(entries(10000));
});

static const Page grid("grid", [](Node& area) {
    area.addChild(parseLayout(R"({"style": "panel.ground"})"));
    auto& cells = area.add<ListView>();
    cells.setPlacement({.left = 12, .right = 12, .top = 12, .bottom = 12});
    // 500 entries in five columns make 100 rows.
    cells.setColumns(5);
    cells.setGap({8, 8});
    cells.show<Cell>(entries(500));
});

static const Page zoom("zoom and pages", [](Node& area) {
    auto& view = area.add<ScrollView>();
    // Ends 320 above the lower edge, which leaves room for the pages of height 300 and a gap of
    // 20.
    view.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 320});
    // Ten tiles of 192 each way. Change this together with the steps in the loop and the point
    // shown at the end.
    view.setInnerSize({1920, 1920});
    view.setDirection(ScrollArea::Direction::Both);
    view.setBounces(false);
    view.setZoomLimits(0.5f, 2);
    for (int x = 0; x < 10; ++x) {
        for (int y = 0; y < 10; ++y) {
            auto& tile = view.content().add<Image>((x + y) % 2 ? "panel_flat" : "panel");
            // 184 in a step of 192 leaves 8 between tiles. Positions are middles, hence the 96:
            // tile 0 lies at 96, tile 9 at 1824.
            tile.setSize({184, 184});
            tile.setPosition({float(x) * 192 + 96, float(y) * 192 + 96});
            tile.add<Label>(fmt::format("{}, {}", x, y), 28.f).setPlacement({.middleX = true, .middleY = true});
        }
    }
    // The middle of the 1920 wide content, so that one can drag in every direction from the start.
    view.showPoint({960, 960});

    auto& pages = area.add<PageView>();
    pages.setPlacement({.left = 0, .right = 0, .bottom = 0});
    pages.setHeight(300);
    // Lets one turn past the third page to the first again.
    pages.setWraps(true);
    for (const char* name : {"First page", "Second page", "Third page"}) {
        auto page = std::make_unique<Image>("panel");
        page->add<Label>(name, 36.f).setPlacement({.middleX = true, .middleY = true});
        pages.addPage(std::move(page));
    }
});
