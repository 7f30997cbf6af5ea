#pragma once

#include "engine/using.h"
#include "engine/widget/Arrange.h"
#include "programs/gallery/Page.h"

// A game for the game's own widgets: managers that know a new player, and no line to a host.
void beGame();

// Rows below each other, on a screen's ground, and what stands side by side in one.
Node& column(Node& area, float gap = 16);
Node& row(Node& parent, float gap = 12);
