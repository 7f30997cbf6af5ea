#pragma once

#include "app/constant/WholeDefineSystem.h"

// What the title bar covers of every screen, and where the screen's own things begin.
inline constexpr float titleBarHeight = macros::controller_toplayer_height;
inline constexpr float belowTitleBar = titleBarHeight + 8;
