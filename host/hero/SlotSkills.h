#pragma once

#include "host/hero/Heroes.h"

// The skills of a leader that are drawn by luck: one that he brings along, three slots that seals open, and the live skill.
namespace slotSkills {

void bringAlong(Hero& hero);
void openLive(Hero& hero);  // as soon as he is experienced enough

}
