#pragma once

#include "host/core/Request.h"

#include <optional>
#include <string>
#include <vector>

namespace accounts {

PlayerId addRole(Request& request, const std::string& account, int zone);
void setBlocked(engine::Database& db, PlayerId player, bool blocked);  // with all cities of his account

int zoneOf(engine::Database& db, PlayerId player);  // where he belongs, wherever his city is for the moment
std::vector<PlayerId> playersIn(engine::Database& db, int zone);
std::string accountOf(engine::Database& db, PlayerId player);
std::optional<std::string> onlyAccount(engine::Database& db);  // of a world in which one person has played
int lastZone(engine::Database& db, const std::string& account);  // 0 for none

}
