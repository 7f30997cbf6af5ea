// Gems: what they add, how they are set, taken out and combined.

#include "app/config/equip/EquipGemLT.h"
#include "engine/base/Log.h"

namespace {

// Shared by the three getters for a single gem, so each of them logs an unknown id. Level and
// property then come back as nothing, but power as 0, which can be added up without a check.
const GemInfoRow* findGem(int gem)
{
    static const Table<GemInfoRow> table{"L_GemInfo", &GemInfoRow::GemID};
    const GemInfoRow* row = table.find(gem);
    if (!row)
        engine::logWarning("there is no gem {}", gem);
    return row;
}

struct GemDownRow {
    int cate;
    PairList cond;
    int lv;

    static GemDownRow read(const TableRow& row) { return {row.integer("cate"), row.pairsOrNone("cond"), row.integer("lv")}; }
};

const GemDownRow* findRemoval(int kind)
{
    static const Table<GemDownRow> table{"L_GemDownCate", &GemDownRow::cate};
    const GemDownRow* row = table.find(kind);
    if (!row)
        engine::logWarning("there is no way {} to take out a gem", kind);
    return row;
}

const Table<MergeGemRow>& combinations()
{
    static const Table<MergeGemRow> table{"L_MergeGem", &MergeGemRow::Index};
    return table;
}

// Rows are keyed by the gem that comes out, so this search goes from the result to its
// ingredients; GetGemMergeID goes the other way.
const MergeGemRow* findCombination(int gem)
{
    const MergeGemRow* row = combinations().find(gem);
    if (!row)
        engine::logWarning("nothing combines into gem {}", gem);
    return row;
}

} // namespace

GemInfoRow GemInfoRow::read(const TableRow& row)
{
    return {.GemID = row.integer("GemID"), .Lv = row.integer("Lv"), .Property = row.pairs("Property"), .Pow = row.integer("Pow")};
}

MergeGemRow MergeGemRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .Cond = row.pairs("Cond"), .Rate = row.number("Rate")};
}

std::optional<int> EquipGemLT::GetGemLV(int gem)
{
    const GemInfoRow* row = findGem(gem);
    return row ? std::optional(row->Lv) : std::nullopt;
}

const PairList* EquipGemLT::GetGemProperty(int gem)
{
    const GemInfoRow* row = findGem(gem);
    return row ? &row->Property : nullptr;
}

int EquipGemLT::GetGemPower(int gem)
{
    const GemInfoRow* row = findGem(gem);
    return row ? row->Pow : 0;
}

// Null has two meanings: the kind is unknown, or it asks for nothing. GetGemDownLV tells them
// apart, since it gives a level for each kind that has a row.
const PairList* EquipGemLT::GetGemDownCond(int kind)
{
    const GemDownRow* row = findRemoval(kind);
    return row && !row->cond.empty() ? &row->cond : nullptr;
}

std::optional<int> EquipGemLT::GetGemDownLV(int kind)
{
    const GemDownRow* row = findRemoval(kind);
    return row ? std::optional(row->lv) : std::nullopt;
}

std::optional<int> EquipGemLT::GetGemMergeID(int id)
{
    // Turns the table round, from the first ingredient to the result: a row with Index 12 whose
    // Cond begins with 11 makes 11 lead to 12. Further ingredients are not indexed, and each row
    // needs at least one. If two rows begin with the same ingredient, the earlier one counts.
    static const auto byIngredient = [] {
        std::map<int, int> found;
        for (const MergeGemRow& row : combinations().rows())
            found.emplace(row.Cond.front().key, row.Index);
        return found;
    }();
    const auto result = byIngredient.find(id);
    // An id that begins no combination is an ordinary answer here and is not logged.
    return result == byIngredient.end() ? std::nullopt : std::optional(result->second);
}

const PairList* EquipGemLT::GetMergeGemCond(int gem)
{
    const MergeGemRow* row = findCombination(gem);
    return row ? &row->Cond : nullptr;
}
