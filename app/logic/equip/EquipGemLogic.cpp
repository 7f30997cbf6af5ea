/*
 * Compares a handful of materials with the smith's recipes by counting them in white, spreads the
 * chance of the outcome over their colours, and fills a recipe from what somebody owns. whiteOf
 * and materialsOf bring both sides to the same terms for recipeOf, while best goes from the recipe
 * back to coloured units. For finished pieces it finds the recipe by its result and moves polish
 * from one rung to another.
 */
#include "app/logic/equip/EquipGemLogic.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/constant/itemID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/Additions.h"
#include "app/logic/general/ItemLibClassify.h"
#include "proto/EquipPB.pb.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

std::array<int, 5> coloursOf(const ReplaceMaterialRow& row)
{
    return {row.White, row.Green, row.Blue, row.Purple, row.Orange};
}

// A material that stands in no row comes back as it is, and so counts as its own white.
int whiteOf(int material)
{
    for (const ReplaceMaterialRow& row : EquipGemLT::ReplaceMaterial())
        if (std::ranges::count(coloursOf(row), material) > 0)
            return row.White;
    return material;
}

int kindOf(int piece)
{
    using namespace EquipmentType;
    constexpr std::array kinds{std::pair{Weapon, EquipCate::Weapon}, std::pair{Helmet, EquipCate::Helmet}, std::pair{Armor, EquipCate::Armor},
                               std::pair{FootArmor, EquipCate::FootArmor}, std::pair{Accessory, EquipCate::Accessory}};
    for (const auto& [range, kind] : kinds)
        if (range.contains(piece))
            return kind;
    return 0;
}

bool isMaterial(int object)
{
    return ItemLibClassify::GetCateIDOID(object) == objectCateID::MATERIAL;
}

// Leaves out what a recipe asks besides materials, which others returns instead, so that recipeOf
// compares like with like.
PairList materialsOf(const PairList& cond)
{
    PairList materials;
    for (const Pair& pair : cond)
        if (isMaterial(pair.key))
            materials.set(pair.key, pair.value);
    return materials;
}

}

namespace EquipGemLogic {

Colors GetColor(int object)
{
    const ItemRange* const range = ItemLibClassify::GetRangeOID(object);
    return range ? range->color : Colors::WHITE;
}

bool fits(int piece, int slot)
{
    // The slot is checked before the table is asked; a number outside 1 to 6 fits nothing.
    const std::vector<int>* const kinds = slot >= 1 && slot <= 6 ? EquipGemLT::GetEquipTypeList(slot) : nullptr;
    return kinds && std::ranges::count(*kinds, kindOf(piece)) > 0;
}

std::optional<int> recipeOf(const Materials& materials)
{
    PairList white;
    for (const int material : materials)
        white.add(whiteOf(material), 1);
    for (const MergeEquipRow& row : EquipGemLT::MergeEquip()) {
        const PairList needed = materialsOf(row.Cond);
        // Equal sizes and equal counts together make an exact match: for a recipe of 3 and 1, a
        // third kind fails by size and a fourth unit of the first kind by count.
        if (needed.size() == white.size() && std::ranges::all_of(needed, [&](const Pair& pair) { return white.value(pair.key, 0) == pair.value; }))
            return row.Index;
    }
    return std::nullopt;
}

// The lowest colour is what comes when no luck helps.
std::map<int, double> odds(const Materials& materials)
{
    std::map<int, int> units;
    for (const int material : materials)
        ++units[GetColor(material)];
    std::map<int, double> chances;
    if (units.empty())
        return chances;
    const int lowest = units.begin()->first;
    double rest = 1;
    // Each step above the lowest colour divides by the number of units once more. Of four units,
    // two lowest, one a step up and one two steps up, the chances are 0.6875, 0.25 and 0.0625. At
    // least one unit is of the lowest colour, so the rest stays above 0.
    for (const auto& [colour, count] : units)
        if (colour != lowest)
            rest -= chances[colour] = count / std::pow(static_cast<double>(materials.size()), colour - lowest);
    chances[lowest] = rest;
    return chances;
}

Materials best(int recipe, const GoodsView& owned)
{
    Materials chosen;
    const PairList* const cond = EquipGemLT::GetMergeEquipCond(recipe);
    for (const Pair& pair : cond ? materialsOf(*cond) : PairList{}) {
        const ReplaceMaterialRow* const row = EquipGemLT::GetReplaceMaterial(pair.key);
        // A material without a row fills all five places itself, so the search below needs no case
        // of its own.
        std::array<int, 5> colours = row ? coloursOf(*row) : std::array{pair.key, pair.key, pair.key, pair.key, pair.key};
        std::ranges::reverse(colours);
        for (int unit = 0; unit < static_cast<int>(pair.value); ++unit) {
            // Units already chosen are taken off the stock, so none is spent twice. Needing 4 with
            // 1 orange and 2 green owned gives orange, green, green and then the recipe's own
            // material.
            const auto found = std::ranges::find_if(colours, [&](int colour) {
                return owned.ownedCount({colour, 0}) > static_cast<double>(std::ranges::count(chosen, colour));
            });
            chosen.push_back(found == colours.end() ? pair.key : *found);
        }
    }
    return chosen;
}

PairList others(int recipe)
{
    PairList others;
    if (const PairList* const cond = EquipGemLT::GetMergeEquipCond(recipe))
        for (const Pair& pair : *cond)
            if (!isMaterial(pair.key))
                others.set(pair.key, pair.value);
    return others;
}

std::int64_t seconds(int recipe, double faster)
{
    return shortenedTime(EquipGemLT::GetNeedTime(recipe).value_or(std::chrono::seconds{0}).count(), faster);
}

PairList carriedOver(const PairList& properties, Rung from, Rung to)
{
    // Without a row for both rungs the properties come back unchanged.
    const PVPEquipLayerRow* const before = EquipGemLT::GetHeroPVPLayerEquip(from.equip, from.colour);
    const PVPEquipLayerRow* const after = EquipGemLT::GetHeroPVPLayerEquip(to.equip, to.colour);
    if (!before || !after)
        return properties;
    constexpr double noise = 1e-6;
    PairList carried = after->Property;
    // A property above the old rung's own value counts as polished and gets the new rung's full
    // polish, not the old surplus: 6.5 where the old rung has 5 becomes 10 where the new one has 8
    // and a polish of 2.
    for (const Result& polish : after->RefineProp)
        if (properties.value(polish.key) > before->Property.value(polish.key) + noise)
            carried.add(polish.key, polish.value);
    return carried;
}

const MergeEquipRow* recipeFor(int piece)
{
    // The result's value, not its key, holds the piece, and the first row that yields it wins.
    for (const MergeEquipRow& row : EquipGemLT::MergeEquip())
        if (std::ranges::any_of(row.MergeResult, [piece](const Pair& result) { return static_cast<int>(result.value) == piece; }))
            return &row;
    return nullptr;
}

bool isChosen(const tutorial::EquipPB& piece, const tutorial::BreakEquipLargeData& choice)
{
    constexpr int firstKind = 10011;
    const int id = piece.equipid().objectid();
    const MergeEquipRow* const recipe = recipeFor(id);
    const bool hasJewels = std::ranges::any_of(piece.gemslot(), [](const auto& hole) { return hole.gemid() != 0; });
    if (!recipe || hasJewels || !piece.belonglist().belonglist().empty())
        return false;
    const int lv = EquipGemLT::GetEquipLV(id).value_or(1);
    // The choice names a kind as 10011 plus the recipe's type, so type 2 is 10013. Level bands
    // include both ends.
    return std::ranges::count(choice.position(), firstKind + recipe->Type) > 0 && std::ranges::count(choice.color(), int{GetColor(id)}) > 0 &&
           std::ranges::any_of(choice.lv(), [lv](const auto& band) { return band.key() <= lv && lv <= band.value(); });
}

}
