#pragma once

// Forging, improving and polishing.
struct event_merge_equipment_success {};
struct event_combine_gem_success {};
struct event_upgrade_pvpequip_back {};
struct event_pve_equip_upgrade_success {};
