/*
 * Shows the costs of a job as tiles with icon, number and a tip on tap. The list shown last is
 * kept, so show can be called often and builds new tiles only when something visible has changed.
 */
#include "app/views/city/CostTiles.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/util/NumberTexts.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/city/ResourceCellLayer.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

// Initialising this constant registers the class for "kind": "costs" in layouts; the comma
// discards the result of addKind and leaves true.
const bool areCostsKnown = (addKind<CostTiles>("costs"), true);

// The bar above shows how many resources one has.
std::string textOn(const Condition& cost)
{
    const int id = cost.id;
    if (specialID::BuildingID.contains(id) || specialID::TechnologyID.contains(id))
        return textOf("prison_lv", {{"lv", cost.need}});
    if (specialID::PropsID.contains(id))
        return functionCommon::convertkDecimalStyle(cost.current) + " / " + functionCommon::convertkDecimalStyle(cost.need);
    return cost.kind == Condition::Kind::Resource ? functionCommon::convertkDecimalStyle(cost.need) : nameOf(cost);
}

} // namespace

void CostTiles::show(std::vector<Condition> costs, bool areLow)
{
    // For these the owned amount isn't written on the tile, so it is evened out before the
    // comparison. Otherwise a resource that grows from 500 to 510 would rebuild the row for
    // nothing. Props show both numbers and keep theirs.
    for (Condition& cost : costs)
        if (!specialID::PropsID.contains(cost.id))
            cost.current = cost.need;  // more of it looks the same
    if (costs == shown_ && areLow == areLow_)
        return;
    shown_ = std::move(costs);
    areLow_ = areLow;
    removeChildren();
    for (const Condition& cost : shown_) {
        Node& tile = addChild(loadLayout(areLow ? "cost_tile_low" : "cost_tile"));
        tile.setName("row_" + ResourceCellLayer::rowId(cost));
        tile.get<Image>("img_icon").setPicture(DescriptionLT::GetIcon(cost.id));
        tile.get<Label>("lab_count").setText(textOn(cost));
        tile.onTap([&tile, id = cost.id] { GameTipController::show(tile.worldBox().middle(), id); });
    }
    setVisible(!shown_.empty());
}
