#pragma once

#include "app/views/shop/OfferCell.h"
#include "proto/ShopPB.pb.h"

#include <vector>

// The goods of a shop as offers. A tap buys one.
namespace ShopOffers {

Offer offerOf(const tutorial::ShopItemPB& item, int managerID);
std::vector<Offer> of(int managerID, int tab = 0);  // none while the shop is closed

}
