#pragma once

#include "app/constant/ObjectId.h"
#include "app/logic/hero/HeroLogic.h"

namespace engine {
class Node;
}

// The pages on which heroes, their skills and their pieces grow, one step at a time.
namespace growthPages {

enum RankTab { Layer, Star };
void openRank(ObjectId hero, RankTab tab = Layer);       // in the trials
void openTrialSkill(ObjectId hero, int skill);
void openTrialPiece(ObjectId hero, int slot);            // an empty slot: put the piece on, or find one
void openSlotSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind);
void openTreeSkill(ObjectId hero, int skill);
void openLeaderPiece(ObjectId hero, int slot, int tab = 0);

void buyTrialPoints();  // asks first
void buyMagic(ObjectId hero);
void stopLiveSkill(ObjectId hero);  // asks first: what is ended early rests all the same
void whereToGet(int item);
void showPlaces(engine::Node& column, int item);  // of the trials where it is won, a row each
void goToGet(int item);                           // straight to the latest of them

}
