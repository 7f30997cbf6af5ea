#pragma once

#include "host/event/Calendar.h"

// The court after a war for the throne.
namespace throne {

// Where nobody looks on, nobody fights: the keenest alliance has what it came for.
void fightUnseen(Request& request, int kingdom, const Occasion& war);

// Tells how the war ended, by letter, to whoever has been here lately, and lords have a word about it.
void tellEnd(Request& request, int kingdom);

// A lord whom nobody plays does what kings do, until the next war.
void holdCourt(const Request& king);

}
