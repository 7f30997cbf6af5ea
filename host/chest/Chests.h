#pragma once

#include "host/core/Request.h"

// Chests that victories bring.
namespace chests {

// After a won fight of armies. `level` is the loser's, `lostShare` what the winner has lost of his own.
void afterWin(Request& request, int level, double lostShare, bool againstPlayer);

}
