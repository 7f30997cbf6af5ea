#pragma once

#include "host/core/Request.h"

namespace shops {

// The rewards of all castle levels up to this one count as fetched.
void markCastleRewards(Request& request, int lv);

// Uses up one of an item, or buys the good that holds just that and uses it at once. An error code, or 0.
int useUp(Request& request, int item, int goodToBuy = 0);

// Opens the shop that comforts a player after a lost battle, a hero's death or starved troops, for a day. `shop` is its
// number, as in objectCateID::PVPLOST_SHOP_ITEM.
void openRevenge(Request& request, int shop);

}
