#pragma once

#include "host/event/Calendar.h"

// What follows a war for the throne.
namespace throne {

// Where nobody looks on, nobody fights: the keenest alliance has what it came for.
void fightUnseen(Request& request, int kingdom, const Occasion& war);

// Whoever has been here lately reads how it ended, and lords have a word about it.
void tellEnd(Request& request, int kingdom);

// A lord whom nobody plays does what kings do, until the next war.
void holdCourt(const Request& king);

}
