/*
 * Leads the player to a source for an item. whereToGet() first asks the world map for zones that
 * yield it and opens a window listing them; otherwise the item's category decides between the page
 * for combining, the pub and a general wish. In the window, a tap on a zone closes the list and
 * opens that zone.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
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
#include "app/logic/general/ItemLibClassify.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

#include <fmt/format.h>

namespace {

// The zones of the trials where something can be won.
class PveGetEquipPathLayer final : public WindowBase {
public:
    // The cell gets a PrivateID of 0, as it stands for a kind of item and not for a piece that
    // someone owns.
    explicit PveGetEquipPathLayer(int item) : WindowBase(textOf("get_equip_path_tip"), "Medium")
    {
        constexpr float side = 96;
        Node& layout = addToWindow(loadLayout("pve_get_equip_path"));
        layout.get("place")
            .add<PveEquipCell>(PveEquipCell::Cell{.objectID = {item, 0}}, side)
            .setPlacement({.middleX = true, .middleY = true});
        layout.get<Label>("lab_name").setText(DescriptionLT::GetName(item));
        layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(item));
        std::vector<Zone> zones;
        for (const auto& [zone, chapter] : WorldMapLT::GetGoodsPathList(item))
            zones.push_back({zone, chapter, this});
        layout.get<ListView>("list").show<ZoneRow>(std::move(zones));
    }

private:
    // Carries a pointer to the window so that a row can close it. The window does not belong to
    // the row: the list with its rows sits inside it.
    struct Zone {
        int id;
        int chapter;
        PveGetEquipPathLayer* window;
    };
    class ZoneRow final : public Row {
    public:
        ZoneRow() : Row("pve_get_equip_path_cell")
        {
            // The zone is read at the tap, so the row acts on whatever setData() gave it last. Its
            // id is copied before closing, because the row goes with the window and zone_ must not
            // be read after that.
            get<Button>("btn_zone").onTap([this] {
                const int zone = zone_.id;
                zone_.window->closeWindow();
                openZoneWindow(zone);
            });
        }
        static std::string rowId(const Zone& zone) { return fmt::format("zone_{}", zone.id); }
        void setData(const Zone& zone)
        {
            zone_ = zone;
            get<Label>("lab_name").setText(DescriptionLT::GetName(zone.id));
            get<Label>("lab_chapter").setText(DescriptionLT::GetName(zone.chapter));
        }

    private:
        Zone zone_{};
    };
};

const ListedScreens windows{[](ScreenList& list) {
    // It is static because make_unique takes it by reference: a plain local constant would have to
    // be captured by the inner lambda.
    static constexpr int trialPiece = 1510000;
    list.add<PveGetEquipPathLayer>("PveGetEquipPathLayer", [] { return std::make_unique<PveGetEquipPathLayer>(trialPiece); });
}};

} // namespace

void growthPages::whereToGet(int item)
{
    // The order matters: a material that can be won in a zone shows the zones, and reaches the
    // page for combining only when there are none.
    const int cate = ItemLibClassify::GetCateIDOID(item);
    if (!WorldMapLT::GetGoodsPathList(item).empty())
        functionCommon::addWidgetToCurWindow(std::make_unique<PveGetEquipPathLayer>(item));
    else if (cate == objectCateID::MATERIAL)  // four lesser ones make one, and chests bring them
        gNavigationController->pushNew<ObjCombineController>(cate);
    else if (cate == objectCateID::HERO_PIECE)
        functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Pub);
    else
        functionCommon::openFor(PropWish{item});
}
