#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/city/CityPlaces.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "engine/widget/Button.h"

#include <functional>
#include <map>
#include <string_view>
#include <vector>

struct CityEvent;

// The 45 places of the city by the tags of their blocks, and what stands there. It follows the city's buildings.
class CityBlocks {
public:
    static constexpr int blockNum = 45;
    static constexpr int castleTag = CityPlaces::castleTag;
    static constexpr int cityWallTag = CityPlaces::cityWallTag;
    static constexpr bool isInside(int tag) { return CityPlaces::isInside(tag); }
    static constexpr bool isFixed(int tag) { return CityPlaces::isFixed(tag); }

    struct Block {
        int tag;
        Vec2 place;
        Button* button;
        Image* free;                      // what stands on the empty place
        Image* mark;                      // calls to build there
        BuildingsLayer* layer = nullptr;  // nothing while it's empty
        bool isHeld = false;              // by a monster: nothing can be built here
    };

    CityBlocks(Node& ground, Node& signs, std::function<void(int tag)> tapped, std::function<void()> openWall);

    Block* find(int tag);
    Block* find(ObjectId building);
    Block& at(int tag) { return blocks_.at(tag); }
    void setHeld(int tag, bool isHeld);

    // For a light on one of them alone: what is seen of it (of the wall the part at the gate), and its signs.
    std::vector<Node*> partsOf(const Block& block) const;
    void takeBackSigns(int tag);

    void addNewBuilding(ObjectId building, BuildingsLayer::Shown shown);
    void updateBuildingData(const CityEvent& event);
    void refreshSigns();
    void hideBuildingStatus();
    void setBuildingFired(int firedType);

private:
    void showWalls();
    void showPlots();
    const Block* roofAt(Vec2 point) const;  // a point of the screen
    void tapBehind();
    void showFree(Block& block);

    Node& ground_;
    Node& signs_;
    std::function<void()> openWall_;
    std::map<int, Block> blocks_;
    std::vector<Image*> walls_;
    Node* stones_;  // of the wall, to be touched
    Node* roofs_;   // likewise, where they rise above the places of their buildings
    Vec2 touched_{};
    Listener touches_;
    Listener tapBehind_;
    std::string_view people_;  // whose walls they are
    Listener bFiredHander_;
};
