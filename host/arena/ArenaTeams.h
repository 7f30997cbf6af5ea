#pragma once

#include "host/core/Request.h"
#include "proto/ArenaPB.pb.h"
#include "proto/HeroData.pb.h"

#include <vector>

// Who fights for a place on the arena's ladder: a player's chosen team or, where no player stands, fighters whom nobody
// plays. Those are worked out from their rank, and nothing of them is kept.
namespace arena {

inline constexpr int places = 5000;

PlayerId madeUpAt(const Request& request, int rank);
int rankOfMadeUp(PlayerId fighter);

using Team = std::vector<tutorial::HeroDetailPB>;
Team madeUpTeam(int rank);

std::int64_t powerOf(const tutorial::HeroDetailPB& hero);
tutorial::ArenaHeroData shortOf(const tutorial::HeroDetailPB& hero);

}
