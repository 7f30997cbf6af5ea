/*
 * Answers where an item can be got. If the table of zones lists the item, its zones are shown, in
 * a window or as rows in a caller's column; otherwise the item's category picks another screen.
 * placesOf decides which zones are offered and in what order, and openWayTo decides where a tap
 * leads, so the window, the column and goToGet agree.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/ObjCombineController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/trials/Trials.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/trials/TrialsMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleObjInfoWindow.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

#include <algorithm>

#include <fmt/format.h>

namespace {

bool isOpen(int zone)
{
    return trialsMgr().CheckZoneIsOpen(zone);
}

// Where something can be won in the trials: all zones that are open, the latest first, and the next one.
std::vector<WorldMapLT::ZonePlace> placesOf(int item)
{
    std::vector<WorldMapLT::ZonePlace> places = WorldMapLT::GetGoodsPathList(item);
    // The partition keeps the table's order within both groups, so the reversal puts the open zone
    // listed last in front. Of zones 1 to 5 with 1 to 3 open, the result is 3, 2, 1, 4.
    const auto closed = std::stable_partition(places.begin(), places.end(), [](const auto& place) { return isOpen(place.ZoneID); });
    std::reverse(places.begin(), closed);
    // Here closed points at the first zone that isn't open, which stays. If all are open there is
    // none, and closed + 1 would lie beyond the end.
    if (closed != places.end())
        places.erase(closed + 1, places.end());
    return places;
}

// What isn't open yet is won fight by fight: the map shows the next one.
void openWayTo(int zone)
{
    if (isOpen(zone))
        openZoneWindow(zone);
    else
        functionCommon::openListed("TrialsPVEController");
}

struct Zone {
    int id;
    int chapter;
    NodeRef<WindowBase> window{};  // that shows it, and makes room for it
};

class PveGetEquipPathCell final : public Row {
public:
    PveGetEquipPathCell() : Row("pve_get_equip_path_cell")
    {
        // The handler is set once and reads zone_ when tapped, so a row that gets new data leads
        // to the new zone.
        get<Button>("btn_zone").onTap([this] {
            const auto go = [zone = zone_] {  // the question may outlive this row
                // Rows in a column have no window to close.
                if (zone.window)
                    zone.window->closeWindow();
                openWayTo(zone.id);
            };
            // An open zone is entered at once; for a closed one the player is told first, and go
            // runs only from the button of that tip.
            if (isOpen(zone_.id))
                go();
            else
                ErrHandle::PopupTip({.content = textOf("zone_lock_tip"), .btnTitle = textOf("btn_title_goto"), .callback = go});
        });
    }
    static std::string rowId(const Zone& zone) { return fmt::format("zone_{}", zone.id); }
    void setData(const Zone& zone)
    {
        zone_ = zone;
        const bool isElite = TrialsLogic::GetPVEChapterType(zone.chapter) == PVEZoneType::EliteZone;
        get<Label>("lab_name")
            .setText(textOf(isElite ? "zone_title_elite" : "zone_title", {{"chapter", TrialsLogic::changeZoneIdToChapter(zone.id)},
                                                                          {"zone", TrialsLogic::changeZoneIdToLvel(zone.id)},
                                                                          {"chapterName", DescriptionLT::GetName(zone.id)}}));
        const bool isLast = TrialsLogic::checkChaperIsEnd(zone.id, zone.chapter);
        get<Image>("img_item")
            .setPicture(isOpen(zone.id) ? TrialsLogic::GetChapterButtonIcon(zone.id, zone.chapter, isLast)
                                        : TrialsLogic::GetChapterButtonIconBlack(zone.id, isLast));
        // Text and style are set in both cases, because a row may show an open zone after a closed
        // one.
        auto& below = get<Label>("lab_chapter");
        below.setText(isOpen(zone.id) ? DescriptionLT::GetName(zone.chapter) : textOf("no_vaild_get_path"));
        applyStyle(below, isOpen(zone.id) ? "label.small" : "label.missing");
    }

private:
    Zone zone_{};
};

class PveGetEquipPathLayer final : public WindowBase {
public:
    explicit PveGetEquipPathLayer(int item) : WindowBase(textOf("get_equip_path_tip"), "Medium")
    {
        constexpr float side = 144;
        setThing(std::make_unique<PveEquipCell>(PveEquipCell::Cell{.objectID = {item, 0}}, side), side);
        Node& layout = addToWindow(loadLayout("pve_get_equip_path"));
        layout.get<Label>("lab_name").setText(DescriptionLT::GetName(item));
        layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(item));
        std::vector<Zone> zones;
        for (const auto& [zone, chapter] : placesOf(item))
            zones.push_back({zone, chapter, NodeRef<WindowBase>{*this}});
        constexpr float aboveZones = 150, rowHeight = 84;
        // An empty list still gets the room of one row: three zones need 150 + 3 * 84 = 402, none
        // needs 234.
        fitTo(aboveZones + rowHeight * float(std::max<std::size_t>(zones.size(), 1)));
        layout.get<ListView>("list").show<PveGetEquipPathCell>(std::move(zones));
    }
};

// Four lesser ones make one, and chests bring them; of the least kind there are some to buy.
void showMaterial(int material)
{
    // White is the lowest colour here, so anything above it can be combined from a lesser kind.
    const bool hasLesser = EquipGemLogic::GetColor(material) > Colors::WHITE;
    auto window = std::make_unique<SimpleObjInfoWindow>(ObjectInfoSimpleView::Param{
        .oid = material, .isShowBtn = true, .btnTitle = textOf(hasLesser ? "btn_title_combine" : "btn_title_buy_material")});
    // The reference outlasts the move further down: moving the pointer leaves the window itself
    // where it is.
    window->get<Button>("btn_down").onTap([&shown = *window, material, hasLesser] {
        shown.closeWindow();
        if (hasLesser)
            gNavigationController->pushNew<ObjCombineController>(objectCateID::MATERIAL, EquipGemLT::GetMergeGemCond(material)->front().key);
        else
            buyMaterials();
    });
    functionCommon::addWidgetToCurWindow(std::move(window));
}

const ListedScreens whereToGetScreen{[](ScreenList& list) {
    static constexpr int trialPiece = 1510000;
    list.add<PveGetEquipPathLayer>("PveGetEquipPathLayer", [] { return std::make_unique<PveGetEquipPathLayer>(trialPiece); });
}};

} // namespace

// Zones are asked for before the category, so a material or hero piece that a zone yields shows
// its zones and not the screen of its kind. What fits no case is passed on as a wish for that
// item.
void growthPages::whereToGet(int item)
{
    const int cate = ItemLibClassify::GetCateIDOID(item);
    if (!WorldMapLT::GetGoodsPathList(item).empty())
        openWindow<PveGetEquipPathLayer>(item);
    else if (cate == objectCateID::MATERIAL)
        showMaterial(item);
    else if (cate == objectCateID::HERO_PIECE)
        functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Pub);
    else
        functionCommon::openFor(PropWish{item});
}

// The old rows go first, so calling this again for another item replaces the places instead of
// adding to them.
void growthPages::showPlaces(Node& column, int item)
{
    column.removeChildren();
    for (const auto& [zone, chapter] : placesOf(item)) {
        const Zone place{zone, chapter};
        auto& row = column.add<PveGetEquipPathCell>();
        row.setName("row_" + PveGetEquipPathCell::rowId(place));
        row.setData(place);
    }
}

void growthPages::goToGet(int item)
{
    const auto places = placesOf(item);
    // placesOf keeps at least one zone if the table lists any, so an empty result means that
    // whereToGet will go by the category. Otherwise the front is the latest open zone, or the next
    // closed one if none is open.
    if (places.empty())
        whereToGet(item);
    else
        openWayTo(places.front().ZoneID);
}
