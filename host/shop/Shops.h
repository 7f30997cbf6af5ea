#pragma once

#include "host/core/Request.h"

#include <map>
#include <vector>

enum class ShopID : int;
struct ShopRow;

namespace shops {

// How long a good's limit counts.
enum LimitKind { Ever = 0, InThisOffer = 1, Unlimited = 2, EachDay = 3 };

const std::map<ShopID, std::vector<ShopRow>>& shelves();  // every shop with its goods, but those of alliances

// The rewards of all castle levels up to this one count as fetched.
void markCastleRewards(Request& request, int lv);

// Uses up some of an item, or buys the good that holds just one of them and uses it at once. An error code, or 0.
int useUp(Request& request, int item, int goodToBuy = 0, std::int64_t count = 1);
int soldAs(int good);  // the one item that this good holds; 0 for any other good

void restock(const Request& request, int shop);  // other goods, and what the player has bought there doesn't count any more

// Opens the shop that comforts a player after a lost battle, a hero's death or starved troops, for a day. `shop` is its
// number, as in objectCateID::PVPLOST_SHOP_ITEM.
void openRevenge(Request& request, int shop);

}
