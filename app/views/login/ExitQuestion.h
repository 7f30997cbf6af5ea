#pragma once

// "Leave the game?" Whoever says yes has left it.
void askToExit();
