#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>
#include <string_view>

// The noise of a battle: many blows fall at once, but the same sound is heard ten times a second at most.
void playBattleSound(std::string_view key, float louder = 0);

// Victors beat their weapons against their shields, twice, while they leap.
void playCheers(Node& field, Seconds first, Seconds each);

// The last cry of a hero, a monster or a soldier.
std::string cryOf(int object);
