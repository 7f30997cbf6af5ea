#pragma once

#include "engine/using.h"

// The player's level as a buyer: lab_lv, bar_level and lab_needgold of a layout.
void showRechargeLevel(Node& layout);
