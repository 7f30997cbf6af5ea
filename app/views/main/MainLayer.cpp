/*
 * Builds the main screen and changes it between the city and the world map. The constructor makes
 * what is needed at once; delayLoadCity adds the other bars and the navigation and, after a battle
 * on the map, leads back there. enterMap and enterMainCity mirror each other: both replace the
 * header and point mapLayer at the land in use, while the city is never destroyed but waits in
 * restingCity_. The bottom bar holds the view type that isWorldMap asks for, so it has to change
 * before the bars are placed. The navigation controller outlives this screen and is handed from
 * one main screen to the next.
 */
#include "app/views/main/MainLayer.h"

#include "app/component/Guide.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/world/CopyMap.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/chat/AnnouncementPopLayer.h"
#include "app/views/chat/KingPopLayer.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "app/views/guide/GuidePlayer.h"
#include "app/views/main/AllTimeQueueView.h"
#include "app/views/main/MainBottomLayer.h"
#include "app/views/main/MainHeaderLayer.h"
#include "app/views/main/PhoneServices.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/main/SideButtons.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/base/Log.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace {

constexpr auto stepTime = 100ms;
constexpr auto delayOfLoad = 300ms;
constexpr float headerHeight = 108;
constexpr float resourceBarHeight = 42;
constexpr float bottomHeight = 152;
constexpr float margin = 8;
constexpr auto slideTime = 1s;
// The bar slides 34 further than the 152 that the city leaves free for it. The position label,
// which stands at 152, moves down by 136 and stops 16 above the lower edge.
constexpr float bottomSlide = 186;
constexpr float positionSlide = 136;

const app::SceneLayer mainLayer{"MainScene", [] { return std::make_unique<MainLayer>(); }};

// As long as somebody does, the map doesn't rest: he must be seen to arrive.
bool isAnybodyMarching()
{
    return std::ranges::any_of(worldMapMgr().mapdata(), [](const auto& known) {
        return !known.second->GetOutArmyList().empty() || !known.second->GetArriveArmyList().empty();
    });
}

} // namespace

// The battle's return is taken out of mainNews, so the next main screen doesn't act on it again.
// popups_ reads battleReturn_, which therefore has to be declared before it in the class.
MainLayer::MainLayer() : battleReturn_(std::exchange(mainNews().battleReturn, {})), popups_(battleReturn_.has_value())
{
    setName("main");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    sunmove = true;
    GuidePlayer::start();
    auto& cloud = addChild(std::make_unique<NewCloudLayer>(), MainLayerOrder::Main_OpeningCloud);
    takeOverCloud();
    requestAtOnce();

    // The bottom bar comes before the other parts because isWorldMap gets its answer from it, and
    // placeBars depends on that.
    layerBottom = &addChild(std::make_unique<MainBottomLayer>(*this), MainLayerOrder::Main_Bottom);
    showCityHeader();
    keep(screen().resized().connect([this] { layLandOut(); }));  // before the city hears of it
    city_ = &addChild(std::make_unique<Node>(), MainLayerOrder::Main_City);
    city_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = bottomHeight});
    layerMainCity = &city_->add<MainCityLayer>(*this);
    mapLayer = layerMainCity;
    overCity_ = &addChild(std::make_unique<Node>(), MainLayerOrder::Main_TimeQueue);
    overCity_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});

    // The side buttons are hidden while the guide teaches, so its events place the bars anew.
    keep(gViewEvent.addEventListener<event_guide>([this] { placeBars(); }));
    keep(gViewEvent.addEventListener<event_fireworks>([this] { openFireworks(); }));
    // news_ is set in delayLoadCity; a text that comes earlier is passed over.
    keep(gViewEvent.addEventListener<event_marquee>([this](const event_marquee& text) {
        if (news_)
            AnnouncementPopLayer::setInsertPopLayer(*news_, text);
    }));
    keep(gViewEvent.addEventListener<event_king_enter>(KingPopLayer::Kingenter));
    keep(gViewEvent.addEventListener<event_mian_city_up>([] {
        functionCommon::sendWappierInAppAction("LEVELCOMPLETE");
        functionCommon::YarpSDKUpdateGameRoleData();
    }));
    // After a battle, or before this guide step is finished, the rest is built right here.
    // Otherwise resourceBar, timeQueueLayer and sideButtons_ stay null for the first 300 ms, which
    // is why the methods below test them.
    if (battleReturn_ || !guide().GuideIsFinish(guideID::op_Taskbar))
        delayLoadCity();
    else
        delayedLoad_ = scheduler().after(delayOfLoad, [this] { delayLoadCity(); });
    cloud.whenEntered([&cloud] { cloud.stop(); });
    letRest(*this, [this] { return !isWorldMap() || !isAnybodyMarching(); });
}

// A battle ends behind clouds, which part over the main screen.
void MainLayer::takeOverCloud()
{
    if (CloudLayer* const cloud = battleReturn_ ? CloudLayer::getCloudLayer() : nullptr)
        addChild(cloud->detach(), MainLayerOrder::Main_InheritedCloud);
}

// Sends what doesn't wait for delayLoadCity. beginDay calls requestData itself, so the two
// branches at the end exclude each other; after a battle on the same day neither runs.
void MainLayer::requestAtOnce()
{
    auto& player = playerMgr();
    player.sendDeviceType();
    player.SetToken();
    addPlayerInfo();
    if (Launcher::channel == Launcher::PlatformType::kiv2_brisaplay_arb_google)
        keep(scheduler().every(90min, [] { dataAnalysisMgr().refreshBrisaToken(); }));
    keep(gViewEvent.addEventListener<event_new_day>([this] { beginDay(); }));
    // Also one that has begun during a battle, or between the login and now: a world that has rested for long catches up.
    if (mainNews().isNewDay)
        beginDay();
    else if (!battleReturn_)
        requestData();
}

void MainLayer::requestData()
{
    // The step is raised before it is compared, so the first tick sends the step after Always, and
    // the others follow 100 ms apart. Always itself is sent by delayLoadCity. One more tick after
    // Last closes the round.
    requestSchedule_ = scheduler().every(stepTime, [this, step = int{StartStep::Always}]() mutable {
        if (++step <= StartStep::Last)
            return StartRequest::sendAll(step);
        // The mark falls only when the last step is out. If this screen goes before that, the next
        // one finds it still set and begins the day again.
        mainNews().isNewDay = false;
        requestSchedule_.end();
        // isWhole lives in mainNews and stays true, so later rounds, also those of another main
        // screen, don't announce the city again.
        if (!std::exchange(mainNews().isWhole, true))
            gViewEvent.dispatchEvent(event_city_known{});
    });
}

// A new day is a new login. Screens show what is known until the answers come.
void MainLayer::beginDay()
{
    dataLoadMgr().askAgain();
    gModuleMgr.RequestMainSceneData();
    requestData();
}

void MainLayer::delayLoadCity()
{
    resourceBar = &addChild(std::make_unique<ResourceBarLayer>(this), MainLayerOrder::Main_ResourceBar);
    // The node belongs to the bottom bar and is only borrowed here.
    news_ = &layerBottom->get("news");
    timeQueueLayer = &overCity_->add<AllTimeQueueView>();
    sideButtons_ = &overCity_->add<SideButtons>(*this);
    // The maker may give nothing, and then empireCell stays null.
    if (auto task = MakerOf<RecommendedTaskWish, RecommendedTaskView>::make({}))
        empireCell = &overCity_->addChild(std::move(task));
    placeBars();
    addNavigation();
    // From here on others find this screen through the global pointer; its bars and navigation
    // exist by now.
    gMainLayer = this;

    popups_.listenForGreeting();
    playerMgr().RequestDailyLoginData();
    dataAnalysisMgr().AfterLogin();
    // This is the step that requestData leaves out. Sent from here, it also goes out after a
    // battle, when the other steps don't.
    StartRequest::sendAll(StartStep::Always);
    HelpCallbackLoginOut();
    functionCommon::YarpSDKUpdateGameRoleData();
    if (popups_.castleLevel() == 1)
        functionCommon::YarpSDKUpdateGameRoleData(true);

    if (!battleReturn_)
        return;
    toDoMgr().tipTag = false;
    // The view type has to be the map's before enterWorldMap, whose placeBars would otherwise
    // arrange the bars for the city.
    if (battleReturn_->isOnWorldMap) {
        layerBottom->showAsOnMap();
        enterWorldMap(battleReturn_->tile);
    }
    // The clouds part last, when the city or the map already stands behind them.
    CloudLayer::hide();
}

void MainLayer::addNavigation()
{
    UINavigationController::start();
    gNavigationController->detachFromScene();  // it may still stand in the main screen that is about to go
    // Set before the old main screen leaves: its onExit lets go of the controller only if this
    // pointer still names that screen.
    gNavigationController->mainLayer = this;
    Node& host = addChild(std::make_unique<Node>(), MainLayerOrder::Main_Navigation);
    host.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    gNavigationController->refreshParent(host);
    gNavigationController->refreshView();
}

// The channel wants to know who plays. What the game doesn't have, such as a profession, stays empty.
void MainLayer::addPlayerInfo()
{
    const auto& player = playerMgr();
    const auto& servers = serverMgr();
    const ServerPtr server = servers.GetServerInfoByID(servers.GetCurrentServerID());
    // The receiver gets bare strings, so the order carries the meaning. The castle counts as level
    // 1 at least, and an unknown server gives an empty name.
    std::vector<std::string> values{
        std::to_string(player.GetGoodsCount(objectCateID::GOLD)),
        std::to_string(player.GetPlayerid()),
        std::to_string(std::max(cityMgr().GetBuildCastleLv(), 1)),
        player.GetName(),
        otherMgr().GetAllianceNameWithSign(),
        server ? server->Name : std::string(),
        std::to_string(servers.GetCurrentServerID()),
        std::to_string(player.GetGoodsCount(objectCateID::VIP_LV))};
    // Eight values are known; the nine added here are empty strings.
    values.resize(17);
    nativeLogin().SDKupdateRoleInfo(values);
}

void MainLayer::HelpCallbackLoginOut()
{
    if (nativeLogin().IsGuest() && popups_.castleLevel() >= CastleLevel::asksForAccount)
        popTipGuest();
}

// What is lost with the device grows with the castle.
void MainLayer::popTipGuest()
{
    // The window is made when its turn in the queue comes, not now. The function holds this
    // screen's pointer, so onCleanup has to empty the queue.
    popups_.queue().add(
        [this]() -> NodePtr<> {
            return std::make_unique<SimpleWindow>(SimpleWindow::Param{
                .title = textOf("tip_default_title"),
                .content = textOf("user_bind_content"),
                .lBtnTitle = textOf("user_bind_now"),
                .lBtnCallback = [this] { LoginOut(); },
                .rBtnTitle = textOf("user_bind_next")});
        },
        SceneOrder::Order_Window);
}

void MainLayer::LoginOut()
{
    nativeLogin().SDKLogout();
}

// Several that are set off at once make one show.
void MainLayer::openFireworks()
{
    fireworks_ = scheduler().after(1s, [this] { playEffect(*this, "Firework").setOrder(100); });
}

void MainLayer::initNavigationController(std::string_view screen)
{
    // A screen that is already open isn't opened twice, and nothing opens while the back key tag
    // is set.
    if (functionCommon::getLayerIsOpend(screen) || playerMgr().getBackKeyTag())
        return;
    // Whatever is open closes first, so the new screen stands directly over the main one. open()
    // below pushes onto the existing stack instead.
    functionCommon::popToMain();
    functionCommon::openListed(screen);
}

void MainLayer::open(NodePtr<UIViewController> screen, std::string key)
{
    // The controller comes with addNavigation. Before that the screen can't be shown, and it is
    // destroyed with the argument.
    if (!gNavigationController)
        return logError("gNavigationController  layer is nil!!!!");
    gNavigationController->pushViewController(std::move(screen), true, std::move(key));
}

void MainLayer::popToRootScene()
{
    functionCommon::popToMain();
}

int MainLayer::GetMainViewType() const
{
    return layerBottom->viewType();
}

bool MainLayer::isWorldMap() const
{
    return GetMainViewType() == MainCityViewType::kViewMap;
}

bool MainLayer::isInView(const Tile& tile) const
{
    // A tile on a map that is hidden behind a screen doesn't count as in view.
    return layerWorldMap && !isLandHidden_ && layerWorldMap->isInView(tile);
}

void MainLayer::EnterMainHome()
{
    layerBottom->EnterMainHome();
}

void MainLayer::btnTrialsCallback()
{
    layerBottom->btnTrialsCallback();
}

void MainLayer::showCityHeader()
{
    cityHeader_ = &addChild(std::make_unique<MainHeaderLayer>(*this), MainLayerOrder::Main_CityHeader);
    layerHeader = cityHeader_;
}

// The map has no header at the upper edge: the bars below it move up.
void MainLayer::placeBars()
{
    // In the city the resource bar starts at 108 and the queue at 108 + 42 + 12 = 162; on the map
    // they start at 0 and 54. The side buttons keep 162, since they are seen in the city only.
    const float top = isWorldMap() ? 0 : headerHeight;
    const float below = top + resourceBarHeight + 12;
    if (resourceBar)
        resourceBar->setPlacement({.left = 0, .right = 0, .top = top});
    if (timeQueueLayer)
        timeQueueLayer->setPlacement({.left = margin, .top = below});
    if (sideButtons_) {
        sideButtons_->setPlacement({.right = 10, .top = headerHeight + resourceBarHeight + 12});
        sideButtons_->setVisible(!isWorldMap() && !guide().isTeaching());  // the map has its own there
        sideButtons_->refresh();
    }
    if (empireCell)
        empireCell->setVisible(!isWorldMap());
}

void MainLayer::enterWorldMap(const std::optional<tutorial::MapPointPB>& tile)
{
    enterMap({.mainLayer = *this, .tile = tile});
}

void MainLayer::enterCopyMap(const std::optional<tutorial::MapPointPB>& tile)
{
    // Static, so the generator is seeded once and goes on from visit to visit. The land is drawn
    // from 1 to CopyMap::lands, both included.
    static std::mt19937 chance{std::random_device{}()};
    enterMap({.mainLayer = *this, .tile = tile, .copyMap = std::uniform_int_distribution{1, CopyMap::lands}(chance)});
}

// Also replaces a map that is already shown, as when the player goes from the world to a copy map.
// Each part is therefore removed or reused before a new one is added.
void MainLayer::enterMap(const WorldMapWish& wish)
{
    if (layerWorldMap)
        layerWorldMap->remove();
    layerWorldMap = &addChild(MakerOf<WorldMapWish, WorldMapView>::make(wish), MainLayerOrder::Main_WorldMap);
    mapLayer = layerWorldMap;
    // On a change from map to map the city already rests; detaching it again would overwrite the
    // pointer that owns it. city_ and layerMainCity stay valid meanwhile, because restingCity_
    // keeps the nodes alive.
    if (!restingCity_)
        restingCity_ = city_->detach();
    if (cityHeader_)
        std::exchange(cityHeader_, nullptr)->remove();
    if (mapHeader_)
        std::exchange(mapHeader_, nullptr)->remove();
    layerHeader = mapHeader_ = &addChild(MakerOf<WorldMapHeaderWish, WorldMapHeader>::make({*this}), MainLayerOrder::Main_MapHeader);
    // The position label is made on the first visit and merely hidden in the city; the header and
    // the back button are made anew each time.
    if (!layerPos)
        layerPos = &addChild(MakerOf<WorldMapPositionWish, WorldMapPosition>::make({*this}), MainLayerOrder::Main_TimeQueue);
    layerPos->setVisible(true);
    addBackButton();
    placeBars();
    layLandOut();
}

void MainLayer::addBackButton()
{
    if (backButton)
        backButton->remove();
    backButton = &addChild(std::make_unique<Button>("button_slate_small"), MainLayerOrder::Main_TimeQueue);
    backButton->setName("btn_back_home");
    backButton->setSize({60, 56});
    backButton->setVisible(false);
    crown = &backButton->addChild(loadLayout("home_arrow")).get("crown");
    // layerWorldMap isn't tested here: enterMainCity removes the button together with the map, so
    // one doesn't outlast the other.
    backButton->onTap([this] {
        backButton->setVisible(false);
        layerWorldMap->jumpToHome();
        if (const CityItem* const city = cityMgr().GetCurrentCityItem())
            setPosLabel(city->mapBlock().posinfo().x(), city->mapBlock().posinfo().y());
    });
}

void MainLayer::enterMainCity()
{
    // The city's header is removed too, if there is one, because showCityHeader below adds a new
    // one and would leave two.
    for (Node* const part : std::initializer_list<Node*>{layerWorldMap, mapHeader_, backButton, cityHeader_})
        if (part)
            part->remove();
    layerWorldMap = nullptr;
    mapHeader_ = nullptr;
    backButton = nullptr;
    crown = nullptr;
    mapLayer = layerMainCity;
    // Empty if the player never left the city. Moving it out leaves null, which tells the next
    // enterMap to detach the city again.
    if (restingCity_)
        addChild(std::move(restingCity_), MainLayerOrder::Main_City);
    if (layerPos)
        layerPos->setVisible(false);
    showCityHeader();
    // Reads the view type from the bottom bar, which must already be the city's at this point.
    placeBars();
    // The new header starts out visible; this hides it again if a screen covers the land.
    showLand();
}

void MainLayer::gotoWorldMapPos(const tutorial::MapPointPB& tile)
{
    // Kingdom 0 stands for a tile without one and is taken as the player's own.
    if (tile.kingdom() != 0 && tile.kingdom() != playerMgr().GetKingdom())
        return;  // nobody can look into another kingdom
    // From the city the bottom bar makes the change and takes the tile along; the jump below is
    // for a map that is already there.
    if (!isWorldMap())
        return layerBottom->btnHomeCallback(nullptr, tile);
    popToRootScene();
    if (layerWorldMap)
        layerWorldMap->jumpToTilePos(tile);
}

void MainLayer::gotoArmyPos(std::int64_t queueID)
{
    if (layerWorldMap)
        layerWorldMap->gotoArmyPos(queueID);
    else
        logInfo("march {} can be seen on the map only", queueID);
}

void MainLayer::setPosLabel(int x, int y)
{
    if (!layerPos)
        return;
    tutorial::MapPointPB tile;
    tile.set_kingdom(playerMgr().GetKingdom());
    tile.set_x(x);
    tile.set_y(y);
    layerPos->setPos(tile);
}

void MainLayer::hideToolbar()
{
    slideToolbar(1);
}

void MainLayer::showToolbar()
{
    slideToolbar(0);
}

// 0 is fully shown and 1 fully hidden. The slide starts from where the last one stopped: turned
// back at 0.4, it is at 0.2 halfway, with the bar at -186 * 0.2 = -37.2 and the label at 152 -
// 27.2 = 124.8.
void MainLayer::slideToolbar(float hidden)
{
    // Two slides at once would both write toolbarHidden_ and pull the bars to and fro.
    toolbar_.stop();
    toolbar_ = animate(slideTime, [this, from = toolbarHidden_, hidden](float part) {
        toolbarHidden_ = from + (hidden - from) * part;
        layerBottom->setPlacement({.left = 0, .right = 0, .bottom = -bottomSlide * toolbarHidden_});
        if (layerPos)
            layerPos->setPlacement({.left = 0, .right = 0, .bottom = bottomHeight - positionSlide * toolbarHidden_});
    });
}

void MainLayer::checkWorldHide()
{
    if (mapHeader_)
        mapHeader_->checkWorldHide();
}

// The queue, the side buttons, the task and the news go under any cover. The land goes only if the
// covering screen doesn't let it show through.
void MainLayer::setCovered(bool isCovered, bool showsLand)
{
    for (Node* const part : {overCity_, news_})
        part->setVisible(!isCovered);
    isLandHidden_ = isCovered && !showsLand;
    showLand();
}

void MainLayer::showLand()
{
    // city_ is set even while it rests, so it has the right visibility when it returns. A running
    // resized_ overrules the cover until the land has been laid out.
    for (Node* const part : std::initializer_list<Node*>{city_, layerWorldMap, layerHeader})
        if (part)
            part->setVisible(!isLandHidden_ || resized_);
    // The signs are brought up to date when the land comes into view, not while it is hidden.
    if (!isLandHidden_)
        layerMainCity->blocks().refreshSigns();
}

// What is hidden isn't laid out: a new map, or a city on another display, would show another place afterwards.
void MainLayer::layLandOut()
{
    // The timer is also the flag that showLand tests. It has to end before showLand is called, or
    // covered land would stay visible. A further resize within the 100 ms starts the wait afresh.
    resized_ = scheduler().after(100ms, [this] {
        resized_.end();
        showLand();
    });
    showLand();
}

// The order of the cases matters: what lies in a letter flies to the mail, whatever it is. Gold
// goes to the header in use, anything that isn't a resource of the city to the bag, and the rest
// to the resource bar. Null means that there is no target at the moment.
Node* MainLayer::gainTarget(const Gain& gain) const
{
    if (gain.liesInLetter)
        return &layerBottom->getMailImg();
    if (gain.objectid == objectCateID::GOLD)
        return cityHeader_ ? cityHeader_->getGoldImg() : mapHeader_ ? mapHeader_->getGoldImg() : nullptr;
    if (!ownCity().hasResource(gain.objectid))
        return &layerBottom->getBagImg();
    return resourceBar ? resourceBar->getResImg(gain.objectid) : nullptr;
}

void MainLayer::updateTreasureData()
{
    if (sideButtons_)
        sideButtons_->updateTreasureData();
}

// It opens over everything, but never beside a question: that is answered first.
void MainLayer::openTreasure()
{
    // Drops a retry that is still waiting, so a direct call and a delayed one don't both open the
    // window.
    laterTreasure_.end();
    if (treasure_ && treasure_->isAlive())
        return;
    // As long as a question stands open, this method calls itself again every 300 ms.
    if (gViewEvent.hasEventSecondListener()) {
        laterTreasure_ = scheduler().after(300ms, [this] { openTreasure(); });
        return;
    }
    if (auto window = MakerOf<event_receive_treasure>::make({}))
        treasure_ = functionCommon::addWidgetToCurWindow(std::move(window));
}

bool MainLayer::addRechargeWindow()
{
    const auto& recharge = rechargeMgr();
    // A first recharge goes before any other offer. With neither, or if the maker gives no window,
    // the answer is false and the caller opens a screen of its own.
    const RechargeProduct* const first = recharge.GetFirstRecharge();
    const auto offer = first ? std::optional{RechargeOffer{.product = first->id}} : recharge.offer();
    auto window = offer ? MakerOf<RechargeOffer>::make(*offer) : nullptr;
    if (!window)
        return false;
    // Cleared only once a window is certain, because it is the window that sets it back.
    toDoMgr().tipTag = false;  // the window allows it again
    functionCommon::addWidgetToCurWindow(std::move(window));
    return true;
}

void MainLayer::onExit()
{
    // The next main screen may already have put itself here before this one leaves; its pointer
    // must stay. The same holds for the controller below.
    if (gMainLayer == this)
        gMainLayer = nullptr;
    if (gNavigationController && gNavigationController->mainLayer == this) {
        gNavigationController->mainLayer = nullptr;
        gNavigationController->detachFromScene();  // the next main screen takes it over with all that is open
    }
}

void MainLayer::onCleanup()
{
    // The waiting functions and the timers hold this screen's pointer, so none of them may run
    // after it is gone.
    popups_.queue().clear();
    for (Listener* timer : {&requestSchedule_, &delayedLoad_, &fireworks_, &resized_})
        timer->end();
}
