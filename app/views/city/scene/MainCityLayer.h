#pragma once

#include "app/views/city/scene/CityBlocks.h"
#include "app/views/city/scene/CityCamera.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/city/scene/CityLamp.h"
#include "app/views/city/scene/CityLife.h"
#include "engine/widget/ScrollView.h"

#include <functional>
#include <memory>

class BuildingItem;
class CityJumps;
class CityMonsters;
class CityProps;
class CityWeather;
class ReconstructionLayer;

// The player's own city: one large ground with its places, the life between them, the camera over it, and what a touch
// opens. Its parts have classes of their own.
class MainCityLayer final : public Node {
public:
    explicit MainCityLayer(CityHost& host);
    ~MainCityLayer() override;

    ScrollView* scroll_ground = nullptr;

    void btnGroundCheck(int tag);      // a touch of the block
    void openNormalBuilding(int tag);  // what the building there has to offer

    // The opening film plays here.
    void setCityState();
    void setBuildingFired(int firedType = 1) { blocks_->setBuildingFired(firedType); }  // one wave after the other
    void moveToPos(Vec2 percent, Seconds time) { camera_->moveToPos(percent, time); }
    void addSoldierDeadMovie() { life_->addSoldierDeadMovie(); }
    void showDargon(const CityLife::Flight& flight) { life_->showDargon(flight); }

    // For the parts of the city.
    CityHost& host() { return mainLayer_; }
    Node& ground() { return *ground_; }  // everything stands here side by side, sorted by its foot
    CityBlocks& blocks() { return *blocks_; }
    CityCamera& camera() { return *camera_; }
    CityMonsters& monsters() { return *monsters_; }
    void setPosTag(int tag) { delayOpenPosTag_ = tag; }          // the camera returns there after a close look
    void setWantedBuilding(int kind) { task_buildID_ = kind; }  // of a task; the next list of new buildings shows it

private:
    void onEnter() override;
    void onExit() override;
    void initWidget();
    void initCity();
    void listenForEvents();
    void recordLocation();
    void hearLifeIn(Duration time);

    void openSoon(std::function<void()> open);
    void showGlow(const CityBlocks::Block& block);
    void delayBlockCheck();
    void openRing(const BuildingItem& building);
    void placeRing();

    CityHost& mainLayer_;
    Node* ground_ = nullptr;
    Node* signs_ = nullptr;  // over all roofs
    CityWeather* weather_ = nullptr;
    std::unique_ptr<CityBlocks> blocks_;
    std::unique_ptr<CityCamera> camera_;
    std::unique_ptr<CityLife> life_;
    std::unique_ptr<CityProps> props_;
    std::unique_ptr<CityMonsters> monsters_;
    std::unique_ptr<CityJumps> jumps_;

    int delayOpenPosTag_ = 0;  // the block touched or shown last
    int task_buildID_ = 0;
    Listener timerKey_;        // one delayed opening at a time
    Listener lateBuildings_;
    Listener nextSound_;
    NodeRef<> glow_;  // on the empty block touched last
    NodeRef<ReconstructionLayer> ring_;
    Vec2 ringPlace_;  // on the ground
    float roof_ = 0;  // above that
    NodeRef<CityLamp> lamp_;
};
