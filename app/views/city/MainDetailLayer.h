#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <string>
#include <vector>

// What the city has: its name and place, its army, and what it makes of each resource.
class MainDetailLayer final : public Node {
public:
    struct Cell {
        std::string icon;
        std::string title;
        std::vector<std::string> lines;
        std::string warning{};  // the last line: what the army eats
    };
    MainDetailLayer();

private:
    void refresh();

    ListView* list_ = nullptr;
};
