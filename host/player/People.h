#pragma once

#include "app/logic/player/People.h"
#include "app/logic/world/Tile.h"
#include "host/core/Request.h"

#include <string>
#include <vector>

// Lords whom nobody plays (L_People). Each kingdom has them, with a city of its own for each.
namespace people {

void settle(const Request& request, int kingdom);  // their cities stand where the table says
void unite(const Request& request, int kingdom);   // their alliances stand before the first player looks for one
// A lord begins to live when somebody first looks at him, and grows no older in between. What battles took from him is
// back after a week, and when somebody looks again he has grown with the best player of his kingdom.
void meet(const Request& request, PlayerId lord);

// A lord has gold put by for one ransom a week: a prison isn't a mine.
bool paysRansom(const Request& lord);

std::vector<Tile> placesIn(const Request& request, int kingdom);  // where the table puts their cities
std::string officerOf(PlayerId lord, std::size_t rank);  // what his heroes are called, from the first on: a player may have one of the same kind
std::vector<PlayerId> lordsOf(int kingdom);  // all of them, whoever has been met
// Lords keep up with the best player, or he would have nobody to fear for the rest of his life. 0 for anybody else.
double castleOf(PlayerId lord, int bestPlayer);
// How eager a lord is in an event: from 0 to 2.2, and a third of them reach 1.
double eagerness(PlayerId lord, std::int64_t event);

}
