#pragma once

#include "app/config/TableRow.h"
#include "host/event/Calendar.h"
#include "host/rank/Rankings.h"

#include <cstdint>
#include <vector>

// Standings in a contest of Season::Contest, and what its steps take.
namespace contests {

inline constexpr int ofAlliances = 10;  // the number of their contest is so much higher than that of the lords' beside it

struct ContestRow {
    int ID;
    std::vector<int> Tasks;
    std::vector<int> Steps;
    int Tag;  // where the notice board leads

    static ContestRow read(const TableRow& row);
};
const ContestRow& contest(int content);

std::vector<std::int64_t> stepsFor(int content, double castle);
int castleFor(const Request& request, std::int64_t occasion);  // at the player's first point

double pointsOfAlliance(const Request& request, std::int64_t aid, const Occasion& occasion);
std::vector<rankings::Standing> standings(const Request& request, const Occasion& occasion);  // of the player's kingdom, as are those
std::vector<rankings::Standing> standingsOfAlliances(const Request& request, const Occasion& occasion);
int rankIn(const std::vector<rankings::Standing>& all, std::int64_t who);  // 0 for none

}
