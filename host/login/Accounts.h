#pragma once

#include "host/core/Request.h"
#include "proto/LoginPB.pb.h"

#include <functional>
#include <string>
#include <vector>

namespace accounts {

// Checks whose account it is and lists its roles in the zone. A newcomer gets the first one, if he may join.
// The first proof for an account name claims the name for its key.
NCLogin::LoginPB login(Request& request, const NCLogin::LoginPB& wish, const std::string& challenge,
                       const std::function<bool()>& mayJoin);

PlayerId addRole(Request& request, const std::string& account, int zone);
void giveGifts(Request& request);  // those that this player hasn't had yet
void setBlocked(engine::Database& db, PlayerId player, bool blocked);
std::vector<PlayerId> blocked(engine::Database& db);

int zoneOf(engine::Database& db, PlayerId player);  // where he belongs, wherever his city is for the moment
std::vector<PlayerId> playersIn(engine::Database& db, int zone);
std::string accountOf(engine::Database& db, PlayerId player);
int lastZone(engine::Database& db, const std::string& account);  // 0 for none

}
