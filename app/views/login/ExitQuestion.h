#pragma once

#include "engine/base/Signal.h"

// "Leave the game?" Whoever says yes has left it.
void askToExit();

// Outside the game the back key closes the newest window; without one it asks whether to leave.
engine::Listener answerBackKey();
