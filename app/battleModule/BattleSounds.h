#pragma once

#include <string_view>

// The noise of a battle: many blows fall at once, but the same sound is heard ten times a second at most.
void playBattleSound(std::string_view key);
