#pragma once

#include "host/core/Request.h"

// Stamina is what fights cost. That of the heroes grows back, and three meals a day bring more; that of the troops is full
// again every morning. Both can be bought.
namespace stamina {

struct Purchases {
    int made = 0;   // today
    int price = 0;  // of the next one, in gold
};
Purchases heroPurchases(const Request& request);
Purchases troopPurchases(const Request& request);

void beginDay(Request& request);  // fills that of the troops, once a day

}
