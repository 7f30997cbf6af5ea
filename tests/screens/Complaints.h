#pragma once

#include "engine/base/Files.h"
#include "engine/node/Inspect.h"

#include <filesystem>
#include <set>
#include <string>

// What is wrong on the screen now. Three things are nobody's fault: pictures that are missing because none were packed,
// badges, which hop and for a moment touch what stands above them, and gains and calls of the herald, which pass over everything.
inline std::set<std::string> complaintsNow()
{
    static const bool hasPictures = std::filesystem::exists(engine::projectFile("build/art/index.txt"));
    std::set<std::string> complaints;
    for (const std::string& complaint : engine::inspect(engine::screen())) {
        const auto says = [&](std::string_view what) { return complaint.find(what) != complaint.npos; };
        if ((hasPictures || !says("has no picture")) && !((says("badge/lab_count") || says("task_complete_cell/") || says("marquee/")) && says(" overlaps ")))
            complaints.insert(complaint);
    }
    return complaints;
}
