#pragma once

#include "app/config/vip/VIPLT.h"
#include "host/core/Request.h"
#include "proto/ArenaPB.pb.h"
#include "proto/HeroData.pb.h"

#include <optional>

// A ladder of five thousand places. Whoever beats somebody above him takes his place.
namespace arena {

inline constexpr int places = 5000;

// One player's place and what belongs to it.
struct Fighter {
    int rank = 0, best = 0, wins = 0, streak = 0;
    int used = 0, bought = 0;  // fights of today
    tutorial::HeroFormationsSaveConfigPB teams;
    tutorial::RankListPB offered;  // whom he may challenge
};

std::optional<Fighter> find(const Request& request);
Fighter enrolled(const Request& request);  // whoever comes for the first time takes the lowest place where no player stands
void keep(const Request& request, const Fighter& fighter);
PlayerId holderOf(const Request& request, int rank);

const ArenaBaseDataRow& rules(const Request& request);
int fightsLeft(const Request& request, const Fighter& fighter);
HostTime untilMidnight(const Request& request);

tutorial::ArenaPlayerBaseData baseData(const Request& request, const Fighter& fighter);  // what is left of today
tutorial::RankListPB ladder(const Request& request, Fighter& fighter, bool isNew);  // new: with other opponents
void tellOpponents(Request& request, const Fighter& fighter);                       // those of his ladder

}
