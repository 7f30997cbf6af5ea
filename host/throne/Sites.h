#pragma once

#include "app/config/world/WorldMapLT.h"
#include "host/battle/Battles.h"
#include "host/event/Calendar.h"
#include "host/world/World.h"

#include <chrono>
#include <cstdint>
#include <optional>
#include <vector>

// The throne and its barracks: who holds them, what that has earned him in this war, and who guards them.
namespace throne {

inline constexpr HostTime honourTime = std::chrono::seconds{30};  // in which a site brings half of what the table has for a minute

struct Site {
    Tile tile;
    int id = 0;
    std::int64_t occupant = 0;  // an alliance
    HostTime since{};
};

std::optional<Occasion> war(HostTime now);  // the one that is on
bool isKnown(int site);
Site find(const Request& request, int kingdom, int id);
// The king if it ends like this: the leader of the site's holders, or the first player who stands there if nobody plays him.
PlayerId holderOf(const Request& request, const Site& site);
void occupy(Request& request, Site site, std::int64_t aid);
void credit(const Request& request, int kingdom, std::int64_t aid, std::int64_t honour, int wins);
std::int64_t honour(const Request& request, int kingdom, std::int64_t aid);  // so far, also at the sites that it still holds

struct Place {
    std::int64_t aid;
    std::int64_t honour;
    std::int64_t wins;
};
std::vector<Place> standings(const Request& request, int kingdom);

std::vector<RoundBattle::Troops> guardsOf(const Request& request, const Site& site);
// Lords whom nobody plays go to war, too, from now until its end.
void callRivals(const Request& request, int kingdom);

std::vector<RoundBattle::Troops> menOf(const GuardianRow& guardian, double progress);

}
