#pragma once

#include "app/constant/WholeDefineHero.h"
#include "app/logic/general/GeneralLogic.h"

#include <map>
#include <optional>
#include <vector>

struct MergeEquipRow;
namespace tutorial {
class BreakEquipLargeData;
class EquipPB;
}

// Equipment made by the smith. Any colour of a material will do; the better they are, the likelier the piece is better.
namespace EquipGemLogic {

using Materials = std::vector<int>;  // one entry a unit

Colors GetColor(int object);
bool fits(int piece, int slot);  // of a leader's six
std::optional<int> recipeOf(const Materials& materials);  // which these make, no more and no less
std::map<int, double> odds(const Materials& materials);   // of each colour that the piece may have

// The best that the player has for a recipe; what is missing stands there in white.
Materials best(int recipe, const GoodsView& owned);
PairList others(int recipe);  // what it asks besides: silver, and how experienced the best hero is
std::int64_t seconds(int recipe, double faster);

const MergeEquipRow* recipeFor(int piece);  // that makes it in any of its colours; heroes' own pieces have none
// Whether it is melted with many others: nobody wears it, it holds no jewels, and it has one of the kinds, colours and levels.
bool isChosen(const tutorial::EquipPB& piece, const tutorial::BreakEquipLargeData& choice);

// A leader's piece on its line. It rises by a level, which makes another piece of it, or by a colour.
struct Rung {
    int equip;
    int colour;
};
// Properties of a polished piece on another rung: that one's own value, and the polish beside it.
PairList carriedOver(const PairList& properties, Rung from, Rung to);

}
