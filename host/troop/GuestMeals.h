#pragma once

#include "host/core/Request.h"

// Soldiers who stand with a friend eat his food.
namespace guestMeals {

double perHour(const Request& lord);
void sendHome(Request& lord);  // there is nothing for them

}
