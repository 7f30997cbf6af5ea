#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "engine/Geometry.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

namespace tutorial {
class BuildingDataPB;
}

// Where the city's camera goes, and what it shows there.
struct event_city_move_to_buildpos {
    ObjectId buildingID;
    int ObjID = 0;
    bool isFromResource = false;
};
struct event_city_move_to_rebuildpos {  // and opens it, as a touch would
    ObjectId buildingID;
};
struct event_city_wants_building {  // the next list of new buildings opens on it
    int buildID;
};
struct event_city_move_to_empty_block {
    bool isInside;
    int buildID;
};
struct event_city_move_to_panelpos {
    int monsterID;
};
struct event_city_move_to_right_pos {
    bool isWall = false;
    std::optional<engine::Vec2> pos{};  // on the ground; else where the player touched it last
};
struct event_build_preview {
    int buildID;
    int pos;  // tag of the block
    bool isReconstruction = false;  // in place of the building that stands there
};
struct event_cancel_preview {
    int pos;
    bool isReconstruction = false;
};
struct event_back_to_inner_city {
    std::function<void()> then;  // once the city has come in place of the map
};

struct event_mian_city_up {
    std::shared_ptr<tutorial::BuildingDataPB> msg;
};
struct event_city_monster_data {};
struct event_close_reconstructionlayer {};
struct event_huodejinbi_tiaodong {};
struct event_free {};
struct event_remove_product_layer {
    QueueType queueType;  // of the job that is over
};
struct event_refresh_prison_data {};
struct enven_refresh_execute_time {};
struct event_navigation_controller_pop_to_root {};
struct event_city_wants_covered_plot {  // where buttons or signs lie over every free one
    int kind;
};
struct event_enter_background {};
struct event_enter_foreground {};
