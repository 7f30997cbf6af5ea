#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/city/BuildingsLayer.h"
#include "app/views/city/CityCamera.h"
#include "app/views/city/CityHost.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"

#include <array>
#include <map>

struct CityEvent;

// The player's own city: one large ground with a block for every place, what stands there, and the life between.
class MainCityLayer final : public Node {
public:
    static constexpr int blockNum = 45;
    static constexpr int cityWallTag = 1027;
    static constexpr int castleTag = 1014;
    static constexpr int prayTag = 1024;
    static constexpr bool isInside(int tag) { return tag < 2000; }

    explicit MainCityLayer(CityHost& host);

    ScrollView* scroll_ground = nullptr;

    void btnGroundCheck(int tag);
    void openNormalBuilding(int tag);

private:
    struct Block {
        Button* button = nullptr;
        Image* free = nullptr;            // marks the empty place
        BuildingsLayer* layer = nullptr;  // nothing while it's empty
    };

    void onEnter() override;
    void onExit() override;

    void initWidget();
    void initCity();
    void addNewBuilding(ObjectId building, BuildingsLayer::Shown shown);
    void updateBuildingData(const CityEvent& event);
    void refreshSigns();
    Block* blockOf(ObjectId building);

    CityHost& mainLayer_;
    Node* ground_ = nullptr;  // everything that stands in the city, sorted by its foot
    Node* signs_ = nullptr;   // over all roofs
    std::map<int, Block> buildingData_;  // by block tag
    std::unique_ptr<CityCamera> camera_;
    Listener timerKey_;       // one delayed opening at a time
};
