#pragma once

#include "host/core/Request.h"

namespace shops {

// The rewards of all castle levels up to this one count as fetched.
void markCastleRewards(Request& request, int lv);

// Opens the shop that comforts a player after a lost battle, a hero's death or starved troops, for a day. `shop` is its
// number, as in objectCateID::PVPLOST_SHOP_ITEM.
void openRevenge(Request& request, int shop);

}
