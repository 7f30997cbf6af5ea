// The equipment that every hero owns from the start: its chain of steps, its colours, and what polishing adds.

#include <array>

#include "app/config/equip/EquipGemLT.h"
#include "app/constant/WholeDefineHero.h"
#include "engine/base/Log.h"

namespace {

const Table<PVPEquipLvRow>& steps()
{
    static const Table<PVPEquipLvRow> table{"L_PVPEquipLvData", &PVPEquipLvRow::EquipmentID};
    return table;
}

struct SlotEquipRow {
    int HeroID;
    // In the order of the columns, so SlotI is at index 0 and SlotVI at index 5.
    std::array<std::vector<int>, 6> slots;

    static SlotEquipRow read(const TableRow& row)
    {
        return {row.integer("HeroID"),
                {row.integers("SlotI"), row.integers("SlotII"), row.integers("SlotIII"), row.integers("SlotIV"), row.integers("SlotV"),
                 row.integers("SlotVI")}};
    }
};

} // namespace

PVPEquipLvRow PVPEquipLvRow::read(const TableRow& row)
{
    return {
        .EquipmentID = row.integer("EquipmentID"),
        .Lv = row.integer("Lv"),
        .WhiteNeedCond = row.pairsOrNone("WhiteNeedCond"),
        .GreenNeedCond = row.pairsOrNone("GreenNeedCond"),
        .BlueNeedCond = row.pairsOrNone("BlueNeedCond"),
        .PurpleNeedCond = row.pairsOrNone("PurpleNeedCond"),
        .OrangeNeedCond = row.pairsOrNone("OrangeNeedCond"),
        .NeedTime = row.seconds("NeedTime"),
        .NextEquipmentID = row.integerOrNone("NextEquipmentID").value_or(0),
    };
}

// The result refers into this row, or to the shared empty list for red and any unknown colour, so
// it is valid as long as the row is.
const PairList& PVPEquipLvRow::NeedCond(int colour) const
{
    switch (colour) {
    case Colors::WHITE: return WhiteNeedCond;
    case Colors::GREEN: return GreenNeedCond;
    case Colors::BLUE: return BlueNeedCond;
    case Colors::PURPLE: return PurpleNeedCond;
    case Colors::ORANGE: return OrangeNeedCond;
    default: return PairList::none;
    }
}

PVPEquipLayerRow PVPEquipLayerRow::read(const TableRow& row)
{
    return {
        .EquipmentID = row.integer("EquipmentID"),
        .Layer = row.integer("Layer"),
        .NeedCond = row.pairsOrNone("NeedCond"),
        .NeedTime = row.seconds("NeedTime"),
        .Property = row.pairs("Property"),
        .Power = row.integer("Power"),
        .RefineProp = row.results("RefineProp"),
    };
}

const PVPEquipLvRow* EquipGemLT::GetHeroPVPEquipLv(int equip)
{
    return steps().find(equip);
}

// Steps name only their successor, so the way back is a search through all rows. In a chain 1, 2,
// 3 the piece 3 gives 2, while 1 gives itself because no row leads to it; an unknown piece also
// gives itself. Don't pass 0: it marks the end of a chain and would match the first row that has
// no successor.
int EquipGemLT::GetPreEquipmentID(int equip)
{
    for (const PVPEquipLvRow& row : steps().rows())
        if (row.NextEquipmentID == equip)
            return row.EquipmentID;
    return equip;
}

const PVPEquipLayerRow* EquipGemLT::GetHeroPVPLayerEquip(int equip, int colour)
{
    // The key has two parts, the piece and its colour, with the colour held in Layer. A piece
    // without a row for that colour gives null.
    static const Table<PVPEquipLayerRow> table{"L_PVPEquipLayerData", &PVPEquipLayerRow::EquipmentID, &PVPEquipLayerRow::Layer};
    return table.find(equip, colour);
}

const ResultList* EquipGemLT::GetHeroPVPRefineEquip(int equip, int colour)
{
    const PVPEquipLayerRow* row = GetHeroPVPLayerEquip(equip, colour);
    return row ? &row->RefineProp : nullptr;
}

std::optional<PairList> EquipGemLT::GetPvPEquipProperty(int equip, int colour, const OwnedEquipProperty* owned)
{
    // What the server has set replaces the table's properties as a whole; the two are never mixed,
    // and the colour then plays no part. A null pointer or an empty list falls through to the
    // table.
    if (owned && !owned->pvpProp_.empty()) {
        PairList property;
        for (const Pair& entry : owned->pvpProp_)
            property.set(entry.key, entry.value);
        return property;
    }
    const PVPEquipLayerRow* row = GetHeroPVPLayerEquip(equip, colour);
    return row ? std::optional(row->Property) : std::nullopt;
}

const std::vector<int>* EquipGemLT::GetHeroSoltEquip(int hero, int slot)
{
    static const Table<SlotEquipRow> table{"L_PVPHeroEquipSlotData", &SlotEquipRow::HeroID};
    const SlotEquipRow* row = table.find(hero);
    // Slots count from 1, so slot 6 reads index 5. The row is checked first because the range
    // comes from it, and an unknown hero and a slot outside 1 to 6 end in the same warning.
    if (row && slot >= 1 && slot <= static_cast<int>(row->slots.size()))
        return &row->slots[slot - 1];
    engine::logWarning("hero {} has no equipment in slot {}", hero, slot);
    return nullptr;
}
