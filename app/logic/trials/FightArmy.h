#pragma once

#include "app/battleModule/battleDirector/HFightPer.h"
#include "app/battleModule/battleDirector/HBattleTables.h"
#include "proto/HeroData.pb.h"

#include <vector>

// How heroes become fighters, for the player's machine and the host alike: a battle is the same on both only if its
// members are. The record holds all that a hero wears.

FightMemberRow fighterOf(const tutorial::HeroDetailPB& hero, HBattleWholeDefine::HArmyCate side = HBattleWholeDefine::HArmyCate::HAtkArmy);

// The most hated first. So they stand on the stage, and so they are counted in the battle.
void sortForStage(std::vector<tutorial::HeroDetailPB>& heroes);

// The whole battle for a zone of the hero trials: the heroes as they stand on the stage, then its three waves.
std::vector<FightMemberRow> fightArmy(std::vector<tutorial::HeroDetailPB> heroes, int zone);

const HBattleTables& battleTables();  // one for the whole program
