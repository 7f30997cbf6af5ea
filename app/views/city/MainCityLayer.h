#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/city/BuildingsLayer.h"
#include "app/views/city/CityCamera.h"
#include "app/views/city/CityHost.h"
#include "app/views/city/CityLife.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

class CityMonsters;
class CityProps;
class CityWallLayer;
class CityWeather;
struct CityEvent;
struct event_build_preview;
struct event_city_move_to_buildpos;
struct event_guide;

// The player's own city: one large ground with a block for every place, what stands there, and the life between.
class MainCityLayer final : public Node {
public:
    static constexpr int blockNum = 45;
    static constexpr int cityWallTag = 1027;
    static constexpr int castleTag = 1014;
    static constexpr int prayTag = 1024;
    static constexpr bool isInside(int tag) { return tag < 2000; }

    explicit MainCityLayer(CityHost& host);
    ~MainCityLayer() override;

    ScrollView* scroll_ground = nullptr;

    void addEffect();  // weather
    void removeEffect();

    void setCityState();
    void setBuildingFired(int firedType = 1);  // houses catch fire, one wave after the other
    void moveToPos(Vec2 percent, Seconds time) { camera_->moveToPos(percent, time); }
    void addSoldierDeadMovie() { life_->addSoldierDeadMovie(); }
    void showDargon(const CityLife::Flight& flight) { life_->showDargon(flight); }

    // For what belongs to the city.
    CityHost& host() { return mainLayer_; }
    CityCamera& camera() { return *camera_; }
    Node& ground() { return *ground_; }
    void setHeld(int tag, bool isHeld);  // by a monster: nothing can be built there
    void openWall();
    const std::vector<Image*>& walls() const { return walls_; }

private:
    struct Block {
        Button* button = nullptr;
        Image* free = nullptr;            // marks the empty place
        BuildingsLayer* layer = nullptr;  // nothing while it's empty
        bool isHeld = false;
        Vec2 place{};
    };

    void onEnter() override;
    void onExit() override;
    void initWidget();
    void initCity();
    void listenForEvents();
    void addGuide();
    void guideHasCome(const event_guide& event);

    void addNewBuilding(ObjectId building, BuildingsLayer::Shown shown);
    void updateBuildingData(const CityEvent& event);
    void refreshSigns();
    void showWalls();
    void showFree(Block& block);
    Block* blockOf(ObjectId building);
    int tagOfButton(int number) const;

    void openSoon(std::function<void()> open);
    void btnGroundCheck(int tag);
    void delayBlockCheck();
    void openNormalBuilding();
    void openRing(const BuildingItem& building);
    void showWhyLocked(const BuildingItem& building);
    int ifCanRebuild(const BuildingItem& building) const;

    void mapMoveToTag(int tag);
    void mapMoveToEmptyBlock(bool isInside, int kind);
    int emptyBlock(bool isInside, int kind) const;  // 0: none
    void mapMoveToBuildBlock(const event_city_move_to_buildpos& event);
    void mapMoveToReBuildBlock(ObjectId building);
    void mapMoveToRightPos(bool isWall, std::optional<Vec2> point);
    void pointAt(Node& target);
    void previewBuildFun(const event_build_preview& event);
    void cancelPreviewFun();

    CityHost& mainLayer_;
    Node* ground_ = nullptr;  // everything that stands in the city, sorted by its foot
    Node* signs_ = nullptr;   // over all roofs
    std::map<int, Block> buildingData_;  // by block tag
    std::vector<Image*> walls_;
    int race_ = -1;  // whose walls they are
    std::unique_ptr<CityCamera> camera_;
    std::unique_ptr<CityLife> life_;
    std::unique_ptr<CityProps> props_;
    std::unique_ptr<CityMonsters> monsters_;
    CityWeather* weather_ = nullptr;

    int delayOpenPosTag_ = 0;  // the block touched or shown last
    int task_buildID_ = 0;     // the kind that a task wants to be built
    bool isNeedGuideArmy_ = false;
    Listener timerKey_;        // one delayed opening at a time
    Listener bFiredHander_;
    Listener lateBuildings_;
    NodeRef<> glow_;             // on the empty block touched last
    NodeRef<> reconstructionLayer_;
    NodeRef<> guideHand_;
    NodeRef<BuildingsLayer> preview_;
    BuildingsLayer* hidden_ = nullptr;  // stands where something else is previewed
};
