/*
 * Turns what the player owns of a category into cells, the best first. Pieces come from
 * equipCardMgr, all else from itemMgr. Equals keep their manager's order, as the sorts are stable.
 */
#include "app/controllers/equip/OwnedGoods.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/constant/objectCateID.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/views/widget/ObjectLook.h"

#include <algorithm>
#include <cmath>

namespace {

std::vector<PveEquipCell::Cell> pieces()
{
    std::vector<PveEquipCell::Cell> all;
    for (const auto& piece : equipCardMgr().pieces()) {
        // The level is taken from the PVP row if there is one, then from the general table, and is
        // 1 if neither knows the piece.
        const auto* const row = EquipGemLT::GetHeroPVPEquipLv(piece->equipid().objectid());
        all.push_back({.objectID = toObjectId(piece->equipid()),
                       .layer = piece->layer(),
                       .lv = row ? row->Lv : EquipGemLT::GetEquipLV(piece->equipid().objectid()).value_or(1)});
    }
    // Layer counts before level: layer 4 at level 10 stands before layer 3 at level 50.
    std::ranges::stable_sort(all, std::ranges::greater{}, [](const auto& cell) { return std::pair{cell.layer, cell.lv.value_or(0)}; });
    return all;
}

}

std::vector<PveEquipCell::Cell> ownedGoods(int cate)
{
    if (cate == objectCateID::EQUIPMENT)
        return pieces();
    std::vector<PveEquipCell::Cell> all;
    // For goods the cell's `lv` carries the number owned, not a level.
    for (const OwnedItem& item : itemMgr().GetItemsByCateID(cate))
        all.push_back({.objectID = {item.objectid.ObjectID, 0}, .lv = std::llround(item.count)});
    // Jewels go by level, with an unknown one as 0 and so last; other goods go by quality.
    std::ranges::stable_sort(all, std::ranges::greater{}, [cate](const auto& cell) {
        const int id = cell.objectID.ObjectID;
        return cate == objectCateID::GEM ? EquipGemLT::GetGemLV(id).value_or(0) : int{lookOf(id).quality};
    });
    return all;
}
