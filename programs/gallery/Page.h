#pragma once

#include "engine/node/Node.h"

#include <chrono>
#include <functional>
#include <string>
#include <vector>

// One page of the gallery. A file adds its own:
//
//     const Page labels{"labels", [](Node& area) { area.add<Label>("...").setPosition({320, 500}); }};
//
// The area is 640 wide and 1000 high; the gallery's own bar stands below it.
struct Page {
    // A picture shows it after so many seconds, in the middle of what moves.
    Page(std::string name, std::function<void(engine::Node& area)> build, double moment = 0.7);

    std::string name;
    std::function<void(engine::Node& area)> build;
    std::chrono::duration<double> moment;

    static std::vector<const Page*>& all();
};
