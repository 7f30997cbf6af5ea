/*
 * Three pages for widgets that mostly carry text: facts and tables, the rarer bars and titles, and
 * menus. Like the other pages they fill a column from top to bottom, and widgets that belong side
 * by side share a row. The texts are chosen short, long or incomplete on purpose, so that wrapping
 * and missing columns can be seen.
 */
#include "app/constant/WholeDefineTask.h"
#include "app/views/LoadingBar/LoadingBarGather.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "app/views/widget/DescriptionWidget.h"
#include "app/views/widget/FactLines.h"
#include "app/views/widget/MenuScrollView.h"
#include "app/views/widget/MoreHelpCell.h"
#include "app/views/widget/NumJump.h"
#include "app/views/widget/ObjectInfoSimpleView.h"
#include "app/views/widget/PveEquipCell.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/game-gallery/GamePage.h"

static const Page facts("facts", [](Node& area) {
    Node& rows = column(area, 12);
    rows.add<DescriptionNewWidget>(DescriptionNewWidget::Param{.text = "Short."});
    rows.add<DescriptionNewWidget>(DescriptionNewWidget::Param{
        .text = "Your wounded lie here until somebody pays for the herbs. When all beds are taken, the rest do not come home, "
                "so build more of them before the next war and not after it."});
    rows.add<DescriptionWidget>(DescriptionNewWidget::Param{.text = "On a ground of its own, for facts to read."});
    // The rows hold three, three, two and one text, so the table is also seen with columns missing
    // at the end. The long name in the third row stands beside a short value.
    rows.add<CellTwoLab>(CellTwoLab::Param{
        .tbData = {{"Name", "Now", "Next"},
                   {"Army size", "12,000", "13,500"},
                   {"Defence of all archers who stand on the wall and of all towers", "7%"},
                   {"Only one"}},
        .cellType = 3});
    rows.add<CellTwoLab>(CellTwoLab::Param{.tbData = {{"Spearmen", "2500000"}, {"Archers", "120"}}, .cellType = 4});
    rows.add<SubTitleWidget>("Troops on the wall: 1,200");
    rows.add<StarTextWidget>(
        Size{600, 110}, std::vector<std::string>{"Friends finish your buildings sooner.", "Together you can hold what one alone loses, and the "
                                                                                          "alliance's shop sells what no other does."});
    rows.add<LabelsTitleView>("Who wants it");
    rows.add<LabelsView>(LabelsView::Param{
        .list = {{.text = "Anna", .scale = 0.2f}, {.text = "12", .scale = 0.5f}, {.text = "Leader", .scale = 0.8f}}, .bkVisible = true});
    // The button needs a function to call; this one does nothing, so a tap has no effect here.
    rows.add<BtnMoreInfoWidget>([] {});
});

static const Page rarer("rarer widgets", [](Node& area) {
    beGame();
    Node& rows = column(area, 12);
    Node& tasks = row(rows, 8);
    tasks.add<MoreHelpCell>(MoreHelpCell::Param{.name = "Idle builders", .icon = "icon_building", .tag = todoCate::buildadditional})
        .setNewTrialSize(2);
    tasks.add<MoreHelpCell>(MoreHelpCell::Param{.name = "Barracks", .icon = "icon_expedition", .tag = todoCate::barrack}).setNewTrialSize(2);

    auto& older = rows.add<TitleLayer>(TitleNewLayer::Param{.title = "An older title", .left = "left", .right = "right"});
    older.setBKsize(616, 60);
    rows.add<Node>().setSize({10, 60});
    auto& pictured = rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = "With a picture"});
    pictured.addOneImgeInTitle("food");
    // Text and percentage are set separately and nothing here ties them together: 3 / 4 goes with
    // 75, and in the bar below 1 / 2 goes with 50. Change both or they disagree.
    rows.add<LoadingBarWithTip>(LoadingBarBase::Param{.text = "3 / 4"}, std::vector<std::string>{"Gifts of the alliance", "Level 4"})
        .setLBPercent(75);
    rows.add<LoadingNewBarBase>().refreshView(50, "1 / 2");
    auto& gathering = rows.add<LoadingBarGather>(LoadingBarBase::Param{.size = {400, 36}});
    // The three calls belong together: 12000 of 50000 is 24 percent, which is the number given to
    // the bar itself.
    gathering.addNewLabel(50000);
    gathering.startJumpCurLab(12000);
    gathering.setLBPercent(24);
    rows.add<NumScrollView>().refreshView(305);
    rows.add<ObjectInfoSimpleView>(ObjectInfoSimpleView::Param{.oid = 42001, .isShowBtn = true});
    Node& rising = row(rows, 30);
    // Two cells with different effects: the first has a layer and no stars, the second stars and
    // no layer of its own.
    rising.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {10000}, .layer = ObjectNewColor::NEW_BLUE_I, .lv = 9}).showSubEffect();
    rising.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {10003}, .lv = 9, .pveStar = 4}).showStarEffect();
});

static const Page menus("menus", [](Node& area) {
    Node& rows = column(area, 12);
    Node& filters = row(rows, 8);
    // Each button has two entries, and only the first changes, from a short name to a long one, so
    // its fit can be judged at the same size.
    for (const char* name : {"All troops", "From the highest", "Human cavalry of the king"})
        filters.add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{.selectButton = {{name, 1}, {"Others", 2}}});
    Node& more = row(rows, 8);
    for (const char* name : {"Heroes", "Research", "Alliance", "Change the language"})
        more.add<MoreHelpCell>(MoreHelpCell::Param{.name = name, .icon = "icon_hero"});

    Node& place = rows.add<Node>();
    // The place gets its fixed size before the menu is added to it, so the menu finds its room
    // already settled.
    place.setSize({616, 660});
    auto& menu = place.add<MenuScrollView>(std::vector<MenuCell::Entry>{
        {.title = "Battle reports", .icon = "icon_attack"},
        {.title = "Letters", .icon = "icon_mail"},
        {.title = "From the alliance", .icon = "icon_alliance"}});
    // Cells are fetched by number from those the constructor made out of the entries, and the
    // result is used without a check, so the number must belong to an existing cell. The counts
    // try a badge with one digit and one with three.
    menu.getMenuCell(1)->setBadgeCount(3);
    menu.getMenuCell(2)->setBadgeCount(120);
    // The menu takes ownership of this cell and of the top item. The cell is of another class than
    // the three entries and is given no icon.
    menu.addMenuItem(std::make_unique<RankCell>(MenuCell::Entry{.title = "A ranking has no picture"}));
    // This goes in by a call of its own and not through addMenuItem, so it is kept apart from the
    // cells.
    menu.setTopItem(std::make_unique<TitleNewLayer>(TitleNewLayer::Param{.title = "Always on top"}));
});
