#pragma once

#include "app/constant/ObjectId.h"

// Forging, improving and polishing.
struct event_merge_equipment_success {};
struct event_combine_gem_success {};
struct event_recipes {};
struct event_polish_fadein {};
// A leader's piece has risen to another one, or to another colour.
struct event_upgrade_pvpequip_back {
    ObjectId oldEquipID, newEquipID;
    int oldLayer = 0;
    int newLayer = 0;
};
// A piece of the trials has risen by one.
struct event_pve_equip_upgrade_success {
    ObjectId equipID;
};
