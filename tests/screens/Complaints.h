#pragma once

#include "engine/base/Files.h"
#include "engine/node/Inspect.h"

#include <filesystem>
#include <set>
#include <string>

// Complaints about the screen now. Nobody's fault are pictures that are missing because none were packed, and what passes
// over others for a moment: hopping badges, flying gains, the herald's words.
inline std::set<std::string> complaintsNow()
{
    static const bool hasPictures = std::filesystem::exists(engine::projectFile("build/art/index.txt"));
    std::set<std::string> complaints;
    for (const std::string& complaint : engine::inspect(engine::screen())) {
        const auto says = [&](std::string_view what) { return complaint.find(what) != complaint.npos; };
        const bool passes = says("badge/lab_count") || says("task_complete_cell/") || says("marquee/");
        if ((hasPictures || !says("has no picture")) && !(passes && says(" overlaps ")))
            complaints.insert(complaint);
    }
    return complaints;
}
