#pragma once

#include "host/core/Request.h"

// Chests that victories bring. They open one after the other.
namespace chests {

// Into a free place; else it waits a while for one; else it is lost.
void add(Request& request, int chest);

// After a won fight of armies. `level` is the loser's, `lostShare` what the winner has lost of his own.
void afterWin(Request& request, int level, double lostShare, bool againstPlayer);

}
