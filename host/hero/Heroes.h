#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/StateDefine.h"
#include "host/core/Request.h"
#include "proto/HeroData.pb.h"

#include <optional>
#include <vector>

struct Hero {
    ObjectId id;
    int lv = 1;
    std::int64_t exp = 0;  // within the level
    std::int64_t skillPoints = 0;
    HeroState state = HeroState::Idle;
    int pveLv = 1;
    std::int64_t pveExp = 0;
    int pveLayer = 0;
    int pveStar = 0;
    PlayerId captor = 0;      // who holds him prisoner
    std::int64_t ransom = 0;  // that the captor asks for, in gold
};

// The heroes of a player. New ones are gained like goods: `Goods{request}.change(10000, 1)`.
namespace heroes {

std::vector<Hero> all(const Request& request);
std::optional<Hero> find(const Request& request, ObjectId id);
tutorial::HeroData record(const Hero& hero);

void update(Request& request, const Hero& hero);
// Experience, with the player's additions to it. The city's works teach whoever sees to them: Goods{request}.change(HERO_EXP, n).
void teach(Request& request, Hero hero, double exp);
// Gives a hero a post in the city; City_Position::Civilian takes it away.
void appoint(const Request& request, ObjectId id, int position);

}
