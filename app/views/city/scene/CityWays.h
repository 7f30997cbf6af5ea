#pragma once

#include "app/component/Guide.h"

namespace CityWays {

// From wherever the player is to the place in the city where a building of this kind comes to that level, then on by `more`.
Way to(int kind, int level, Way more = {});
Way into(int kind, Way more);  // to the best building of the kind, whatever its level
void openCovered(int kind);    // what could stand on the free plot for it, if other buttons keep every finger off that plot

}
