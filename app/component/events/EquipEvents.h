#pragma once

#include "app/constant/ObjectId.h"

// Forging and improving: a leader's piece has risen to another one, or to another colour.
struct event_upgrade_pvpequip_back {
    ObjectId oldEquipID, newEquipID;
    int oldLayer = 0;
    int newLayer = 0;
};
// A piece of the trials has risen by one.
struct event_pve_equip_upgrade_success {
    ObjectId equipID;
};
