/*
 * Checks that a list view makes rows only for what is visible, keeps its place when its data
 * changes, and handles touches, grids and right-to-left order. Entries carry an id and a height,
 * and EntryRow turns them into a button of that height and notes what happens to it. Most tests
 * show entries in a list 500 high, let time or touches act on it, and read places with topOf(),
 * which ends a frame first.
 */
#include "engine/base/Scheduler.h"
#include "engine/node/Play.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <doctest/doctest.h>

#include <numeric>

using namespace engine;
using namespace std::chrono_literals;

namespace {

struct Entry {
    int id;
    float height = 50;
    int count = 0;
};

// Counts rows as they are constructed, not as they are filled, so that reuse shows; freshList()
// sets it back.
int rowsMade = 0;

class EntryRow final : public Arrange {
public:
    EntryRow() : Arrange(Kind::Column)
    {
        ++rowsMade;
        button_ = &add<Button>();
        button_->setWidth(100);
        // Reads the id at the moment of the tap, so a row that has been filled with another entry
        // reports that one.
        button_->onTap([this] { lastTapped = id; });
    }
    void setData(const Entry& entry, bool isOnlyData)
    {
        id = entry.id;
        count = entry.count;
        // Counts only complete fills; one with new data alone adds nothing.
        filledAnew += !isOnlyData;
        button_->setHeight(entry.height);
        // The callback is taken out before it runs, so fills that it causes don't call it again.
        // It comes last because it may replace the list's rows, this one among them.
        if (duringFill)
            std::exchange(duringFill, nullptr)();
    }
    // The identity of an entry across changes of the data. The tests find its row under the name
    // "row_" and this id.
    static int rowId(const Entry& entry) { return entry.id; }

    int id = 0;
    int count = 0;
    int filledAnew = 0;
    static inline int lastTapped = 0;
    static inline std::function<void()> duringFill;

private:
    Button* button_;
};

std::vector<Entry> entries(int count, int first = 0)
{
    std::vector<Entry> made;
    for (int i = 0; i < count; ++i)
        made.push_back({.id = first + i});
    return made;
}

// The scheduler and the screen must be in place before the list is added to the root.
ListView& freshList()
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    useScreen(std::make_unique<Screen>());
    rowsMade = 0;
    auto& list = screen().root().add<ListView>();
    list.setSize({200, 500});
    list.setPosition({0, 0});
    return list;
}

struct Fixture {
    ~Fixture() { useScreen(nullptr); }
    ListView& list = freshList();

    // Distance from the upper edge of the view, below zero for a row that is partly scrolled out.
    // It is -1 too when no such row exists, so tests expect other numbers.
    float topOf(int id) const
    {
        screen().endFrame();
        const Node* const row = list.find("row_" + std::to_string(id));
        return row ? 500 - row->box().top() : -1;
    }
    // Moves the finger in ten steps and holds it still for 200 ms before lifting, so that the list
    // stops where the finger does. The last two seconds let a pulled end spring back. A positive
    // way moves the rows up.
    void drag(float way)
    {
        input().touchBegan(1, {50, 250});
        for (int step = 1; step <= 10; ++step) {
            scheduler().advance(20ms);
            input().touchMoved(1, {50, 250 + way * float(step) / 10});
        }
        scheduler().advance(200ms);
        input().touchEnded(1, {50, 250 + way});
        scheduler().advance(2s);
    }
};

}  // namespace

TEST_CASE_FIXTURE(Fixture, "ten thousand entries need no more rows than fit into the view")
{
    list.show<EntryRow>(entries(10000));
    CHECK(topOf(0) == 0);
    CHECK(topOf(9) == 450);
    // Ten rows of 50 fill the 500 of the view. Even after jumps of thousands of entries, rows are
    // used again and at most two more are made.
    CHECK(rowsMade == 10);
    list.scrollToRow(5000);
    CHECK(topOf(5000) == 0);
    list.scrollToEnd();
    CHECK(topOf(9999) == 450);
    CHECK(rowsMade <= 12);
}

TEST_CASE_FIXTURE(Fixture, "a finger scrolls the list without tapping its rows, and pulls at the ends")
{
    int atEnd = 0;
    int atStart = 0;
    const Listener end = list.scrolledToEnd().connect([&] { ++atEnd; });
    const Listener start = list.scrolledToStart().connect([&] { ++atStart; });
    list.show<EntryRow>(entries(20));
    screen().endFrame();
    EntryRow::lastTapped = -1;
    drag(-100);
    // Pulling down at the start reports it once, and the list then returns to its place.
    CHECK(atStart == 1);
    CHECK(topOf(0) == 0);
    drag(120);
    // Row 3 begins at 150 and the list has moved by 120.
    CHECK(topOf(3) == 30);
    CHECK(EntryRow::lastTapped == -1);
    input().touchBegan(1, {50, 499});
    input().touchEnded(1, {50, 499});
    // The touch is 1 below the upper edge, so at 121 in the content, within row 2, which reaches
    // from 100 to 150.
    CHECK(EntryRow::lastTapped == 2);
    list.scrollToEnd();
    drag(100);
    CHECK(atEnd == 1);
}

TEST_CASE_FIXTURE(Fixture, "a row that is pressed for a while scrolls the list as far as one that is tapped at once")
{
    list.show<EntryRow>(entries(20));
    screen().endFrame();
    // Row 4 lies from 200 to 250, and the touch at 275 from below hits it at 225. Its tap scrolls
    // to exactly its own beginning.
    dynamic_cast<Button&>(*list.find("row_4")->children().front()).onTap([this] { list.scrollTo({0, 200}, 300ms); });
    input().touchBegan(1, {50, 275});
    scheduler().advance(200ms);
    input().touchEnded(1, {50, 275});
    scheduler().advance(1s);
    CHECK(topOf(4) == 0);
}

TEST_CASE_FIXTURE(Fixture, "what comes, goes or grows above the view doesn't move it")
{
    auto data = entries(100, 1000);
    list.show<EntryRow>(data);
    list.scrollTo({0, 520});
    // Row 1010 begins at 500, so an offset of 520 hides 20 of it.
    CHECK(topOf(1010) == -20);

    // Adds 240 above the view, which the list has to make up for in its offset.
    data.insert(data.begin(), 3, Entry{.id = 1, .height = 80});
    list.show<EntryRow>(data);
    CHECK(topOf(1010) == -20);
    // Takes out the three new entries and the first five old ones, so that 1005 comes first and
    // index 6 below is 1011.
    data.erase(data.begin(), data.begin() + 8);
    list.show<EntryRow>(data);
    CHECK(topOf(1010) == -20);

    data[6].height = 90;  // in view, below the first row: the others make room
    list.show<EntryRow>(data);
    CHECK(topOf(1010) == -20);
    // 1010 ends at 30, and 1011 now takes 90.
    CHECK(topOf(1012) == 120);
}

TEST_CASE_FIXTURE(Fixture, "rows out of sight may be higher than guessed, also when scrolling back up to them")
{
    auto data = entries(100);
    for (Entry& entry : data)
        entry.height = entry.id % 3 == 0 ? 120.0f : 50.0f;
    list.show<EntryRow>(data);
    list.scrollToRow(60);
    const float before = topOf(62);
    // The rows between were passed over by the jump and never measured. Finding out their true
    // heights must not move the visible rows by more than the 10 asked for.
    list.scrollTo(list.offset() - Vec2{0, 10});
    CHECK(topOf(62) == before + 10);
    list.scrollTo({0, 0});
    CHECK(topOf(1) == 120);
}

TEST_CASE_FIXTURE(Fixture, "a list stays at its end when it is shown anew, whatever its first row is like")
{
    auto data = entries(7);
    for (Entry& entry : data)
        entry.height = entry.id == 0 ? 40.0F : 90.0F;
    list.show<EntryRow>(data);
    // The content is 580 high, so 80 is the furthest offset; the last row then begins at 490 - 80
    // = 410.
    list.scrollTo({0, 40 + 6 * 90 - 500});
    CHECK(topOf(6) == 410);
    list.show<EntryRow>(data);
    CHECK(topOf(6) == 410);
}

TEST_CASE_FIXTURE(Fixture, "new numbers alone don't fill a row anew")
{
    auto data = entries(5);
    list.show<EntryRow>(data);
    screen().endFrame();
    auto& row = list.get<EntryRow>("row_2");
    const int before = row.filledAnew;
    list.refreshData();
    CHECK(row.filledAnew == before);
}

TEST_CASE_FIXTURE(Fixture, "a row may replace the whole list while it is being filled")
{
    list.show<EntryRow>(entries(50));
    // Scrolling fills rows, and the first fill swaps the data for two entries while the list is
    // still at work.
    EntryRow::duringFill = [&] { list.show<EntryRow>(entries(2, 500)); };
    list.scrollToRow(30);
    CHECK(topOf(501) == 50);
    CHECK(list.rows().size() == 2);

    // The same while refreshing, with the whole source replaced instead of shown anew.
    EntryRow::duringFill = [&] { list.setSource(std::make_unique<Items<EntryRow, Entry>>(entries(1, 7), std::make_unique<EntryRow>)); };
    list.refresh();
    CHECK(topOf(7) == 0);
}

TEST_CASE_FIXTURE(Fixture, "several columns make a grid")
{
    list.setColumns(3);
    list.setGap({10, 5});
    list.show<EntryRow>(entries(7));
    CHECK(topOf(2) == 0);
    CHECK(topOf(3) == 55);
    // Two gaps of 10 leave 180 for three columns of 60, so the second begins at 70. Row 4 is in
    // it, as ids count from 0.
    CHECK(list.get("row_4").box().x == 70);
    CHECK(list.get("row_4").width() == 60);
}

TEST_CASE_FIXTURE(Fixture, "a horizontal list runs the other way in a right-to-left language")
{
    list.setDirection(ScrollArea::Direction::Horizontal);
    list.setSize({500, 80});
    auto data = entries(30);
    list.show<EntryRow>(data);
    CHECK(list.get("row_1").box() == Rect{100, 0, 100, 80});
    setRightToLeft(true);
    list.refresh();
    screen().endFrame();
    // Mirrored in a width of 500: 500 - 100 - 100 = 300. Dragging to the right now leads forward.
    CHECK(list.get("row_1").box() == Rect{300, 0, 100, 80});
    Play(screen()).drag("row_1", {130, 0});
    CHECK(list.offset().x == 130);
    // The fixture doesn't put this global setting back, so the test does.
    setRightToLeft(false);
}

TEST_CASE("a place asked for before the first layout is kept for after it")
{
    useScreen(std::make_unique<Screen>());
    auto& window = screen().root().add<Node>();
    auto& list = window.add<ListView>();
    list.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    list.show<EntryRow>(entries(100));
    // The window has no size yet, so the wish has to wait until setSize() and the frame after it
    // give the list its height.
    list.scrollToRow(40);
    window.setSize({300, 500});
    screen().endFrame();
    REQUIRE(list.find("row_40"));
    // The row's top is the top of the window, which is 500 high.
    CHECK(list.get("row_40").box().top() == 500);
    CHECK(list.get("row_40").width() == 300);
    useScreen(nullptr);
}
