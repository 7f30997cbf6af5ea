#pragma once

#include "host/core/Request.h"

#include <string>
#include <vector>

// The servers that a player can choose from. They share one world file; each is a kingdom of its own.
struct Zone {
    int id;
    std::string name;
    int status;  // svStatus
    bool noTransfer;
};

namespace zones {

std::vector<Zone> all(engine::Database& db);
// The land of a kingdom, see Terrain. Kingdoms that stood when all had the same one keep it, with everybody who lives there.
int mapOf(engine::Database& db, int kingdom);
void setStatus(engine::Database& db, int zone, int status);
// Closes a server for a while; open again, it is what it was.
void setClosed(engine::Database& db, int zone, bool closed);

// While a zone is maintained only these accounts get in.
void letInAnyway(engine::Database& db, const std::string& account);
bool isLetInAnyway(engine::Database& db, const std::string& account);

// The version that clients of a channel must have. Clients whose channel has none go by that of `anyChannel`.
inline constexpr auto anyChannel = "vorel_arb_ios";
void setVersion(engine::Database& db, const std::string& channel, int base, const std::string& version);
std::string versionOf(engine::Database& db, const std::string& channel);  // empty if none is asked for

}
