/*
 * Runs the bar at the bottom of the main scene and, with it, the way between city and map. Taps
 * and events lead to change(), which writes the view type and closes the clouds; their callback
 * ends in loadMapResourceFinish() or loadMainResourceFinish(). Until then loadResourceFinish is
 * false, and wishes that can't be met yet wait in gotoTilePos_, nextJump_ and inCity_. The view
 * type itself lives in playerMgr(). Beside this, listeners and timers keep the badges, the
 * vitality plate, the chat line and the reminder up to date.
 */
#include "app/views/main/MainBottomLayer.h"

#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/platform/ErrorReport.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/login/ExtraResTipWindow.h"
#include "app/views/main/MainLayer.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/WorldMapView.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Pace.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr int mapTipOrder = 999;
constexpr int selectedOrder = 5;
constexpr auto chatRetry = 10s;
constexpr auto longestChatRetry = 160s;
constexpr auto reminderTime = 60s;

bool isScreenOpen()
{
    return gNavigationController && gNavigationController->GetLayerLength() > 0;
}

bool mayEnterWorldMap()
{
    return cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap && !ExtraResTipWindow::isNeeded();
}

// Meant for when mayEnterWorldMap() has said no. If the castle is high enough, the other condition
// must have failed, so its window opens instead of the tip.
void refuseWorldMap()
{
    if (cityMgr().GetBuildCastleLv() >= CastleLevel::opensWorldMap)
        return ExtraResTipWindow::open();
    functionCommon::playSoundDeffect(Sound::REFUSED);
    screens().showTip({.title = textOf("tip_default_title"), .content = textOf("tip_enter_world_map"), .order = mapTipOrder});
}

} // namespace

MainBottomLayer::MainBottomLayer(MainLayer& mainLayer) : mainLayer_(mainLayer)
{
    setPlacement({.left = 0, .right = 0, .bottom = 0});
    setHeight(addChild(loadLayout("main_bottom")).height());
    chat_.bind(*this);
    bindNodes(*this, {{"btn_home", btn_home},
                      {"btn_quest", btn_quest},
                      {"btn_trials", btn_trials},
                      {"btn_items", btn_items},
                      {"btn_mail", btn_mail},
                      {"btn_more", btn_more},
                      {"img_chat", img_chat},
                      {"btn_home_layer", btn_home_layer},
                      {"img_selected", img_selected},
                      {"lab_home", lab_home}});
    // The nodes must be bound by now, as setViewType() renames btn_home_layer and gives btn_home
    // its pictures. It also sets the view in playerMgr() to the city, whatever stood there before.
    setViewType(MainCityViewType::kViewCity);
    bindButtons();
    listen();
    // The listeners tell only of later changes, so these badges are drawn once here.
    for (const int part : {MainPart::Tasks, MainPart::Trials, MainPart::Mail, MainPart::Alliance, MainPart::Chat})
        refreshBadge(part);
    turnVitality();
    turnGlobe();
    refreshChat();
    requestChats(chatRetry);
}

void MainBottomLayer::bindButtons()
{
    btn_home->onTap([this] { btnHomeCallback(btn_home); });
    btn_quest->onTap([this] { openScreen(*btn_quest, "TaskNewViewController"); });
    btn_trials->onTap([this] { btnTrialsCallback(); });
    btn_items->onTap([this] { openScreen(*btn_items, "ShopBagviewController"); });
    btn_mail->onTap([this] { openScreen(*btn_mail, "MailNewController"); });
    btn_more->onTap([this] { openScreen(*btn_more, "MoreHelpController"); });
    img_chat->onTap([this] { btnChatCallBack(); });
}

void MainBottomLayer::listen()
{
    keep(mainNews().changed.connect([this](int part) { refreshBadge(part); }));
    auto& player = playerMgr();
    // The trials plate shows the two vitalities in turn, so a change of either redraws it.
    for (const int vitality : {objectCateID::Vitality, objectCateID::PVE_HERO_VITALITY})
        keep(player.addObjectIDEventListener(vitality, 0, [this] { refreshBadge(MainPart::Trials); }));
    keep(player.addModuleEventListener([this](const PlayerNameEvent&) { refreshChat(); }));  // the news may be about him
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent&) { refreshChat(); }));  // or about somebody whose name comes later
    const auto showLock = [this] { get("img_world_lock").setVisible(cityMgr().GetBuildCastleLv() < CastleLevel::opensWorldMap); };
    showLock();
    keep(cityMgr().addModuleEventListener(showLock));
    keep(dataLoadMgr().GAMEDATAREADY.connect([this] { reEnterMainScene(); }));

    keep(gViewEvent.addEventListener<event_tiaozhuang_world_change>([this](const auto& event) { tiaozhuangEnable(event.point); }));
    keep(gViewEvent.addEventListener<event_back_to_inner_city>([this](const auto& event) { gotoInnerCallback(event.then); }));
    keep(gViewEvent.addEventListener<event_task_inter_maincity>([this](const auto& event) { taskEnterMaincity(event.taskID); }));
    keep(gViewEvent.addEventListener<event_cross_server_state_back>([this] { crossServerSuccess(); }));
    keep(shopMgr().addModuleEventListener([](const ShopEvent& event) {
        if (event.type == OperateType::ADD && std::ranges::count(ShopMgr::getRevengeShopidList(), event.managerID) > 0)
            functionCommon::RevengeShopPopControl([](int kind) { toDoMgr().RevengepopTodoLayer(kind); });
    }));
    keep(gViewEvent.addEventListener<event_receive_treasure>([this](const auto& event) { showTreasure(event.count); }));
    keep(gViewEvent.addEventListener<event_navigation_controller_pop_to_root>([this] {
        newsBadge::endLook();
        startReminder();
    }));
}

void MainBottomLayer::openScreen(Button& button, std::string_view screen)
{
    select(button);
    mainLayer_.initNavigationController(screen);
    newsBadge::look(button);
}

// The lozenge sits on the lower edge of the button's frame.
void MainBottomLayer::select(Node& button)
{
    // Only the home button's layer and the row that holds btn_quest can carry the lozenge; for
    // other buttons it stays where it is.
    if (button.parent() != btn_home_layer && button.parent() != btn_quest->parent())
        return;
    const bool isHome = &button == btn_home;
    Node& holder = isHome ? *btn_home_layer : button;  // the frame of the way home lies over its button
    if (img_selected->parent() != &holder)
        holder.addChild(img_selected->detach(), selectedOrder);
    img_selected->setPlacement({.top = isHome ? 96.0f : 73.0f, .middleX = true});
    img_selected->setVisible(true);
}

void MainBottomLayer::btnTrialsCallback()
{
    openScreen(*btn_trials, "TrialsSelectController");
}

void MainBottomLayer::btnHomeCallback(Node* button, const Tile& tile)
{
    if (!mayEnterWorldMap())
        return refuseWorldMap();
    gViewEvent.dispatchEvent(event_close_reconstructionlayer{});
    // While a change is under way loadResourceFinish is false and a tap is dropped here, so a
    // second change can't start within the first.
    if (!loadResourceFinish)
        return;
    if (button)
        select(*button);
    change(viewType() == MainCityViewType::kViewMap ? MainCityViewType::kViewCity : MainCityViewType::kViewMap, tile);
    achievementMgr().getAchievementList();
}

// Both ways lead through closed clouds. Until the other side stands there, no screen opens and the back key rests.
void MainBottomLayer::change(int view, const Tile& tile)
{
    // From here until one of the two finish methods, other calls see loadResourceFinish false
    // while viewType() already names the goal. tiaozhuangEnable() relies on both to know which way
    // is under way.
    loadResourceFinish = false;
    gotoTilePos_ = tile;
    playerMgr().setBackKeyTag(true);
    setViewType(view);
    functionCommon::playMusicOfView();
    const bool isToMap = view == MainCityViewType::kViewMap;
    if (!isToMap) {
        stopActions();
        setPlacement({.left = 0, .right = 0, .bottom = 0});  // the map may have slid it away
    }
    // The clouds call back later; the bar may be gone by then, so the callback holds a NodeRef and
    // not a bare pointer.
    CloudLayer::show([self = NodeRef<MainBottomLayer>(*this), isToMap] {
        if (!self)
            return;
        if (isToMap)
            self->loadMapResourceFinish();
        else
            self->loadMainResourceFinish();
    });
}

int MainBottomLayer::viewType() const
{
    return playerMgr().getMainCityViewType();
}

void MainBottomLayer::setViewType(int view)
{
    playerMgr().setMainCityViewType(view);
    const bool isMap = view == MainCityViewType::kViewMap;
    get("globe").setVisible(!isMap);
    btn_home_layer->setName(isMap ? "to_city" : "to_map");  // whoever is led to one of them doesn't mean the other
    btn_home->setPictures(isMap ? "icon_home_back" : "icon_world");
    lab_home->setText(textOf(isMap ? "main_city" : "main_world"));
    // The back key is listened to on the map alone. The test of backKey_ keeps a second call for
    // the map from adding another listener.
    if (!isMap)
        backKey_.end();
    else if (!backKey_)
        backKey_ = gViewEvent.addBackEventView([this] {
            // Screens that come back from a battle with the map have listened before it.
            if (gNavigationController && gNavigationController->topViewController())
                return gNavigationController->popViewControllerAnimated();
            btnHomeCallback(btn_home);
        });
}

void MainBottomLayer::loadMapResourceFinish()
{
    mainLayer_.popToRootScene();
    mainLayer_.enterWorldMap(std::exchange(gotoTilePos_, {}));
    loadResourceFinish = true;
    // The clouds open after 0.2 s and the back key is free after 1.2 s. If the player turns back
    // sooner, stopActions() in change() cancels the remainder, and loadMainResourceFinish() does
    // both itself.
    run(sequence(delay(200ms), call([] { CloudLayer::hide(); }), delay(1s), call([] { playerMgr().setBackKeyTag(false); })));
}

void MainBottomLayer::loadMainResourceFinish()
{
    playerMgr().setBackKeyTag(false);
    mainLayer_.popToRootScene();
    mainLayer_.enterMainCity();
    mainLayer_.showToolbar();
    // Must be true before the waiting jump is replayed below, or tiaozhuangEnable() would only
    // store the tile again. Both waiting members are emptied before use, so each runs once and may
    // be set anew by what it calls.
    loadResourceFinish = true;
    CloudLayer::hide();
    if (const auto action = std::exchange(inCity_, {}))
        action();
    if (const auto tile = std::exchange(nextJump_, {}))
        tiaozhuangEnable(*tile);
}

// Brings the map to a tile, whatever is going on. On the way to the map a new tile replaces the
// goal; on the way to the city it waits in nextJump_ until the city stands, and then leads out
// again. In the city it starts a change, and on the map it moves the view at once.
void MainBottomLayer::tiaozhuangEnable(const Tile& tile)
{
    if (!loadResourceFinish) {
        if (viewType() == MainCityViewType::kViewMap)
            gotoTilePos_ = tile;
        else
            nextJump_ = tile;
        return;
    }
    if (viewType() == MainCityViewType::kViewCity) {
        if (!mayEnterWorldMap())
            return refuseWorldMap();
        mainLayer_.popToRootScene();
        change(MainCityViewType::kViewMap, tile);
        return;
    }
    // An empty tile means the player's current city; without either the map stays where it is.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (tile || city)
        mainLayer_.gotoWorldMapPos(tile ? *tile : city->mapBlock().posinfo());
}

void MainBottomLayer::gotoInnerCallback(std::function<void()> then)
{
    if (viewType() != MainCityViewType::kViewMap)
        return then();
    // Stored before the way home starts, for loadMainResourceFinish() to run once the city stands.
    inCity_ = std::move(then);
    btnHomeCallback();
}

void MainBottomLayer::taskEnterMaincity(int taskID)
{
    if (viewType() == MainCityViewType::kViewMap)
        gotoInnerCallback([taskID] { functionCommon::doBuildTask(taskID); });
}

// The player lives on another server now: everything is loaded anew, and then the main scene.
void MainBottomLayer::crossServerSuccess()
{
    CloudLayer::show();
    reminder_.end();
    // Has to be set before GAMESTART goes out: reEnterMainScene(), which waits for GAMEDATAREADY,
    // returns at once without it.
    isCrossServer_ = true;
    mainLayer_.popToRootScene();
    chatMgr().forgetAtNextStart();
    GameTop& gametop = gModuleMgr.getObject<GameTop>();
    gametop.ReleaseGlobalData();
    gametop.GAMESTART.dispatch(playerMgr().GetPlayerid());
}

void MainBottomLayer::reEnterMainScene()
{
    // exchange() clears the flag while testing it, so one change of server enters the scene once,
    // and data that is ready for another reason changes nothing here.
    if (!std::exchange(isCrossServer_, false))
        return;
    gModuleMgr.RequestMainSceneData();
    CloudLayer::hide();
    screens().enterScene("MainScene");
}

void MainBottomLayer::refreshBadge(int part)
{
    switch (part) {
    case MainPart::Tasks: return newsBadge::show(*btn_quest, MainNews::count(part));
    case MainPart::Mail: return newsBadge::show(*btn_mail, MainNews::count(part));
    case MainPart::Alliance: return newsBadge::show(*btn_more, MainNews::count(part));
    case MainPart::Trials: {
        const int vitality = areHeroesShown_ ? objectCateID::PVE_HERO_VITALITY : objectCateID::Vitality;
        const auto left = playerMgr().GetGoodsCount(vitality);
        btn_trials->get("img_vitality").setVisible(left > 0);  // on the plate of levels: it is nothing that waits
        btn_trials->get<Image>("img_whose").setPicture(areHeroesShown_ ? "icon_virality_PVE" : "icon_virality");
        return btn_trials->get<Label>("lab_vitality").setText(std::to_string(left));
    }
    case MainPart::Chat: {
        // At the line's start, also over the news: at its end the number would touch that of "More".
        const int unread = MainNews::count(part);
        newsBadge::show(get("chat_badge"), unread, {.left = 4, .top = 2});
        get("preview").setPlacement({.left = unread > 0 ? 48.0f : 10.0f, .right = 40, .top = 0, .bottom = 0});
        return refreshChat();
    }
    default: return;
    }
}

// Trials of troops and of heroes take turns on the button's plate, each with its own vitality.
void MainBottomLayer::turnVitality()
{
    keep(scheduler().every(6s, [this] {
        if (rest() == Rest::Still)
            return;
        constexpr Seconds half = 140ms;  // as a coin turns
        btn_trials->get("img_vitality")
            .run(sequence(eased(ease::in, scaleTo(half, Vec2{0, 1})), call([this] {
                              // At this point the plate has no height, so the exchange isn't seen.
                              // The flag turns first, because refreshBadge() reads it; growing
                              // back makes the whole turn 280 ms long.
                              areHeroesShown_ = !areHeroesShown_;
                              refreshBadge(MainPart::Trials);
                          }),
                          eased(ease::out, scaleTo(half, Vec2{1, 1}))));
    }));
}

// The world on its button turns as long as the city lives.
void MainBottomLayer::turnGlobe()
{
    constexpr float speed = 7, around = 264, seen = 88;
    Image& land = get<Image>("globe_land");
    keep(onBeat([&land, turned = 0.0f](Seconds time) mutable {
        if (!land.isShown())
            return;
        // Seven units a second make a turn of 264 / 7, about 38 s. fmod() brings 264.5 back to
        // 0.5. The part shown is 88 wide, so the picture has to reach 352 and its last 88 must
        // match its first, or the land would jump.
        turned = std::fmod(turned + speed * float(time.count()), around);
        land.setPart({turned, 0, seen, seen});
    }));
}

void MainBottomLayer::refreshChat()
{
    chat_.waitForChat(!chatMgr().isReady());
    chat_.refresh();
}

void MainBottomLayer::btnChatCallBack()
{
    // Unlike the buttons that go through openScreen(), the chat strip opens its screen without
    // select(), so the lozenge stays where it is.
    chatMgr().checkNeedDeleteChat();
    mainLayer_.initNavigationController("MainChatController");
    newsBadge::look(get("chat_badge"));
}

// An answer that never comes is asked for again, less and less often, and told to the makers once.
void MainBottomLayer::requestChats(std::chrono::seconds pause)
{
    // The pauses run 10, 20, 40, 80 and 160 s and then stay at 160. Only the first has the length
    // of chatRetry, so the report goes out once. When the chat is ready no new timer is set and
    // the chain ends.
    chatTimer_ = scheduler().after(pause, [this, pause] {
        if (chatMgr().isReady())
            return;
        if (pause == chatRetry)
            sendErrReport("the chat doesn't answer");
        chatMgr().GetChatCache();
        requestChats(std::min<std::chrono::seconds>(pause * 2, longestChatRetry));
    });
}

void MainBottomLayer::showTreasure(std::int64_t count)
{
    // The treasure opens only if something came in and a holiday box is in the bag; its data is
    // brought up to date in either case.
    if (count > 0 && !itemMgr().GetItemsByCateID(objectCateID::HOLIDAY_BOX).empty())
        mainLayer_.openTreasure();
    mainLayer_.updateTreasureData();
}

// A player who does nothing in the city for a while is shown what he could do.
void MainBottomLayer::startReminder()
{
    reminder_ = scheduler().every(reminderTime, [this] {
        // Ticks with a screen open or on the map pass without effect and the timer goes on. The
        // first tick in the bare city ends it, with or without the finger; the next return to the
        // root screen starts it anew.
        if (isScreenOpen() || viewType() != MainCityViewType::kViewCity)
            return;
        reminder_.end();
        if (!guide().isLeading() && mainLayer_.empireCell)
            mainLayer_.empireCell->setFingerPointVisible();
    });
}

void MainBottomLayer::onCleanup()
{
    // These three are set anew while the bar lives and aren't handed to keep(), so they are ended
    // by hand.
    for (Listener* listener : {&backKey_, &chatTimer_, &reminder_})
        listener->end();
    playerMgr().setBackKeyTag(false);  // a battle may cut off the way to the map
}
