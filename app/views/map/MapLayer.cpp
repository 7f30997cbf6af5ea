/*
 * Runs the world map: it builds either this layer or a CopyMapLayer for a wish, and joins the
 * land, what stands on it and the marches with worldMapMgr and the bars around. Movement goes
 * through scrolled, which measures against three remembered places: told_ for the label and the
 * arrow, shownAt_ for the nodes, askedAt_ for the request for land. The answer arrives as
 * event_worldmap_data in mapdataCallBack. Jumps clear all three places, so that each step is done
 * anew. Taps on land and on cities meet in interactPosition.
 */
#include "app/views/map/MapLayer.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/MakerOf.h"
#include "app/core/Chance.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Sounds.h"
#include "app/views/main/MainLayer.h"
#include "app/views/map/CopyMapLayer.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "app/views/map/MapMark.h"
#include "app/views/world/TileWindow.h"
#include "app/views/world/WorldIntroducedWindow.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Particles.h"
#include "engine/node/Screen.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace std::chrono_literals;

namespace {

const MakerOf<WorldMapWish, WorldMapView> maps{[](const WorldMapWish& wish) -> NodePtr<WorldMapView> {
    if (wish.copyMap == 0)
        return std::make_unique<MapLayer>(wish);
    auto land = std::make_unique<CopyMapLayer>(wish.copyMap);
    if (wish.tile)
        land->jumpToTilePos(*wish.tile);
    return land;
}};

constexpr float lengthOfKm = 50;
}

MapLayer::MapLayer(const WorldMapWish& wish) : mainLayer_(wish.mainLayer), start_(wish.tile), kingdom_(playerMgr().GetKingdom())
{
    setName("map");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto most = float(MapGrid::tiles - 1);
    scroll_ = &add<LandView>(Rect{0, 0, most, most}, [this](Vec2 place) { interactPosition(MapGrid::tilePosFromLocation(kingdom_, place)); });
    scroll_->ground().setMap(crossServerMgr().map());
    Node& content = scroll_->content();
    Node& plates = content.add<Node>();
    plates.setOrder(1);  // above all roads
    objects_ = &content.add<MapCitiesLayer>(kingdom_, plates, [this](const Tile& tile) { interactPosition(tile); });
    marches_ = &content.add<MarchesOnMap>(plates);

    auto& snow = add<engine::Particles>("snow");
    snow.setPlacement({.top = 0, .middleX = true});

    keep(scroll_->scrolled().connect([this] { scrolled(); }));
    // Another zoom shows more or less land around the same middle, so the nodes are chosen anew at
    // the next scroll.
    keep(scroll_->zoomed().connect([this] { shownAt_.reset(); }));
    keep(scroll_->movementEnded().connect([this] { showNearby(); }));
    keep(gViewEvent.addEventListener<event_worldmap_data>([this](const event_worldmap_data& news) { mapdataCallBack(news); }));
    keep(gViewEvent.addEventListener<event_march_stop>([this] { marches_->refresh(); }));
    keep(gViewEvent.addEventListener<event_march_speedup>([this] { marches_->refresh(); }));
    keep(gViewEvent.addEventListener<event_callback_army>([this] { marches_->refresh(); }));
    keep(gViewEvent.addEventListener<event_investigate_success>([this](const event_investigate_success& scouted) {
        if (CitiesLayer* const city = objects_->at(Tile{scouted.point}))
            city->playZhencha();
    }));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) { objects_->refreshPlatesOf(event.PlayerID); }));
    keep(gViewEvent.addEventListener<event_own_alliance>([this] { objects_->refreshPlates(); }));  // other friends
    keep(gViewEvent.addEventListener<event_other_city_data_receive>([this] { showNearby(); }));
    keep(gViewEvent.addEventListener<event_change_monster_status>([this](const event_change_monster_status& attack) {
        if (CitiesLayer* const city = objects_->at(Tile{attack.targetPoint}))
            city->strikeBack(MapGrid::placeOf(Tile{attack.outPoint}));
    }));
    keep(engine::screen().resized().connect([this] {  // a taller or lower view shows the same place
        if (!told_)
            return;
        // The place is copied now, as told_ may have changed by the time the timer runs.
        resized_ = engine::scheduler().after({}, [this, place = told_->point()] { jumpToTilePos(place); });
    }));
    keep(engine::scheduler().every(1s, [this] { objects_->showMarks(); }));
    keep(engine::scheduler().every(5s, [this] {
        if (!scroll_->isMoving())
            worldMapMgr().ClearBlockData();
    }));
    hearBird();
}

// One now and then, as in the city.
void MapLayer::hearBird()
{
    nextBird_ = engine::scheduler().after(std::chrono::seconds{drawNumber(15, 45)}, [this] {
        if (isRunning() && isShown())
            functionCommon::playSoundDeffectEx("birds");
        // Heard or not, the next bird is set, so they return when the map is shown again.
        hearBird();
    });
}

// The bars around the map come a moment later.
void MapLayer::onEnter()
{
    keep(engine::scheduler().after(1ms, [this] {
        // A jump that came before this moment has set shownAt_ through scrolled, and the start
        // must not undo it.
        if (shownAt_)
            return;
        if (start_)
            jumpToTilePos(*start_);
        else
            jumpToHome();
        WorldIntroducedWindow::showOnce();
    }));
}

void MapLayer::onExit()
{
    worldMapMgr().RemoveCenterPoint();
}

Tile MapLayer::middle() const
{
    return MapGrid::tilePosFromLocation(kingdom_, scroll_->shownPoint());
}

void MapLayer::jumpToTilePos(const tutorial::MapPointPB& tile)
{
    scroll_->stopScrolling();
    scroll_->showPoint(MapGrid::mapPosFromTilePos(tile.x(), tile.y()));
    // With these empty, scrolled tells, shows and asks even if the place is the old one.
    askedAt_.reset();
    shownAt_.reset();
    told_.reset();
    scrolled();
}

void MapLayer::jumpToHome()
{
    if (const auto home = worldMapMgr().GetCurrentCityPoint())
        jumpToTilePos(*home);
}

void MapLayer::gotoArmyPos(std::int64_t queueID)
{
    if (const auto place = marches_->placeOf(queueID))
        return jumpToTilePos(MapGrid::tilePosFromLocation(kingdom_, *place).point());
    // It is too far away to be known here: where it goes.
    for (const MarchPtr& march : worldMapMgr().GetCityBattleQueue())
        if (march->queueid() == queueID)
            return jumpToTilePos(march->target());
}

bool MapLayer::isInView(const Tile& tile) const
{
    const Vec2 way = (MapGrid::placeOf(tile) - scroll_->shownPoint()) * scroll_->zoom();
    const Size view = scroll_->size();
    return tile.kingdom == kingdom_ && std::abs(way.x) < view.width / 2 && std::abs(way.y) < view.height / 3;  // between the bars
}

void MapLayer::scrolled()
{
    const Vec2 point = scroll_->shownPoint();
    if (const Tile tile = middle(); !told_ || *told_ != tile) {
        told_ = tile;
        if (tile.isOnMap())
            worldMapMgr().lookAt(tile);
        mainLayer_.setPosLabel(tile.x, tile.y);
        refreshHomeArrow();
    }
    // This distance is counted on the map, whatever the zoom, but the next one in the view: 640
    // wide at zoom 1.6, it asks again after more than 200 map units sideways.
    if (!shownAt_ || (point - *shownAt_).length() > LandView::nodesFor)
        showNearby();
    const Size view = scroll_->size();
    if (!askedAt_ || std::abs(point.x - askedAt_->x) * scroll_->zoom() > view.width / 2 ||
        std::abs(point.y - askedAt_->y) * scroll_->zoom() > view.height / 2)
        askForLand();
}

void MapLayer::askForLand()
{
    const Tile tile = middle();
    // Off the map askedAt_ stays as it was, so a later scroll can try again.
    if (!tile.isOnMap())
        return;
    askedAt_ = scroll_->shownPoint();
    worldMapMgr().SetCenterPoint(tile.point());
    mainLayer_.layerPos->startIndicator();
}

// At the edge of the view, on the way home.
void MapLayer::refreshHomeArrow()
{
    Button* const arrow = mainLayer_.backButton;
    const auto home = worldMapMgr().GetCurrentCityPoint();
    if (!arrow || !home)
        return;
    const Vec2 way = MapGrid::mapPosFromTilePos(home->x(), home->y()) - scroll_->shownPoint();
    const Size view = scroll_->size();
    const float zoom = scroll_->zoom();
    const Vec2 room{view.width / 2 - 76, view.height / 2 - (way.y > 0 ? 170.0f : 330.0f)};  // below the goods, above the news
    // A city in the outer 150 at the top or bottom counts as far, though it is still within the
    // view.
    const bool isFar = std::abs(way.x) * zoom > view.width / 2 || std::abs(way.y) * zoom > view.height / 2 - 150;
    arrow->setVisible(isFar);
    if (!isFar)
        return;
    // Shortens the way until it meets the nearer edge. In a view of 640 by 1120, with home above,
    // room is 244 by 390; a way of 1000,300 gives a share of 0.244 and the offset 244,73. The 1
    // keeps a home straight above or beside from dividing by zero.
    const float share = std::min(room.x / std::max(1.0f, std::abs(way.x)), room.y / std::max(1.0f, std::abs(way.y)));
    Vec2 place{view.width / 2 + way.x * share, view.height / 2 + way.y * share};
    // Along the edge to where it hides nobody.
    const bool isBeside = std::abs(way.x) * room.y > std::abs(way.y) * room.x;
    // The first free spot wins; if all five are taken or outside the room, the arrow stays at its
    // first place.
    for (const float aside : {0.0f, 90.0f, -90.0f, 180.0f, -180.0f}) {
        const Vec2 free = place + (isBeside ? Vec2{0, aside} : Vec2{aside, 0});
        const Vec2 fromMiddle = free - Vec2{view.width / 2, view.height / 2};
        // The 1 allows for rounding, as the place lies on the edge itself. isHiddenBehind counts
        // in map units, hence the division by the zoom.
        if (std::abs(fromMiddle.x) > room.x + 1 || std::abs(fromMiddle.y) > room.y + 1 ||
            objects_->isHiddenBehind(scroll_->shownPoint() + fromMiddle * (1 / zoom)))
            continue;
        place = free;
        break;
    }
    // In one upper corner stand the map's buttons, in the other what is running.
    float fromStart = engine::isRightToLeft() ? view.width - place.x : place.x;
    // fromStart counts from the side where reading starts, so both corners swap for right-to-left
    // languages. They come after the search for a free spot and so outrank it.
    if (place.y > view.height - 470)
        fromStart = std::min(fromStart, view.width - 140);
    if (fromStart < 290)
        place.y = std::min(place.y, view.height - 245);
    place.x = engine::isRightToLeft() ? view.width - fromStart : fromStart;
    arrow->setPosition(place);

    // isFar held above, so in a view higher than 300 the way is not zero and can be divided by its
    // length.
    const Vec2 ahead = way * (1 / way.length());
    const auto put = [&](Node& sign, Vec2 fromMiddle) {
        // Placement counts from the lower left corner, so half the difference in size centres the
        // sign first: 80 and 20 give 30.
        const Vec2 at = Vec2{arrow->width() - sign.width(), arrow->height() - sign.height()} * 0.5f + fromMiddle;
        sign.setPlacement({.left = at.x, .bottom = at.y});
    };
    Node& pointer = arrow->get("img_way");
    put(pointer, ahead * 46);
    // A home to the right gives 0, one straight above -90.
    pointer.setRotation(-std::atan2(ahead.y, ahead.x) * 180 / std::numbers::pi_v<float>);
    auto& distance = arrow->get<Label>("lab_distance");
    distance.setText(std::to_string(int(way.length() / lengthOfKm)) + " km");
    // The distance stands below the middle, but moves above it when the pointer points down, so
    // that the two keep apart.
    put(distance, {0, ahead.y < -0.5f ? 42.0f : -42.0f});
}

void MapLayer::mapdataCallBack(const event_worldmap_data& news)
{
    mainLayer_.layerPos->stopIndicator();
    // Gone blocks come first: a monster's old node is needed for its death, and show would leave
    // it standing and give its tile to the scenery as well.
    objects_->removeGone(news.pointList);
    if (!news.pointList.empty())
        showNearby();
    if (!news.pointList.empty() || news.push_state)
        marches_->refresh();
    refreshHomeArrow();  // the city may have moved
}

void MapLayer::showNearby()
{
    const Rect view = shownArea(*scroll_);
    shownAt_ = view.middle();
    objects_->show(view);
    scroll_->ground().setGardens(objects_->gardensIn(view));
}

void MapLayer::interactPosition(const Tile& tapped)
{
    if (scroll_->isMoving() || !tapped.isOnMap())
        return;
    // A mark comes before whatever stands on its tile, even when the tap misses its picture.
    for (const MapMark* const mark : MapMark::all())
        if (const auto place = mark->find(); place && Tile{*place} == tapped)
            return mark->tap();
    Tile tile = tapped;
    const auto throne = worldMapMgr().getThronePos(Thorne::Throne);
    // The throne takes three by three tiles: with its middle at 50,50 a tap on 51,49 is taken as
    // 50,50 and lit three times as large.
    const bool isThrone = throne && std::abs(throne->x() - tile.x) <= 1 && std::abs(throne->y() - tile.y) <= 1;
    if (isThrone)
        tile = Tile{kingdom_, throne->x(), throne->y()};
    // The tile is copied into the answer, which runs after the light.
    scroll_->light(MapGrid::placeOf(tile), isThrone ? 3 : 1, [tile] { showTileWindow(tile.point()); });
}
