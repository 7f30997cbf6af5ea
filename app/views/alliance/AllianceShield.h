#pragma once

#include "app/views/widget/Place.h"

// The alliance's own shield stands on the ground, as against the altar in its people's midst. A second call moves it.
void leanShield(Place& place, int badge, engine::Size size, engine::Vec2 foot);
