/*
 * Turns a tile of the map into a PlaceLook and draws that look into a panel. placeLook picks a
 * picture or a figure by the tile's category, then works out the land under it from the gardens
 * nearby. showPlace clears the panel, lays the ground, plants trees and lets standOn put the
 * building or the company there, while standOn alone adds to what the panel already holds. What
 * covers what is set by explicit order numbers: trees stay below 100, a building has 150, a
 * company 174 to 200.
 */
#include "app/views/march/PlaceView.h"

#include "app/config/city/BuildLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/world/Terrain.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Buildings.h"
#include "app/util/DrawnLand.h"
#include "app/util/Figures.h"
#include "engine/effect/Figure.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace {

constexpr float smallPanel = 140;

std::string cityPicture(const BlockData& block)
{
    const CityRecordPtr city = block.GetCityData();
    // Surfaces up to Face_UD go through getCityLook together with the level, and so does a tile
    // without a city record, which counts as surface 0.
    if (city && city->surface() > CityModtype::Face_UD)  // bought
        return BuildLT::GetModelID(30000, city->surface());
    return functionCommon::getCityLook({.surFace = city ? city->surface() : 0, .cityID = {30000, 1}, .cityLv = cityLevel(block)});
}

// Neither wheat nor pines grow in sand.
std::string fieldOn(Terrain::Land land, int block)
{
    std::string picture = fieldPicture(block);
    // Other fields look the same on sand as elsewhere; a farm there becomes map_farm_palms.
    if (land == Terrain::Land::Sand && (picture == "map_farm" || picture == "map_wood"))
        picture += "_palms";
    return picture;
}

// A monster with a trial zone is shown as the first of that zone's troops. Without a zone, or with
// an empty list, its own id names the figure.
int leaderOf(int monster)
{
    const ZoneChapterRow* const zone = WorldMapLT::GetTrialZone(monster);
    return zone && !zone->TroopList.empty() ? zone->TroopList.front().key : monster;
}

PlaceLook standingOn(const BlockData& block)
{
    switch (block.GetBlockCate()) {
    case MapBlockCate::Block_City: return {.picture = cityPicture(block)};
    case MapBlockCate::Block_Resources:
        return {.picture = fieldOn(Terrain::landAt(crossServerMgr().map(), block.GetPoint().x(), block.GetPoint().y()), block.GetBlockID())};
    case MapBlockCate::Block_BeStationed: return {.picture = "map_camp"};
    case MapBlockCate::Block_Monster: return {.figure = std::to_string(leaderOf(block.GetBlockID())), .isForeign = true};
    case MapBlockCate::Block_Throne: return {.picture = "30000_3"};
    case MapBlockCate::Block_ThroneBarracks: return {.picture = "map_barracks"};
    case MapBlockCate::Block_Throne_NPC:
        // isForeign stays false because guardianFigure already ends in _red, and muster would add
        // the suffix a second time.
        return {.figure = guardianFigure, .isStone = block.data().thronedata().status() == ThroneState::RefreshWait};  // beaten, he rests
    default: return {};
    }
}

std::vector<DrawnLand::Garden> gardensAround(const tutorial::MapPointPB& point)
{
    // Rounded up so that no garden that could touch the point is missed: 2.8 gives a reach of 3, a
    // square of 7 by 7 tiles with the point in its middle. Tiles without data are left out.
    const int reach = int(std::ceil(largestGarden));
    std::vector<DrawnLand::Garden> gardens;
    for (int x = point.x() - reach; x <= point.x() + reach; ++x)
        for (int y = point.y() - reach; y <= point.y() + reach; ++y)
            if (const BlockPtr block = worldMapMgr().GetPointData(Tile{point.kingdom(), x, y}))
                gardens.push_back({{float(x), float(y)}, gardenOf(*block)});
    return gardens;
}

void plantTrees(Node& panel, bool arePalms)
{
    struct Tree {
        std::string_view picture;
        float x, y;  // of its foot, as shares of the panel
    };
    constexpr std::array trees{Tree{"map_mixed", 0.08f, 0.62f},  Tree{"map_pine", 0.2f, 0.72f},  Tree{"map_pine2", 0.02f, 0.3f},
                               Tree{"map_leaves", 0.95f, 0.35f}, Tree{"map_pine3", 0.82f, 0.7f}, Tree{"map_mixed2", 0.97f, 0.72f}};
    for (const Tree& tree : trees) {
        Image& image = panel.add<Image>(arePalms ? "map_palms" : tree.picture);
        image.setScale(panel.height() < smallPanel ? 0.6f : 1);
        image.setPosition({panel.width() * tree.x, panel.height() * tree.y});
        // A tree with a lower foot stands nearer and must cover those behind it: y 0.3 gives about
        // 71, y 0.72 about 29.
        image.setOrder(1 + int(100 * (1 - tree.y)));
    }
}

void muster(Node& panel, const PlaceLook& look, float scale)
{
    struct Place {
        float x, y, size;
    };
    // The two at the sides stand 26 higher and at 0.7 of the size, so they seem to be behind. The
    // order 200 - y agrees: 174 for them, 200 for the one in the middle.
    for (const Place place : {Place{-86, 26, 0.7f}, Place{86, 26, 0.7f}, Place{0, 0, 1}}) {
        // The size tells followers from the leader: only places smaller than 1 take look.beside,
        // and they fall back to the leader's figure when it is empty.
        const std::string& kind = place.size < 1 && !look.beside.empty() ? look.beside : look.figure;
        Figure& figure = panel.add<Figure>(kind + (look.isForeign ? "_red" : ""));
        figure.setGrey(look.isStone);
        if (look.exercises && !look.isStone)
            functionCommon::exercise(figure);
        figure.setScale(1.7f * scale * place.size);
        figure.setPosition({panel.width() / 2 + place.x * scale, panel.height() * 0.2f + place.y * scale});
        figure.setOrder(200 - int(place.y));
    }
}

}

std::string_view groundOf(Terrain::Land land)
{
    switch (land) {
    case Terrain::Land::Sand: return "ground_sand";
    case Terrain::Land::Dry: return "ground_dry";
    case Terrain::Land::Mountain: return "ground_hills";
    default: return "ground_grass";
    }
}

std::string fieldPicture(int block)
{
    // The first resource in the list decides, and a key without a case of its own ends as silver.
    const PairList* const total = WorldMapLT::GetTotalResource(block);
    switch (total ? total->front().key : 0) {
    case objectCateID::FOOD: return "map_farm";
    case objectCateID::WOOD: return "map_wood";
    case objectCateID::STONE: return "map_stone";
    case objectCateID::ORE: return "map_ore";
    case objectCateID::GOLD: return "map_gold";
    default: return "map_silver";
    }
}

// A farm is known by the picture fieldPicture gives it, so renaming map_farm there without
// changing it here would take the green land from around farms.
float gardenOf(const BlockData& block)
{
    constexpr float ofFarm = 1.5f;
    const bool isField = block.GetBlockCate() == MapBlockCate::Block_Resources;
    return block.GetBlockCate() == MapBlockCate::Block_City ? largestGarden : isField && fieldPicture(block.GetBlockID()) == "map_farm" ? ofFarm : 0;
}

int cityLevel(const BlockData& block)
{
    if (block.ownerID() == playerMgr().GetPlayerid())
        return functionCommon::getMainCityLv();
    const CityRecordPtr city = block.GetCityData();
    // Without a city record the level is 1, so callers needn't check for one.
    return city ? city->citylv() : 1;
}

PlaceLook placeLook(const BlockData& block)
{
    PlaceLook look = standingOn(block);
    const Vec2 place{float(block.GetPoint().x()), float(block.GetPoint().y())};
    const DrawnLand drawn{crossServerMgr().map()};
    // The land is asked for twice: with gardens for the ground, without them for the trees. A city
    // in the sand can thus have green ground and still stand among palms.
    look.land = drawn.seenAt(place, gardensAround(block.GetPoint()));
    look.hasPalms = drawn.seenAt(place, {}) == Terrain::Land::Sand;
    return look;
}

void showPlace(Node& panel, const PlaceLook& look, float scale)
{
    panel.removeChildren();
    Image& ground = panel.add<Image>(groundOf(look.land));
    ground.setPosition({panel.width() / 2, panel.height() / 2});
    // Only ever enlarged, and by height alone: a ground 100 high gets 1.5 in a panel of 150, but
    // stays at 1 in a panel of 80.
    ground.setScale(std::max(1.0f, panel.height() / ground.height()));
    plantTrees(panel, look.hasPalms);
    standOn(panel, look, scale);
}

void standOn(Node& panel, const PlaceLook& look, float scale)
{
    if (!look.picture.empty()) {
        Image& thing = panel.add<Image>(look.picture);
        // The tighter side decides: a picture of 200 by 200 in a panel of 100 by 140 may have at
        // most 0.96 * 0.5 = 0.48, even if the caller asks for 1.
        const float room = 0.96f * std::min(panel.width() / thing.width(), panel.height() / thing.height());  // castles are large
        thing.setScale(std::min(scale, room));
        // The middle sits at 0.42 of the height unless the picture would then stick out below. In
        // a panel 100 high, one drawn 96 high is raised from 42 to 48.
        thing.setPosition({panel.width() / 2, std::max(panel.height() * 0.42f, thing.height() * std::min(scale, room) / 2)});
        thing.setOrder(150);
    }
    if (!look.figure.empty())
        muster(panel, look, scale);
}
