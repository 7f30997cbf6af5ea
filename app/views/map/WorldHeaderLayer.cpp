/*
 * Puts the map's controls on the screen: buttons at the right, a position bar at the bottom, and a
 * window for typing coordinates. Taps are mostly handed to the MainLayer, which opens controllers
 * or moves the map. The position bar keeps the middle tile it was last told, and the small map
 * reads it through the MainLayer, so the two layers don't hold each other. The zoom button, the
 * back key and checkWorldHide share one switch, isFull_, and the bars, the buttons and the back
 * key listener have to change together with it.
 */
#include "app/views/map/WorldHeaderLayer.h"

#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/StateDefine.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/Windows.h"
#include "app/views/main/MainLayer.h"
#include "app/views/map/MiniMapScrollLayer.h"
#include "app/views/map/MiniMapview.h"
#include "app/views/march/PlaceTexts.h"
#include "app/views/march/PlaceView.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/world/TileWindow.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Button.h"

#include <algorithm>
#include <charconv>
#include <tuple>

using namespace std::chrono_literals;

namespace {

const MakerOf<WorldMapHeaderWish, WorldMapHeader> headers{[](const WorldMapHeaderWish& wish) {
    return std::make_unique<WorldHeaderLayer>(wish.mainLayer);
}};
const MakerOf<WorldMapPositionWish, WorldMapPosition> positions{[](const WorldMapPositionWish& wish) {
    return std::make_unique<WorldPositionLayer>(wish.mainLayer);
}};
const ListedScreens worldHeader{[](ScreenList& list) {
    // Opened from the list there is no map to move, so the callback does nothing and the window
    // can still be tried out.
    list.add<GotoPositionLayer>("GotoPositionLayer", [] { return std::make_unique<GotoPositionLayer>([](int, int) {}); });
}};

constexpr float belowResources = 50;
constexpr float overBottomBar = 152;

}

WorldHeaderLayer::WorldHeaderLayer(MainLayer& mainLayer) : mainLayer_(mainLayer)
{
    setName("map_header");
    setPlacement({.right = 8, .top = belowResources});
    setSize({104, 400});
    Node& layout = addChild(loadLayout("map_header"));
    auto& small = layout.get("panel_small_map").add<MiniMapview>();
    small.setPlacement({.left = 6, .right = 6, .top = 6, .bottom = 6});
    // Passed as a function because the bar may not exist yet. Without a bar, or before its first
    // setPos, the small map gets nullopt.
    small.follow([this] { return mainLayer_.layerPos ? mainLayer_.layerPos->getPos() : std::nullopt; });
    layout.get("panel_small_map").onTap([this] { openMiniMap(); });
    layout.get<Button>("btn_search_around").onTap([this] { mainLayer_.initNavigationController("WorldMapSearchController"); });
    layout.get<Button>("btn_collect").onTap([this] { mainLayer_.initNavigationController("CollectViewController"); });
    auto& army = layout.get<Button>("btn_army");
    army.onTap([this] { mainLayer_.initNavigationController("ArmyListController"); });
    layout.get<Button>("btn_zoom").onTap([this] { btnZoomCallback(); });
    layout.get<Button>("btn_enemy").onTap([this] { showEnemy(); });
    get("btn_enemy").setVisible(crossServerMgr().isGuest());
    // The listeners report changes only, so count also runs once by hand below; otherwise the
    // badge would stay unset until the first army or embassy event.
    const auto count = [&army] { BadgeLayer::show(army, functionCommon::getTroopArmyMax().out); };
    keep(armyMgr().addModuleEventListener([count](const ArmyEvent&) { count(); }));
    keep(embassyMgr().addModuleEventListener([count](const EmbassyEvent&) { count(); }));
    count();
}

Node* WorldHeaderLayer::getGoldImg() const
{
    return find("btn_zoom");
}

// Calls the toggle only while the bars are hidden, so calling it twice doesn't hide them again.
void WorldHeaderLayer::checkWorldHide()
{
    if (isFull_)
        btnZoomCallback();
}

// Whoever has come over for a war finds somebody to fight: the nearest city that he can beat and hasn't yet, else the nearest.
void WorldHeaderLayer::showEnemy()
{
    const auto home = worldMapMgr().GetCurrentCityPoint();
    if (!home)
        return;
    // Tuples compare from the left and false sorts before true, so the smallest one wins: unbeaten
    // before beaten, then prey before too strong, then the shorter way. An unbeaten prey 30 tiles
    // away {false, false, 30} beats a burning one 5 tiles away {true, false, 5}. The tile comes
    // last and settles equal distances the same way each time.
    std::optional<std::tuple<bool, bool, int, Tile>> best;
    // Searches just the tiles that the map model holds now, so a city that hasn't been loaded
    // can't be found.
    for (const auto& [tile, block] : worldMapMgr().mapdata()) {
        const bool isCity = block->GetBlockCate() == MapBlockCate::Block_City && block->GetCityData();
        // The test for city data has to come first: the lines below use GetCityData() without
        // asking again.
        if (!isCity || block->ownerID() == playerMgr().GetPlayerid() || isFriend(otherMgr().GetPlayerDataEx(block->ownerID()).get()))
            continue;
        const bool isBeaten = block->GetCityData()->citystate() == BlockState::Fired;
        const std::tuple found{isBeaten, !MarchLogic::isPrey(cityLevel(*block), cityMgr().GetBuildCastleLv()), distance(tile, Tile{*home}), tile};
        if (!best || found < *best)
            best = found;
    }
    if (!best)
        return;
    const tutorial::MapPointPB place = std::get<Tile>(*best).point();
    mainLayer_.gotoWorldMapPos(place);
    showTileWindow(place);
}

// It shows where friends live, so it is theirs.
void WorldHeaderLayer::openMiniMap()
{
    // An id of 0 means no alliance. The player then gets a tip whose button leads to founding or
    // joining one, and the small map stays closed.
    if (ownAlliance::id() == 0)
        return ErrHandle::PopupTip(
            {.title = textOf("tip_default_title"), .content = textOf("tip_no_alliance_join"), .btnTitle = textOf("btn_title_goto"), .callback = [] {
                 functionCommon::openListed("AllianceCreateController");
             }});
    openWindow<MiniMapScrollLayer>([this](const tutorial::MapPointPB& place) { mainLayer_.gotoWorldMapPos(place); });
}

// One method goes both ways, so whatever the first branch sets up the other has to undo. The back
// key is listened to only while the bars are hidden; a listener left over would hide them again at
// the next press.
void WorldHeaderLayer::btnZoomCallback()
{
    isFull_ = !isFull_;
    if (isFull_) {
        mainLayer_.hideToolbar();
        backKey_ = gViewEvent.addBackEventView([this] { btnZoomCallback(); });
    } else {
        mainLayer_.showToolbar();
        backKey_.end();
    }
    // The zoom button is not in this list, since it is the way back. The enemy button is set apart
    // because it also depends on the player being a guest.
    for (const char* const name : {"panel_small_map", "btn_search_around", "btn_collect", "btn_army"})
        get(name).setVisible(!isFull_);
    get("btn_enemy").setVisible(!isFull_ && crossServerMgr().isGuest());
}

WorldPositionLayer::WorldPositionLayer(MainLayer& mainLayer)
{
    setName("map_position");
    setPlacement({.left = 0, .right = 0, .bottom = overBottomBar});
    setHeight(58);
    addChild(loadLayout("map_position"));
    lab_pos = &get<Label>("lab_pos");
    // The layer in the middle need not be a world map; if the cast fails, the tap does nothing.
    get<Button>("btn_my").onTap([&mainLayer] {
        if (auto* const map = dynamic_cast<WorldMapView*>(mainLayer.mapLayer))
            map->jumpToHome();
    });
    // The button and the panel with the numbers open the same window. It yields x and y alone, so
    // the player's own kingdom is added here.
    for (const char* const way : {"btn_search", "panel_pos"})
        get(way).onTap([&mainLayer] {
            openWindow<GotoPositionLayer>([&mainLayer](int x, int y) { mainLayer.gotoWorldMapPos(Tile{playerMgr().GetKingdom(), x, y}.point()); });
        });
}

void WorldPositionLayer::setPos(const tutorial::MapPointPB& tile)
{
    // Kept besides the text, because getPos hands it to the small map.
    pos_ = tile;
    lab_pos->setText(textOf("map_middle", {{"K", tile.kingdom()}, {"X", tile.x()}, {"Y", tile.y()}}));
}

// Most land is there before anybody could see a sign.
void WorldPositionLayer::startIndicator()
{
    // If the land arrives after 200 ms, stopIndicator ends this timer and the sign never shows.
    // After 500 ms it appears and turns until it is stopped.
    waiting_ = engine::scheduler().after(500ms, [this] {
        Node& sign = get("img_indicator");
        sign.setVisible(true);
        sign.run(forever(rotateBy(1s, 300)));
    });
}

void WorldPositionLayer::stopIndicator()
{
    // The timer has to end as well as the turning, or a sign still waiting would appear after the
    // land has come and stay.
    waiting_.end();
    get("img_indicator").stopActions();
    get("img_indicator").setVisible(false);
}

GotoPositionLayer::GotoPositionLayer(std::function<void(int x, int y)> go) : WindowBase(textOf("btn_title_inputposition")), go_(std::move(go))
{
    setSpeaker(WhoSpeaks::scout);
    Node& layout = addToWindow(loadLayout("map_goto"));
    bindNodes(layout, {{"edit_x", edit_x}, {"edit_y", edit_y}});
    // The kingdom is a label, not a field: only x and y can be chosen.
    layout.get<Label>("lab_k").setText(textOf("map_kingdom", {{"K", playerMgr().GetKingdom()}}));
    layout.get<Button>("btn_cancel").onTap([this] { closeWindow(); });
    layout.get<Button>("btn_sure").onTap([this] { sure(); });
    settle();
    fitTo(layout.height());
}

// The window stays open until both numbers are fine, so that nothing has to be written twice.
void GotoPositionLayer::sure()
{
    int place[2];
    const EditBox* const fields[]{edit_x, edit_y};
    for (std::size_t i = 0; i < 2; ++i) {
        const std::string text = fields[i]->text();
        // On failure from_chars leaves place[i] unset, which is why the condition below looks at
        // the error before it compares the number.
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), place[i]);
        // from_chars alone would take "12a" as 12 and accept "-5". Asking for digits throughout
        // refuses both, so a number that passes is at least 0.
        const bool isNumber = !text.empty() && std::ranges::all_of(text, [](char letter) { return letter >= '0' && letter <= '9'; });
        // An empty field gives the first text, "12a" the second, and digits that are too large for
        // an int or for the map the third.
        const char* const fault = text.empty() ? "content_input_nil" : !isNumber ? "content_input_float" : "content_input_limit";
        if (!isNumber || error != std::errc{} || place[i] > WholeDefine::MapMaxX)
            return ErrHandle::PopupTip({.title = textOf("title_input_err"), .content = textOf(fault)});
    }
    // Copied before closing, so that the call below doesn't depend on a member of a window that
    // may be gone.
    const auto go = go_;
    closeWindow();
    go(place[0], place[1]);
}
