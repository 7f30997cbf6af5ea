// What an interface costs apart from drawing: laying out 900 widgets, a screen on which nothing happens, and lists of 100
// and of 10,000 rows, opened and scrolled with the true texts.

#include "bench/Looks.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <new>
#include <numeric>

using namespace engine;

static std::size_t allocations = 0;

void* operator new(std::size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size))
        return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

namespace {

double milliseconds(const auto& work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

struct Entry {
    int number;
};

class EntryRow final : public Arrange {
public:
    EntryRow() : Arrange(Kind::Column)
    {
        setStretch(true);
        addChild(parseLayout(R"({"style": "panel.row", "children": [
            {"name": "name", "style": "label", "left": 20, "middle": "y"},
            {"name": "count", "style": "label.count", "right": 130, "middle": "y"},
            {"name": "more", "style": "button.green.small", "text": "More", "right": 6, "middle": "y", "width": 100}]})"));
    }
    void setData(const Entry& entry)
    {
        get<Label>("name").setText("Entry " + std::to_string(entry.number));
        get<Label>("count").setText(std::to_string(entry.number * 37 % 9000));
    }
};

// 100 rows of nine widgets in a column, every one placed by its parent.
NodePtr<> nineHundredWidgets()
{
    auto column = std::make_unique<Arrange>(Arrange::Kind::Column);
    column->setStretch(true);
    column->setPlacement({.left = 0, .right = 0, .top = 0});
    for (int i = 0; i < 100; ++i) {
        column->addChild(parseLayout(R"({"style": "panel.row", "height": 56, "left": 0, "right": 0, "children": [
            {"picture": "sign_gift", "left": 4, "middle": "y"}, {"text": "Entry", "left": 60, "middle": "y"},
            {"text": "12", "right": 200, "middle": "y"}, {"picture": "row", "right": 8, "width": 90, "height": 40, "middle": "y"},
            {"picture": "sign_star", "right": 100, "middle": "y"}, {"text": "more", "right": 20, "middle": "y"},
            {"picture": "sign_lock", "right": 140, "middle": "y"}, {"text": "x", "left": 30, "middle": "y"}]})"));
    }
    return column;
}

void layouts()
{
    useScreen(std::make_unique<Screen>());
    Node& root = screen().root();
    root.addChild(nineHundredWidgets());
    screen().endFrame();  // shapes the texts, which the others share
    double made = 1e9;
    double best = 1e9;
    for (int i = 0; i < 20; ++i) {
        NodePtr<> fresh;
        made = std::min(made, milliseconds([&] { fresh = nineHundredWidgets(); }));
        Node& column = *fresh;
        best = std::min(best, milliseconds([&] {
                            root.addChild(std::move(fresh));
                            screen().endFrame();
                        }));
        column.remove();
        screen().endFrame();
    }
    std::printf("900 widgets                    %7.3f ms to make from their layouts, %.3f ms to lay out\n", made, best);

    screen().endFrame();
    const std::size_t before = allocations;
    const double idle = milliseconds([] {
        for (int i = 0; i < 1000; ++i)
            screen().endFrame();
    });
    std::printf("a frame without changes        %7.4f ms, %zu allocations in 1,000\n", idle / 1000, allocations - before);
}

void lists(int count)
{
    useScreen(std::make_unique<Screen>());
    auto& list = screen().root().add<ListView>();
    list.setPlacement({.left = 12, .right = 12, .top = 12, .bottom = 12});
    std::vector<Entry> entries(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        entries[std::size_t(i)].number = i + 1;
    const double opened = milliseconds([&] {
        list.show<EntryRow>(entries);
        screen().endFrame();
    });
    std::vector<double> frames;
    for (int i = 0; i < 300; ++i) {
        frames.push_back(milliseconds([&] {
            list.scrollTo(list.offset() + Vec2{0, 60});
            screen().endFrame();
        }));
    }
    std::ranges::sort(frames);
    std::printf("list of %6d rows            %7.2f ms to open; scrolled by a row a frame: %.2f ms, at worst %.2f ms\n", count, opened,
                frames[frames.size() / 2], frames.back());
}

}  // namespace

int main()
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    const Looks looks;
    layouts();
    lists(100);  // also warms up: fonts and styles are read once
    lists(100);
    lists(10'000);
    useScreen(nullptr);
}
