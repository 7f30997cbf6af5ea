#pragma once

#include "host/arena/Ladder.h"

#include <string>
#include <vector>

// Teams that fight for a place on the arena's ladder: a player's chosen one or, where no player stands, fighters whom nobody
// plays. Those are worked out from their rank, and nothing of them is kept.
namespace arena {

PlayerId madeUpAt(const Request& request, int rank);
int rankOfMadeUp(PlayerId fighter);

using Team = std::vector<tutorial::HeroDetailPB>;
Team madeUpTeam(int rank);
std::string madeUpName(int rank, const Team& team);
Team strongest(const Request& owner);  // who fights for him until he chooses others
Team teamOf(const Request& request, PlayerId fighter);
std::string nameOf(const Request& request, PlayerId fighter, const Team& team);
void tellTeams(Request& request, const std::vector<PlayerId>& fighters);

void setFormation(Fighter& fighter, int kind, const google::protobuf::RepeatedPtrField<tutorial::ObjectID>& heroes);

int captainOf(const Team& team);  // its strongest hero, whom all pages show; 0 for nobody
std::int64_t powerOf(const tutorial::HeroDetailPB& hero);
tutorial::ArenaHeroData shortOf(const tutorial::HeroDetailPB& hero);

}
