// A bag of 200 things, all made at once: what the icons and cells cost apart from drawing.

#include "app/config/DescriptionLT.h"
#include "app/constant/itemID.h"
#include "app/views/widget/PveEquipCell.h"
#include "bench/Looks.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"

#include <chrono>
#include <cstdio>

namespace {

std::vector<int> manyObjects()
{
    std::vector<int> found;
    for (const ItemRange& range : itemID)
        for (int id = range.ids.first; id <= range.ids.last && id < range.ids.first + 40 && found.size() < 200; ++id)
            if (DescriptionLT::hasTexts(id))
                found.push_back(id);
    return found;
}

template <class Make>
void measure(const char* name, Make make)
{
    const std::vector<int> objects = manyObjects();
    double best = 1e9;
    for (int i = 0; i < 20; ++i) {
        const auto start = std::chrono::steady_clock::now();
        Arrange& grid = screen().root().add<Arrange>(Arrange::Kind::Grid);
        grid.setColumns(5);
        grid.setWidth(616);
        for (const int id : objects)
            make(grid, id);
        screen().endFrame();
        best = std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        grid.remove();
        screen().endFrame();
    }
    std::printf("%zu %-20s %7.2f ms to make and lay out\n", objects.size(), name, best);
}

}  // namespace

int main()
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    const Looks looks;
    measure("icons", [](Node& grid, int id) { grid.add<ItemIcon>(id, 96.0f); });
    measure("cells with a count", [](Node& grid, int id) { grid.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {id}, .lv = 12}, 96.0f); });
    useScreen(nullptr);
}
