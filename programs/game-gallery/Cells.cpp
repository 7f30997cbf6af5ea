/*
 * Fills two gallery pages, one with the cells that show heroes, goods and rewards, one with a
 * building's table of levels. Each page is a static object made of a name and a function, and that
 * function puts its widgets into the node it is given. Widgets go into rows, rows into a column,
 * and each add returns the new widget, so further state is set on it directly.
 */
#include "app/constant/WholeDefineHero.h"
#include "app/views/widget/FactLines.h"
#include "app/views/widget/ItemIconClipping.h"
#include "app/views/widget/ObjectInfoSimpleView.h"
#include "app/views/widget/PveEquipCell.h"
#include "app/views/widget/RewardCells.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/game-gallery/GamePage.h"

using Cell = PveEquipCell::Cell;

static const Page cells("cells", [](Node& area) {
    // The managers have to stand before the first cell is made. Other pages call this as well,
    // which costs nothing, since only the first call does the work.
    beGame();
    Node& rows = column(area, 14);
    const auto title = [&](const char* text) { rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = text}); };
    // Returning the concrete cell, not a plain Node, is what lets the lines below chain calls such
    // as showStarPanel.
    const auto add = [](Node& line, const Cell& cell) -> PveEquipCell& { return line.add<PveEquipCell>(cell, 94.0f); };

    title("Heroes");
    Node& heroes = row(rows, 10);
    add(heroes, {.objectID = {10000}, .layer = ObjectNewColor::NEW_GREEN, .lv = 34, .pveStar = 3}).showStarPanel();
    add(heroes, {.objectID = {10003}, .layer = ObjectNewColor::NEW_BLUE_III, .lv = 8, .tanhao = true});
    add(heroes, {.objectID = {10004}, .layer = ObjectNewColor::NEW_PURPLE_IV, .lv = 60, .pveStar = 5}).SetCellSelect();
    add(heroes, {.objectID = {180000}, .layer = ObjectNewColor::NEW_WHITE, .lv = 12}).SetBOSSImg();
    auto& captured = add(heroes, {.objectID = {10001}, .layer = ObjectNewColor::NEW_PURPLE, .lv = 12});
    captured.setFilterLogo();
    captured.img_error_state->setVisible(true);
    add(heroes, {.objectID = {10000}}).SetEmptyCell();

    title("What they need: level, layer, lock, counts");
    Node& goods = row(rows, 10);
    add(goods, {.objectID = {1500000}, .layer = ObjectNewColor::NEW_BLUE_I, .tanhao = true});
    add(goods, {.objectID = {150000}, .lock = true});
    // This cell and the next differ only in ownCount, 3 and 12, one below lv 5 and one above it;
    // the third brings numbers of four and five digits.
    add(goods, {.objectID = {58500}, .lv = 5, .ownCount = 3});
    add(goods, {.objectID = {58500}, .lv = 5, .ownCount = 12});
    add(goods, {.objectID = {46000}, .lv = 1500, .ownCount = 12345});
    add(goods, {.objectID = {80000}, .lv = 3});

    title("Experience after a fight");
    Node& experience = row(rows, 30);
    // Here the first number lies below the second, 120 to 400; in the next line it lies above, 500
    // to 400.
    add(experience, {.objectID = {10000}, .layer = ObjectNewColor::NEW_GREEN, .lv = 7}).setExpBarAndLable(120, 400, 300);
    add(experience, {.objectID = {10003}, .layer = ObjectNewColor::NEW_BLUE, .lv = 8}).setExpBarAndLable(500, 400, 100);
    // An empty node that only takes up height, so the next title stands further from the bars.
    rows.add<Node>().setSize({10, 40});

    title("Rewards");
    Node& rewards = row(rows, 8);
    rewards.add<PubGoodsItem>(42001);
    rewards.add<PubGoodsItem>(46000, 2500);
    rewards.add<PubGoodsItem>(80000, 120, 3);
    rewards.add<ItemIconClipping>(ItemIconClipping::Param{.objID = 10000, .bgLayer = "ring_gold"});
    auto& octagon = rewards.add<ItemIconClipping>(ItemIconClipping::Param{.objID = 10003, .clippingImg = "task_clipping"});
    octagon.setHeroPieces(true);
    rows.add<MainCityUpCell>().setData({.key = 42001, .value = 3});
    rows.add<MainCityUpCell>().setData({.rType = LevelUpType::HERO_LEVEL_UP, .name = "One more skill point", .icon = "hero_skill"});
});

static const Page form("building form", [](Node& area) {
    const auto line = [](const char* level, const char* food) {
        return LabelsView::Param{.list = {{.text = level, .scale = 0.25f}, {.text = food, .scale = 0.7f}}, .size = {600, 44}, .bkVisible = true};
    };
    Node& rows = column(area);
    rows.add<BuildingFormView>("Farm", std::vector{line("Level", "Food"), line("1", "1,250"), line("2", "2,500")}).initWidget();
});
