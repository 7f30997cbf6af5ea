#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/time/TimeInfo.h"
#include "app/util/NotBuilt.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// What the shared widgets ask of features. A feature that can do it puts it here when the game starts; until then
// nothing happens.
struct WidgetNeighbours {
    struct SpeedUp {
        TimeInfoPtr timeInfo;
        int cateid;         // which items speed it up
        std::string title;  // of the screen
        ObjectId owner{};   // the building, technology... that is worked on
        std::int64_t armyID = 0;
    };
    std::function<void(const SpeedUp&)> openSpeedUpItems = [](const SpeedUp&) { functionCommon::tellNotBuilt(); };
    std::function<void(const TimeInfo&)> requestAllianceHelp = [](const TimeInfo&) {};
    std::function<void(std::int64_t player)> callbackArmy = [](std::int64_t) {};  // that defends this ally
    std::function<std::optional<int>(int todoCate)> getToDoNumber = [](int) { return 0; };  // nothing: not even a place
    // What a skill of the trials does at a level, as its text "skill_150002" names it; nothing without the feature.
    std::function<std::vector<std::string>(int skill, int level)> skillValues = [](int, int) { return std::vector<std::string>{}; };
    std::function<void(int equipment)> showEquipment;  // with its set; empty without the feature
};

inline WidgetNeighbours widgetNeighbours;
