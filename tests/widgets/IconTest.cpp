/*
 * Checks the widgets that picture objects and arrange them: looks and icons, cells, badges, menus,
 * a filter and a list that loads as it scrolls. Much of it is about reuse: the same widget gets
 * new data, and nothing of the old may stay, while choices and places must be found again. Most
 * tests put a widget into a TestFrame, act on it as a player would and read what it shows. Where
 * places or rows matter, a frame has to end first, as the list makes its rows by then.
 */
#include "tests/frame/TestFrame.h"

#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/views/widget/AsyncLoadListView.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "app/views/widget/MenuScrollView.h"
#include "app/views/widget/ObjectLook.h"
#include "app/views/widget/PveEquipCell.h"

using namespace std::chrono_literals;

TEST_CASE("an object's picture, its amount and its colour")
{
    struct Case {
        int id;
        std::string picture, amount;
        Colors quality;
    };
    // The last id stands for one that nobody knows: it gives the picture "na", no amount and
    // white, instead of failing.
    for (const Case& each : {
             Case{46000, "46200", "1m", Colors::WHITE},          // shares the picture of all speed-ups, and no further one
             Case{90004, "357.pvr.ccz", "100.0K", Colors::WHITE},  // one resource: looks like it
             Case{95000, "95000", "10", Colors::PURPLE},          // but gold keeps its own purse
             Case{42005, "41003", "25%", Colors::BLUE},          // its own colour, not that of the picture
             Case{58000, "10000", "", Colors::PURPLE},           // a piece looks like its hero
             Case{999999999, "na", "", Colors::WHITE},
         }) {
        CAPTURE(each.id);
        const ObjectLook look = lookOf(each.id);
        CHECK(look.picture == each.picture);
        CHECK(look.amount == each.amount);
        CHECK(look.quality == each.quality);
    }
    CHECK(lookOf(58000).isPiece);
}

TEST_CASE("an icon's taps: the owner's call, or nothing at all once its tip is closed")
{
    TestFrame frame;
    auto& icon = frame.host().add<ItemIcon>(42001);
    icon.setName("icon");
    icon.setPosition({300, 500});
    int taps = 0;
    icon.setTouchEventCallback([&] { ++taps; });
    frame.play.tap("icon");
    CHECK(taps == 1);
    icon.closeTip();
    frame.play.tap("icon");
    // The icon is still there to be tapped, but the owner's call isn't made any more.
    CHECK(taps == 1);
}

TEST_CASE("a cell tells what is there of what is needed, and levels only of what has some")
{
    TestFrame frame;
    // Gives "-" for a hidden label, so that it can't be mistaken for one that is shown but empty.
    const auto text = [](const PveEquipCell::Cell& cell) {
        PveEquipCell made(cell);
        return made.GetLabLv().isShown() ? made.GetLabLv().text() : "-";
    };
    CHECK(text({.objectID = {58500}, .lv = 5, .ownCount = 3}) == "3 / 5");
    // What one has is shortened, but what is needed is written in full.
    CHECK(text({.objectID = {46000}, .lv = 1500, .ownCount = 12345}) == "12.3k / 1,500");
    CHECK(text({.objectID = {46000}, .lv = 20}) == "20");
    // For this object lv is a level, while for those above it was the amount needed. Without lv,
    // as in the next line, the label stays hidden.
    CHECK(text({.objectID = {10000}, .lv = 34}) == "Level 34");
    CHECK(text({.objectID = {10000}}) == "-");
}

TEST_CASE("badges stop at 99 and go with the last thing that waited")
{
    TestFrame frame;
    Node& owner = frame.host().add<Node>();
    for (const int count : {3, 120}) {
        BadgeLayer::show(owner, count);
        // The second show() on the same owner must not add a second badge. The counts 3 and 120
        // give "3" and "99".
        REQUIRE(owner.children().size() == 1);
        CHECK(owner.get<Label>("lab_count").text() == std::to_string(std::min(count, 99)));
    }
    BadgeLayer::show(owner, 0);
    // Nothing to count takes the badge out of the owner altogether, rather than hiding it.
    CHECK(owner.children().empty());
}

TEST_CASE("a menu knows its entries by tag or place, and opens the marches once")
{
    TestFrame frame;
    int marches = 0;
    // The first entry is found by its tag, also in the name menu_8 used below; the two without a
    // tag go by their place, counted from 0.
    auto& menu = frame.host().add<MenuScrollView>(std::vector<MenuCell::Entry>{
        {.title = "Marches", .callback = [&] { ++marches; }, .tag = todoCate::march}, {.title = "First"}, {.title = "Second"}});
    menu.getMenuCell(2)->setBadgeCount(4);
    CHECK(frame.play.text("menu_2/lab_obj_name") == "Second");
    CHECK(frame.play.text("menu_2/lab_count") == "4");
    menu.addMenuItem(std::make_unique<RankCell>(MenuCell::Entry{.title = "New"}), 0);
    screen().endFrame();
    CHECK(menu.getMenuCell(1)->worldBox().y < menu.getMenuCell(todoCate::march)->worldBox().y);

    // Two taps follow each other without a wait, and only one of them may reach the callback.
    frame.play.tap("menu_8/img_bk");
    frame.play.tap("menu_8/img_bk");
    CHECK(marches == 1);
}

TEST_CASE("a filter tells of real changes, before it remembers them")
{
    TestFrame frame;
    int changes = 0;
    std::int64_t stored = -1;
    auto& filter = frame.host().add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
        .selectButton = {{"Infantry", 2}, {"Archers", 3}, {"All", 1}}, .defaultSelectValue = 3, .buttonSaveDataKey = "filter", .callback = [&] {
            ++changes;
            // Reads the store during the call. It still finds nothing there and gets -1, so a
            // callback that wants the new value has to ask the filter and not the preferences.
            stored = preferences().integer("filter", -1);
        }});
    CHECK(filter.title() == "Archers");
    // choose() takes a place in the list: 1 is Archers, which is already chosen, so nothing is
    // told.
    filter.choose(1);
    CHECK(changes == 0);
    filter.choose(0);
    CHECK(changes == 1);
    CHECK(stored == -1);
    CHECK(preferences().integer("filter") == 2);
    filter.resetSelectTypeByTag(7);  // which no option has
    CHECK(filter.title().empty());
    // After a value without an option the title is empty, yet choosing a place works as before.
    filter.choose(0);
    CHECK(filter.getSelectType() == 2);
    // The reset goes to the value 1, which stands last here, and stores it too.
    filter.resetSelectType();
    CHECK(filter.title() == "All");
    CHECK(filter.getSelectType() == 1);
    CHECK(preferences().integer("filter") == 1);

    filter.choose(1);
    // Archers stood at place 1 and now stands at 0, yet it is found again: what is stored is the
    // option's value, not its place.
    const BarrackTroopsSelectButton next{{.selectButton = {{"Archers", 3}, {"All", 1}}, .buttonSaveDataKey = "filter"}};
    CHECK(next.getSelectType() == 3);  // comes back as it was left
}

TEST_CASE("a cell that shows another object wears nothing of the one before")
{
    TestFrame frame;
    PveEquipCell cell({.objectID = {10000}, .lv = 7, .pveStar = 3});
    cell.showStarPanel();
    cell.SetBOSSImg();
    cell.SetCellSelect();
    cell.img_error_state->setVisible(true);
    cell.setExpBarAndLable(120, 400, 300);
    // The second call is meant: if it left a second bar in the cell, refreshData() might hide one
    // and forget the other.
    cell.setExpBarAndLable(120, 400, 300);
    // A mark counts as gone whether it is hidden or no longer there, so the cell is free to do
    // either.
    const auto isWorn = [&](std::string_view name) { return cell.find(name) && cell.find(name)->isShown(); };
    // Shows that the star was there before, or its absence below would prove nothing.
    CHECK(isWorn("img_star_1"));
    cell.refreshData({.objectID = {10003}, .lv = 1});
    for (const char* mark : {"img_star_1", "img_error_state", "progressbar", "lab_exp"})
        CHECK_MESSAGE(!isWorn(mark), mark);
}

TEST_CASE("a list whose entries only know their neighbours")
{
    TestFrame frame;
    std::vector<std::int64_t> letters;
    for (int i = 0; i < 100; ++i)
        letters.push_back(1000 + i * 7);
    // Looks into letters at each call, so later changes to them show at once. No entry means that
    // the list ends there; the tags run from 1000 to 1693 in steps of 7.
    const auto entry = [&](std::int64_t tag) -> std::optional<AsyncLoadListView::Entry> {
        if (std::ranges::find(letters, tag) == letters.end())
            return std::nullopt;
        auto label = std::make_unique<Label>(std::to_string(tag));
        label->setHeight(100);
        return AsyncLoadListView::Entry{std::move(label), tag};
    };
    auto& list = frame.host().add<AsyncLoadListView>();
    list.setSize({600, 500});
    list.setCountListener([&] { return static_cast<int>(letters.size()); });
    // Positions begin at 1, hence the step back for the index.
    list.setInitListener([&](int position) { return entry(letters[static_cast<std::size_t>(position) - 1]); });
    list.setBeforeListener([&](std::int64_t tag) { return entry(tag - 7); });
    list.setBehindListener([&](std::int64_t tag) { return entry(tag + 7); });
    list.reload();
    screen().endFrame();
    CHECK(list.getItemByTag(1007));
    // Five rows of 100 fill the height of 500, so the row far below isn't made until one scrolls
    // there.
    CHECK(!list.getItemByTag(1000 + 50 * 7));
    list.scrollToRow(50);
    screen().endFrame();
    CHECK(list.getItemByTag(1000 + 50 * 7));

    list.scrollToStart();
    // The letter goes before its row does; otherwise the neighbour calls could bring 1000 back.
    letters.erase(letters.begin());
    list.removeItem(1000);
    screen().endFrame();
    CHECK(!list.getItemByTag(1000));
    CHECK(frame.play.text("row_1007") == "");

    // 1000 is gone, so the step of 7 leads neither from 993 to 1007 nor back. The list still has
    // to put them side by side, at 0 and 1.
    letters.insert(letters.begin(), 993);  // a new one comes first
    list.refresh();
    screen().endFrame();
    REQUIRE(list.getItemByTag(993));
    CHECK(list.indexOf(*list.getItemByTag(993)) == 0);
    CHECK(list.indexOf(*list.getItemByTag(1007)) == 1);
}
