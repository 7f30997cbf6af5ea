#pragma once

#include "app/logic/world/Tile.h"
#include "host/core/Request.h"
#include "proto/ArmyPB.pb.h"

#include <vector>

// What lords whom nobody plays do with their soldiers. They give orders like everybody, and are refused by the same rules.
namespace lords {

std::vector<PlayerId> friendsOf(const Request& player);  // of his alliance, the nearest first
int march(const Request& lord, tutorial::ArmyPB wish);   // with half of his men, or as many as may go at once; an ErrDefine

void joinRally(const Request& leader, std::int64_t rally);  // some of them, after a moment
void callRally(const Request& player);                      // one of them, once a day, so that there is one to join
int callAgainst(const Request& lord, const Tile& target);   // a rally that sets out after a quarter of an hour; an ErrDefine
void bringGoods(const Request& asking);                     // carts with what he has asked for, within half an hour

}
