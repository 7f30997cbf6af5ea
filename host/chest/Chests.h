#pragma once

#include "host/core/Request.h"

// Chests that victories bring. They open one after the other.
namespace chests {

// Into a free place; else it waits a while for one; else it is lost.
void add(Request& request, int chest);

// After a won fight of armies. `level` is the loser's, `lostShare` what the winners have lost of their own, `share` how
// many of their men were this player's. Raiders leave one for certain.
enum class Loser { Monsters, Player, Raiders };
void afterWin(Request& request, int level, double lostShare, Loser loser, double share = 1);

}
