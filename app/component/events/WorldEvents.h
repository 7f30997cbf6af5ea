#pragma once

#include "proto/ArmyPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

// The world map, its sites and the throne war.
struct event_tiaozhuang_world_change {
    std::optional<tutorial::MapPointPB> point{};  // nothing: the own city
};
struct event_worldmap_data {
    std::vector<tutorial::MapPointPB> pointList;
    bool push_state = false;
};
struct event_investigate_success {
    tutorial::MapPointPB point;
};
// An army strikes at what stands on a tile.
struct event_change_monster_status {
    tutorial::MapPointPB targetPoint;
    tutorial::MapPointPB outPoint;  // where it came from
};
struct event_find_refresh_search {
    int refreshBeginTime;  // seconds until the next search; at 0 it may begin
};

struct event_is_cross_player {
    std::int64_t player;
    bool isCross;  // he has come over from another kingdom
};
struct event_throne_Title {
    std::vector<std::pair<std::int64_t, int>> TitleList;  // player and title
    std::int64_t TaxCount = 0;
};
struct event_throne_investigate {
    struct Army {
        std::int64_t playerID = 0;  // 0: the throne's own guards
        std::vector<tutorial::ArmyTroopPB> troopList;
    };
    int site = 0;
    std::vector<Army> TroopListData;
    bool needRemove = false;  // the scouts were refused
};
