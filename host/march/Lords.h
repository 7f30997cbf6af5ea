#pragma once

#include "app/constant/ObjectId.h"
#include "app/logic/world/Tile.h"
#include "host/core/Request.h"
#include "proto/ArmyPB.pb.h"

#include <vector>

// Lords whom nobody plays, and their soldiers. They give orders like everybody, and are refused by the same rules.
namespace lords {

std::vector<PlayerId> friendsOf(const Request& player);  // of his alliance, the nearest first

// A part of the men whom he has at home, or as many of them as may go at once.
struct Levy {
    double part = 0.5;
    ObjectId leader{};
};
int march(const Request& lord, tutorial::ArmyPB wish, const Levy& levy = {});  // an ErrDefine

void joinRally(const Request& leader, std::int64_t rally);  // some of them, after a moment
void callRally(const Request& player);                      // one of them, once a day, so that there is one to join
int callAgainst(const Request& lord, const Tile& target, const Levy& levy = {}, HostTime wait = std::chrono::minutes{15});  // a rally; an ErrDefine
void bringGoods(const Request& asking);  // carts with what he has asked for, within half an hour

}
