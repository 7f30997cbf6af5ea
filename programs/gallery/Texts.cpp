/*
 * Fills two pages with the game's text and menu widgets, fed with sample data that runs from very
 * short to too long for one line. Both pages are static objects whose lambda builds everything
 * into the area it is handed. The widgets stand in a column, and the menu page puts two rows of
 * small buttons above its scrolling menu. The lambdas keep nothing between builds, so a page built
 * again starts from the same data.
 */
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "app/views/widget/DescriptionWidget.h"
#include "app/views/widget/FactLines.h"
#include "app/views/widget/MenuScrollView.h"
#include "app/views/widget/MoreHelpCell.h"
#include "app/views/widget/ObjectInfoSimpleView.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/gallery/GamePage.h"

static const Page facts{"facts", [](Node& area) {
    Node& rows = column(area, 12);
    rows.add<DescriptionNewWidget>(DescriptionNewWidget::Param{.text = "Short."});
    rows.add<DescriptionNewWidget>(DescriptionNewWidget::Param{
        .text = "Your wounded lie here until somebody pays for the herbs. When all beds are taken, the rest do not come home, "
                "so build more of them before the next war and not after it."});
    rows.add<DescriptionWidget>(DescriptionNewWidget::Param{.text = "On a ground of its own, for facts to read."});
    // The rows hold three, three, two and one entries, so the table has to lay out rows of unequal
    // length.
    rows.add<CellTwoLab>(CellTwoLab::Param{.tbData = {{"Name", "Now", "Next"}, {"Army size", "12,000", "13,500"}, {"Defence", "7%"}, {"Only one"}}, .cellType = 3});
    rows.add<CellTwoLab>(CellTwoLab::Param{.tbData = {{"Spearmen", "2500000"}, {"Archers", "120"}}, .cellType = 4});
    rows.add<SubTitleWidget>("Troops on the wall: 1,200");
    rows.add<StarTextWidget>(Size{600, 110}, std::vector<std::string>{"Friends finish your buildings sooner.", "Together you can hold what one alone loses, and the "
        "alliance's shop sells what no other does."});
    rows.add<LabelsTitleView>("Who wants it");
    rows.add<LabelsView>(LabelsView::Param{.list = {{.text = "Anna", .scale = 0.2f}, {.text = "12", .scale = 0.5f}, {.text = "Leader", .scale = 0.8f}}, .bkVisible = true});
    // The callback is empty, so a tap on this button shows its look and leads nowhere.
    rows.add<BtnMoreInfoWidget>([] {});
    rows.add<ObjectInfoSimpleView>(ObjectInfoSimpleView::Param{.oid = 42001, .isShowBtn = true});
}};

static const Page menus{"menus", [](Node& area) {
    Node& rows = column(area, 12);
    Node& filters = row(rows, 8);
    // The three names grow in length while the second choice stays the same, which shows what the
    // button does with a longer text.
    for (const char* name : {"All troops", "From the highest", "Human cavalry of the king"})
        filters.add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{.selectButton = {{name, 1}, {"Others", 2}}});
    Node& more = row(rows, 8);
    for (const char* name : {"Heroes", "Research", "Alliance", "Change the language"})
        more.add<MoreHelpCell>(MoreHelpCell::Param{.name = name, .icon = "icon_hero"});

    Node& place = rows.add<Node>();
    place.setSize({616, 660});
    auto& menu = place.add<MenuScrollView>(std::vector<MenuCell::Entry>{
        {.title = "Battle reports", .icon = "icon_attack"}, {.title = "Letters", .icon = "icon_mail"}, {.title = "From the alliance", .icon = "icon_alliance"}});
    // Cells are fetched by number from the three entries above, so whoever shortens that list has
    // to change these numbers too. One badge has a single figure and the other has three.
    menu.getMenuCell(1)->setBadgeCount(3);
    menu.getMenuCell(2)->setBadgeCount(120);
    // The menu takes ownership of the extra cell, and of the top item below, through the
    // unique_ptr.
    menu.addMenuItem(std::make_unique<RankCell>(MenuCell::Entry{.title = "A ranking has no picture"}));
    menu.setTopItem(std::make_unique<TitleNewLayer>(TitleNewLayer::Param{.title = "Always on top"}));
}};
