#pragma once

#include <string>
#include <vector>

#include "app/battleModule/battleDirector/HBaseBattle.h"

// A battle as a file tells it, one thing a line:
//
//     battle arena                          # or trial, city, field, trooptrial
//     seed 477043
//     limit seconds 60                      # or speed 1.5, dead 2
//     attacker hero 10002 level 20 grade 311 star 3 skills 150010:20 150011:20 extra 10011:5
//     defender monster 180006 level 7 wave 2 boss
//     defender troop 80000 grade 310 star 1 count 1000 leader 10000
//     cast wave 1 step 200 uid 1            # what a report adds
//     result 0341...
struct Lineup {
    HBattleWholeDefine::BattleType type = HBattleWholeDefine::BattleType_HeroArena;
    std::int64_t seed = 1;
    std::vector<FightMemberRow> members;
    std::vector<BattleConfig> configs;
    std::vector<CheckRecord> casts;
    std::string result;

    static Lineup parse(const std::string& text);  // throws with the line that it can't read
};

// The part of a file that a report of this battle adds.
std::string reportText(const HBaseBattle& battle);
