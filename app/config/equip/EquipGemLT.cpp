/*
 * Answers questions about crafted equipment, its suits, recipes, replacement materials and colours
 * from tables that are each built once, on the first call that needs them, and kept for the rest
 * of the run. The pointers and references handed out lead into those tables, so callers may keep
 * them but must not free them. Pieces, slots and recipes are mostly looked up through one helper
 * that logs a missing row, while suits, materials and colours are looked up without a word. For a
 * missing row most getters give a null pointer or an empty optional; a few give a plain default
 * instead.
 */
#include "app/config/equip/EquipGemLT.h"

#include <array>

#include "app/constant/WholeDefineHero.h"
#include "engine/base/Log.h"
#include "engine/base/LookUp.h"

namespace {

// Looks a row up and says so when there is none.
template <class Row>
const Row* find(const Table<Row>& table, int id, std::string_view what, int level = 0)
{
    // The warning changes nothing in the result: a missing row is still null, and each caller
    // turns that into its own kind of nothing.
    const Row* row = table.find(id, level);
    if (!row)
        engine::logWarning("there is no {} {}", what, id);
    return row;
}

const Table<EquipmentInfoRow>& equips()
{
    static const Table<EquipmentInfoRow> table{"L_EquipmentInfo", &EquipmentInfoRow::EquipmentID};
    return table;
}

const EquipmentInfoRow* findEquip(int equip)
{
    return find(equips(), equip, "equipment");
}

const Table<MergeEquipRow>& recipes()
{
    static const Table<MergeEquipRow> table{"L_MergeEquip", &MergeEquipRow::Index};
    return table;
}

const Table<EquipmentSuitRow>& suits()
{
    static const Table<EquipmentSuitRow> table{"L_EquipmentSuit", &EquipmentSuitRow::SuitID};
    return table;
}

// Finds a suit by one of its pieces, through an index built on the first call. The index holds
// pointers into the rows of suits(), which is complete before the index is filled.
const EquipmentSuitRow* suitOf(int equip)
{
    static const auto byPiece = [] {
        std::map<int, const EquipmentSuitRow*> found;
        // emplace leaves an existing entry alone, so a piece named by two rows belongs to the suit
        // whose row comes first.
        for (const EquipmentSuitRow& suit : suits().rows())
            for (const int piece : suit.EquipID)
                found.emplace(piece, &suit);
        return found;
    }();
    return engine::lookUp(byPiece, equip, nullptr);
}

// Groups the flat list by pieces worn. An entry of key 2, value 7 and rate 30 puts addition 7 with
// 30 into the list under 2, and a further entry of key 2 joins that same list.
std::map<int, PairList> bonuses(const EquipmentSuitRow& suit)
{
    std::map<int, PairList> byPieces;
    for (const Result& bonus : suit.Property)
        byPieces[bonus.key].set(static_cast<int>(bonus.value), bonus.rate);
    return byPieces;
}

const Table<ReplaceMaterialRow>& materials()
{
    static const Table<ReplaceMaterialRow> table{"L_ReplaceMaterial", &ReplaceMaterialRow::White};
    return table;
}

} // namespace

EquipmentInfoRow EquipmentInfoRow::read(const TableRow& row)
{
    return {
        .EquipmentID = row.integer("EquipmentID"),
        .Lv = row.integer("Lv"),
        .Limit = row.pairsOrNone("Limit"),
        .Property = row.pairsOrNone("Property"),
        .HeroCate = row.integer("HeroCate"),
    };
}

EquipmentSuitRow EquipmentSuitRow::read(const TableRow& row)
{
    return {
        .SuitID = row.integer("SuitID"),
        .HeroCate = row.integer("HeroCate"),
        .EquipID = row.integers("EquipID"),
        .Property = row.results("Property"),
        .Lv = row.integer("Lv"),
        .MergeResult = row.pairs("MergeResult"),
    };
}

MergeEquipRow MergeEquipRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .Cond = row.pairs("Cond"),
        .NeedTime = row.seconds("NeedTime"),
        .Reward = row.pairsOrNone("Reward"),
        .MergeResult = row.pairs("MergeResult"),
        .InstantCraft = row.pairs("InstantCraft"),
        .Type = row.integer("Type"),
    };
}

ReplaceMaterialRow ReplaceMaterialRow::read(const TableRow& row)
{
    return {
        .White = row.integer("White"),
        .Green = row.integer("Green"),
        .Blue = row.integer("Blue"),
        .Purple = row.integer("Purple"),
        .Orange = row.integer("Orange"),
    };
}

std::optional<int> EquipGemLT::GetEquipLV(int equip)
{
    const EquipmentInfoRow* row = findEquip(equip);
    return row ? std::optional(row->Lv) : std::nullopt;
}

std::optional<int> EquipGemLT::GetHeroCate(int equip)
{
    const EquipmentInfoRow* row = findEquip(equip);
    return row ? std::optional(row->HeroCate) : std::nullopt;
}

// An unknown piece and a piece without additions give the same answer, so a caller can't tell them
// apart here.
std::optional<PairList> EquipGemLT::GetEquipProperty(int equip)
{
    const EquipmentInfoRow* row = equips().find(equip);  // what leaders wear gains by its steps instead
    return row && !row->Property.empty() ? std::optional(row->Property) : std::nullopt;
}

// Null stands for an unknown piece only; a known one gives its list even when that is empty.
const PairList* EquipGemLT::GetEquipLimit(int equip)
{
    const EquipmentInfoRow* row = equips().find(equip);
    return row ? &row->Limit : nullptr;
}

const std::vector<int>* EquipGemLT::GetEquipTypeList(int slot)
{
    struct SlotRow {
        int Index;
        std::vector<int> TypeList;

        static SlotRow read(const TableRow& row) { return {row.integer("Index"), row.integers("TypeList")}; }
    };
    // Being static, the table outlives the call, which the returned pointer into its row relies
    // on.
    static const Table<SlotRow> table{"L_EquipSlot", &SlotRow::Index};
    const SlotRow* row = find(table, slot, "equipment slot");
    return row ? &row->TypeList : nullptr;
}

const std::deque<MergeEquipRow>& EquipGemLT::MergeEquip()
{
    return recipes().rows();
}

const PairList* EquipGemLT::GetMergeEquipCond(int recipe)
{
    const MergeEquipRow* row = find(recipes(), recipe, "recipe");
    return row ? &row->Cond : nullptr;
}

const PairList* EquipGemLT::GetMergeResult(int recipe)
{
    const MergeEquipRow* row = find(recipes(), recipe, "recipe");
    return row ? &row->MergeResult : nullptr;
}

std::optional<std::chrono::seconds> EquipGemLT::GetNeedTime(int recipe)
{
    const MergeEquipRow* row = find(recipes(), recipe, "recipe");
    return row ? std::optional(row->NeedTime) : std::nullopt;
}

// Takes the id of a suit in one colour, not that of a piece; start from GetSuitId when only the
// piece is known.
const EquipmentSuitRow* EquipGemLT::EquipmentSuit(int suit)
{
    return suits().find(suit);
}

const std::vector<const EquipmentSuitRow*>& EquipGemLT::SuitIDList()
{
    constexpr std::size_t colours = 5;  // the rows of a suit stand together, white first
    static const auto white = [] {
        std::vector<const EquipmentSuitRow*> list;
        // Takes the rows at 0, 5, 10 and so on. A suit with more or fewer than five rows, or in
        // another order, would shift all the suits after it to a wrong colour.
        for (std::size_t i = 0; i < suits().rows().size(); i += colours)
            list.push_back(&suits().rows()[i]);
        return list;
    }();
    return white;
}

// The flag says whether the piece belongs to a suit; the 0 that goes with false is no suit's id to
// look up.
std::pair<int, bool> EquipGemLT::GetSuitId(int equip)
{
    const EquipmentSuitRow* suit = suitOf(equip);
    return suit ? std::pair{suit->SuitID, true} : std::pair{0, false};
}

// Builds a new map on each call, so a caller that needs several numbers of pieces should keep the
// result.
std::optional<std::map<int, PairList>> EquipGemLT::GetEquipSuitProperty(int equip)
{
    const EquipmentSuitRow* suit = suitOf(equip);
    return suit ? std::optional(bonuses(*suit)) : std::nullopt;
}

std::optional<std::map<int, PairList>> EquipGemLT::GetSuitProperty(int suit)
{
    const EquipmentSuitRow* row = suits().find(suit);
    return row ? std::optional(bonuses(*row)) : std::nullopt;
}

// Counts the entries, not the different numbers of pieces: two additions at 2 pieces and one at 4
// make 3. An unknown suit counts as 1, not 0.
int EquipGemLT::GetSuitPropertyNum(int suit)
{
    const EquipmentSuitRow* row = suits().find(suit);
    return row ? static_cast<int>(row->Property.size()) : 1;
}

const std::deque<ReplaceMaterialRow>& EquipGemLT::ReplaceMaterial()
{
    return materials().rows();
}

// The white material is the key of its row; the same material in another colour can't be used to
// find it.
const ReplaceMaterialRow* EquipGemLT::GetReplaceMaterial(int white)
{
    return materials().find(white);
}

std::string_view EquipGemLT::GetEquipColor(int colour)
{
    constexpr std::array<std::string_view, 6> words{"White", "Green", "Blue", "Purple", "Orange", "Red"};
    // Colour 210 gives step 0 and 215 gives step 5, the last word. Both 209, with step -1, and
    // 216, with step 6, fall back to White.
    const int step = colour - Colors::WHITE;
    return step >= 0 && step < static_cast<int>(words.size()) ? words[step] : words[0];
}

const PairList* EquipGemLT::GetBreakRate(int colour)
{
    struct BreakRow {
        int Color;
        PairList BreakRate;

        static BreakRow read(const TableRow& row) { return {row.integer("Color"), row.pairs("BreakRate")}; }
    };
    static const Table<BreakRow> table{"L_BreakEquip", &BreakRow::Color};
    const BreakRow* row = table.find(colour);
    return row ? &row->BreakRate : nullptr;
}
