/*
 * Carries news of troops, their training and their marches to whoever listens for it. The type of
 * a struct selects its listeners, so an empty one still says that something has happened. Larger
 * data travels in shared pointers, which are null until the sender fills them. Their classes are
 * only declared here, which keeps this header light; a listener that reads them needs their full
 * definitions.
 */
#pragma once

#include "app/constant/ObjectId.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace tutorial {
class ArmySaveConfigPB;
class BattleQueuePB;
class BunkerDataPB;
class Mail;
}

// Troops in the barracks, in the hospital and in the bunker.
struct event_barrack_product_troop_id {
    int troopID;
};
struct event_producttroop {};
struct event_close_soldier_layer_back {};
struct event_open_troop_unlock_and_update {
    int troopid;
    int cateid;
    bool isUnlock;  // else the troop was improved
    int state = 0;
};
struct event_close_troop_unlock_and_update {};
struct event_bunker_protectTroop_update {
    std::shared_ptr<tutorial::BunkerDataPB> data;
};
struct enent_send_army_config_back {
    std::shared_ptr<tutorial::ArmySaveConfigPB> data;
};

struct event_march_speedup {
    std::int64_t queueID;
    std::shared_ptr<tutorial::BattleQueuePB> armyData;
};
struct event_march_stop {
    std::int64_t armyID;
    std::int64_t queueID;
};
struct event_march_troop_change {};
struct event_callback_army {
    std::int64_t armyID;
    std::int64_t queueID;
};
struct event_send_army_back {};
struct event_battle_monster_back {
    std::shared_ptr<tutorial::Mail> data;
};
struct event_open_march_view_layer {
    int iconID;
};
struct event_march_army_select_hero {
    int troopId;
    ObjectId heroID;
};
