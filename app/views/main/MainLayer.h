#pragma once

#include "app/controllers/base/MainView.h"
#include "app/controllers/base/UIViewController.h"
#include "app/models/main/MainNews.h"
#include "app/views/city/scene/CityHost.h"
#include "app/views/main/MainPopups.h"
#include "app/views/main/WorldMapView.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

class AllTimeQueueView;
class MainBottomLayer;
class MainCityLayer;
class MainHeaderLayer;
class ResourceBarLayer;
class SideButtons;

// The main screen: the city or the world map, the bars around it, and over them the stack of screens. There is a new one
// whenever the main scene begins; gNavigationController goes on from one to the next.
class MainLayer final : public Node, public CityHost, public MainView {
public:
    MainLayer();

    // Opens a screen on an emptied stack. By name it must be listed; one that is open stays as it is, and none opens
    // during a change between city and map.
    void initNavigationController(std::string_view screen) override;
    void initNavigationController(engine::NodePtr<UIViewController> screen) override { open(std::move(screen), {}); }
    template <class Screen, class Deleter>
    void initNavigationController(std::unique_ptr<Screen, Deleter> screen, std::string key = {})
    {
        open(std::move(screen), std::move(key));
    }
    void popUp(std::function<NodePtr<>()> make) override { popups_.queue().add(std::move(make)); }
    void popToRootScene();

    int GetMainViewType() const;  // MainCityViewType
    bool isWorldMap() const override;
    bool isInView(const Tile& tile) const override;
    Node* overCity() override { return overCity_; }
    void EnterMainHome() override;
    void enterWorldMap() override { enterWorldMap(std::nullopt); }
    void enterWorldMap(const std::optional<tutorial::MapPointPB>& tile);
    void enterCopyMap(const std::optional<tutorial::MapPointPB>& tile = std::nullopt);  // one of the small lands
    void enterMainCity();
    void gotoWorldMapPos(const tutorial::MapPointPB& tile) override;
    void gotoArmyPos(std::int64_t queueID) override;
    void setPosLabel(int x, int y);
    void hideToolbar();
    void showToolbar();
    void checkWorldHide();

    void btnTrialsCallback() override;
    void setCovered(bool isCovered, bool showsLand) override;
    Node* gainTarget(const Gain& gain) const override;
    void updateTreasureData();
    void openTreasure();
    bool addRechargeWindow();  // false: there is no offer
    void HelpCallbackLoginOut();
    void LoginOut();
    void popTipGuest();

    MainBottomLayer* layerBottom = nullptr;
    Node* layerHeader = nullptr;
    Node* mapLayer = nullptr;  // what scrolls now: the city or the map
    WorldMapPosition* layerPos = nullptr;  // nothing until the map was shown
    ResourceBarLayer* resourceBar = nullptr;
    RecommendedTaskView* empireCell = nullptr;
    Button* backButton = nullptr;  // home, from anywhere on the map; the map shows it and turns its crown
    Node* crown = nullptr;

private:
    void open(NodePtr<UIViewController> screen, std::string key);
    void enterMap(const WorldMapWish& wish);
    void takeOverCloud();
    void requestAtOnce();
    void requestData();
    void beginDay();
    void delayLoadCity();
    void addNavigation();
    void addPlayerInfo();
    void openFireworks();

    void showCityHeader();
    void placeBars();
    void showLand();
    void layLandOut();
    void addBackButton();
    void slideToolbar(float hidden);
    void onExit() override;
    void onCleanup() override;

    const std::optional<BattleReturn> battleReturn_;  // then nothing is asked for again, unless it is another day
    MainPopups popups_;
    Node* city_ = nullptr;  // the ground between the bars
    NodePtr<> restingCity_;  // out of the tree while the map is shown, so that nothing moves in it
    MainCityLayer* layerMainCity = nullptr;
    WorldMapView* layerWorldMap = nullptr;
    WorldMapHeader* mapHeader_ = nullptr;
    MainHeaderLayer* cityHeader_ = nullptr;
    Node* overCity_ = nullptr;  // what stands on the city or the map itself, and only there
    Node* news_ = nullptr;      // runs over the line of the chat
    bool isLandHidden_ = false;  // below a page
    Listener resized_;
    AllTimeQueueView* timeQueueLayer = nullptr;
    SideButtons* sideButtons_ = nullptr;
    NodeRef<> treasure_;
    Listener laterTreasure_;
    float toolbarHidden_ = 0;  // 0 to 1
    ActionHandle toolbar_;
    Listener requestSchedule_;
    Listener delayedLoad_;
    Listener fireworks_;
};

inline MainLayer* gMainLayer = nullptr;  // none outside of the main scene
