/*
 * Fills the five cells of a layout from a table of hints and lets a tap lead to a building or a
 * listed screen. An entry's place in the table also picks its node way_N and its text
 * trials_battle_lose N, so entries can't be moved on their own.
 */
#include "app/views/trials/GrowStronger.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Buildings.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <array>
#include <string>
#include <string_view>

namespace {

struct WayToGrow {
    std::string_view picture;
    // 0 marks a way to a screen; such a way counts as open without a look at the city.
    int building;  // to which it leads, else to a screen
    std::string_view screen;
};
constexpr std::array<WayToGrow, 5> ways{{
    {"player_avatar_10003", 0, "HeroNewListView pvp"},  // soldiers fight better for whoever leads them
    {"icon_expedition", Build_Cate::Build_Barrack, {}},
    {"icon_blacksmith", Build_Cate::Build_Smithy, {}},
    {"icon_academy", Build_Cate::Build_Institute, {}},
    {"icon_alliance_help", 0, "BuffShopController"},
}};

bool isOpen(const WayToGrow& way)
{
    // Without a current city, ways to a building are closed.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return way.building == 0 || (city && city->IsBuildingExist(functionCommon::getBuildingType(way.building)));
}

// Whoever he is asked to teach should be one of his own.
std::string pictureOf(const WayToGrow& way)
{
    const auto& heroes = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
    // The first entry is known by its address, so pass a reference into the table: a copy would
    // never match. Without a leader the picture from the table stays.
    return &way != &ways.front() || heroes.empty() ? std::string{way.picture} : DescriptionLT::GetIcon(heroes.front()->GetObjectID());
}

}

GrowStronger::GrowStronger(std::function<void()> makeWay)
{
    setName("ways");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& row = addChild(loadLayout("grow_stronger"));
    for (std::size_t i = 0; i < ways.size(); ++i) {
        Node& cell = row.get("way_" + std::to_string(i + 1));
        cell.get<Image>("img_way").setPicture(pictureOf(ways[i]));
        cell.get<Label>("lab_way").setText(textOf("trials_battle_lose" + std::to_string(i + 1)));
        cell.get("panel_button").setVisible(static_cast<bool>(makeWay));
        // Without makeWay the cells merely inform. The closure copies makeWay, which ends with the
        // constructor, but may refer to the entry, as the table lives as long as the program.
        if (makeWay)
            cell.onTap([makeWay, &way = ways[i]] {
                if (!isOpen(way))  // he reads why, and what he was looking at stays
                    return functionCommon::noBuildPopWindow(way.building);
                makeWay();
                if (way.building)
                    functionCommon::openBuildingLayerByObjID(way.building);
                else
                    functionCommon::openListed(way.screen);
            });
    }
}
