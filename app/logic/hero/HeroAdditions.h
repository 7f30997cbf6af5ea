#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "proto/EquipPB.pb.h"
#include "proto/HeroData.pb.h"

#include <functional>
#include <optional>
#include <vector>

// Additions of a leader to the city or to the army that he leads: his tree of skills, his equipment with its jewels, his slot
// skills, and the live skill while it works.
namespace HeroAdditions {

using PieceOf = std::function<const tutorial::EquipPB*(ObjectId piece)>;  // nothing for a piece that nobody knows

double of(const tutorial::HeroData& hero, int post, int addid, const PieceOf& pieceOf);
double ofLiveSkill(const tutorial::HeroData& hero, int addid);
double ofPiece(const tutorial::EquipPB& piece, int addid);
PairList allOf(const tutorial::EquipPB& piece);  // everything that it adds, with its jewels

// A set works the more, the more of its pieces he wears. They count in one colour, and each once.
int wornOf(int suit, const tutorial::HeroData& hero);

// Skills that ask for company in the march: each counts when `needNum` kinds of troops fit.
struct TroopBonus {
    std::optional<int> troopCate, troopRace, needNum;
    int buffID;
    double value;
};
std::vector<TroopBonus> troopBonuses(const tutorial::HeroData& hero);

}
