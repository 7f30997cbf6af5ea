/*
 * Shows the player's kingdom as a scrolling map and creates nodes just for the land near the view.
 * Movement runs through scrolled(), which keeps the view on the map, tells the position bar the
 * middle tile, and calls showNearby and askForLand once the view has moved far enough. The answer
 * comes back as an event to mapdataCallBack, which drops what is gone and has nodes and marches
 * chosen anew from the WorldMapMgr. shownAt_, askedAt_ and told_ remember where these steps last
 * happened; resetting one forces its step at the next scrolled(). Timers add what changes without
 * news, such as marks and fights.
 */
#include "app/views/map/WorldMapLayer.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/controllers/base/MakerOf.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/main/MainLayer.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "app/views/map/MapMark.h"
#include "app/views/world/TileWindow.h"
#include "app/views/world/WorldIntroducedWindow.h"
#include "engine/Preferences.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

const MakerOf<WorldMapWish, WorldMapView> maps{[](const WorldMapWish& wish) { return std::make_unique<WorldMapLayer>(wish); }};

constexpr std::string_view zoomKey = "MAP_USER_SCALE";
constexpr double firstZoom = 1.2;
constexpr float leastZoom = 0.9f, mostZoom = 1.6f;
// Has to stay well below aroundView: after moving 60, at least 80 of the 140 prepared beside the
// view are left, so no bare edge comes into sight. Both are lengths on the map, before zoom.
constexpr float nodesFor = 60;      // how far the map may move before nodes are chosen anew
constexpr float aroundView = 140;   // beside it, nodes stand ready
constexpr float belowView = 220;    // towers reach up into it
constexpr int attackTime = 6;       // seconds that the last blows can be seen

WorldMapMgr& world()
{
    return gModuleMgr.sharedMgr<WorldMapMgr>();
}

// Missing, idle and merely protected blocks count as empty land. The null test comes first, so
// callers may pass on whatever GetPointData returned.
bool stands(const BlockPtr& block)
{
    return block && !block->isIdle() && block->GetBlockCate() != MapBlockCate::Block_ProtectBlock;
}

// The kingdom of the tile plays no part, so callers have to make sure that it is the one shown.
Vec2 placeOf(const Tile& tile)
{
    return MapGrid::mapPosFromTilePos(tile.x, tile.y);
}

// Lights up where the player has tapped.
class TileLight final : public Node {
    void draw(Canvas& canvas, const Paint& paint) override
    {
        const float x = MapGrid::tileSize.width / 2, y = MapGrid::tileSize.height / 2;
        const engine::Color gold = engine::Color::hex(0xF7E3AE, 110);
        const auto corner = [&](float across, float up) { return engine::Vertex{{across, up}, {}, gold}; };
        // Two triangles share the line from left to right and make the lozenge of one tile: left,
        // top, right and then left, right, bottom. They lie around the node's origin, so the light
        // is placed at the middle of a tile.
        const std::array corners{corner(-x, 0), corner(0, y), corner(x, 0), corner(-x, 0), corner(x, 0), corner(0, -y)};
        canvas.triangles(nullptr, corners, paint);
    }
};

}

WorldMapLayer::WorldMapLayer(const WorldMapWish& wish)
    : mainLayer_(wish.mainLayer), start_(wish.tile), kingdom_(gModuleMgr.sharedMgr<PlayerMgr>().GetKingdom())
{
    setName("map");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_ = &add<ScrollView>();
    scroll_->setName("scroll_map");
    scroll_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_->setDirection(ScrollArea::Direction::Both);
    scroll_->setBounces(false);
    scroll_->setShowsBar(false);
    scroll_->setUpright(true);
    scroll_->setInnerSize({MapGrid::mapSize.width, MapGrid::mapSize.height + 3 * MapGrid::tileSize.height});
    scroll_->setZoomLimits(leastZoom, mostZoom);
    // Without a saved value the map opens at 1.2.
    scroll_->setZoom(float(engine::preferences().number(zoomKey, firstZoom)));

    Node& content = scroll_->content();
    content.add<MapGround>(*scroll_);
    // The order of adding is the order of layers: march lines lie over cities and trees, and name
    // plates over both.
    objects_ = &content.add<Node>();
    lines_ = &content.add<Node>();
    plates_ = &content.add<Node>();
    // The content listens for taps without keeping the touch to itself, so that the same finger
    // can still scroll the map.
    content.setSwallows(false);
    content.onTouch({.began = [](const Touch&) { return true; },
                     .moved = {},
                     .ended =
                         [this](const Touch& touch) {
                             // A touch that has wandered was a drag and must not open a tile. The
                             // point is converted into the content's space first, since tiles are
                             // reckoned there and not on the screen.
                             if (!touch.wandered())
                                 interactPosition(MapGrid::tilePosFromLocation(kingdom_, scroll_->content().convertToNode(touch.point)));
                         },
                     .cancelled = {}});

    keep(scroll_->scrolled().connect([this] { scrolled(); }));
    // Zooming changes how much land is visible even if the middle stays put, so the distance test
    // in scrolled() would miss it. Without shownAt_ the next call chooses the nodes anew.
    keep(scroll_->zoomed().connect([this] { shownAt_.reset(); }));
    keep(scroll_->movementEnded().connect([this] { showNearby(); }));
    keep(gViewEvent.addEventListener<event_worldmap_data>([this](const event_worldmap_data& news) { mapdataCallBack(news); }));
    keep(gViewEvent.addEventListener<event_march_stop>([this] { showMarches(); }));
    keep(gViewEvent.addEventListener<event_march_speedup>([this] { showMarches(); }));
    keep(gViewEvent.addEventListener<event_callback_army>([this] { showMarches(); }));
    keep(gViewEvent.addEventListener<event_investigate_success>([this](const event_investigate_success& scouted) {
        if (const auto city = cities_.find(Tile{scouted.point}); city != cities_.end() && city->second)
            city->second->playZhencha();
    }));
    // Names and the like can change without news of the tile. A plate may show the owner or
    // whoever holds the throne, so both are compared with the player who changed.
    keep(gModuleMgr.sharedMgr<OtherMgr>().addModuleEventListener([this](const PlayerEvent& event) {
        for (const auto& [tile, city] : cities_)
            if (city && (city->block().ownerID() == event.PlayerID || city->block().data().thronedata().occupantkingid() == event.PlayerID))
                city->refreshPlate();
    }));
    // show() refuses a city whose lord isn't known yet; now that the data has come, it gets
    // another chance.
    keep(gViewEvent.addEventListener<event_other_city_data_receive>([this] { showNearby(); }));
    // Neither the last seconds of a march nor a moving mark sends an event, so both are looked at
    // once a second.
    keep(engine::scheduler().every(1s, [this] {
        fight();
        showMarks();
    }));
    // While the map moves the clearing is skipped, and tried again five seconds later.
    keep(engine::scheduler().every(5s, [this] {
        if (!scroll_->isMoving())
            world().ClearBlockData();
    }));
}

// The bars around the map come a moment later.
void WorldMapLayer::onEnter()
{
    keep(engine::scheduler().after(1ms, [this] {
        // If the map has already been sent somewhere in the meantime, shownAt_ is set and the
        // start must not pull it back. The introduction is skipped then, too.
        if (shownAt_)
            return;
        if (start_)
            jumpToTilePos(*start_);
        else
            jumpToHome();
        WorldIntroducedWindow::showOnce();
    }));
}

void WorldMapLayer::onExit()
{
    // Narrower than the limits while playing: whoever leaves at 0.9 comes back at 1.0, and 1.6
    // becomes 1.5.
    engine::preferences().set(zoomKey, std::clamp(double(scroll_->zoom()), 1.0, 1.5));
    world().RemoveCenterPoint();
}

// The result may lie outside the map, because a point at its edge can belong to no tile;
// askForLand checks for that.
Tile WorldMapLayer::middle() const
{
    return MapGrid::tilePosFromLocation(kingdom_, scroll_->shownPoint());
}

// Jumps

void WorldMapLayer::jumpToTilePos(const tutorial::MapPointPB& tile)
{
    // A map still gliding would carry the view away from the place just chosen.
    scroll_->stopScrolling();
    scroll_->showPoint(MapGrid::mapPosFromTilePos(tile.x(), tile.y()));
    // A short jump would stay below the distances in scrolled() and change nothing. Forgetting all
    // three places makes the call below choose nodes, ask for land and set the label, even if the
    // view didn't move.
    askedAt_.reset();
    shownAt_.reset();
    told_.reset();
    scrolled();
}

void WorldMapLayer::jumpToHome()
{
    // As long as the home isn't known, the view stays where it is.
    if (const auto home = world().GetCurrentCityPoint())
        jumpToTilePos(*home);
}

void WorldMapLayer::gotoArmyPos(std::int64_t queueID)
{
    // A march that is drawn knows how far it has come, so the view goes to the army itself. A
    // queue that is found neither here nor below leaves the map alone.
    for (const auto& [march, line] : marches_)
        if (march == queueID)
            return jumpToTilePos(MapGrid::tilePosFromLocation(kingdom_, line->armyPlace()).point());
    // It is too far away to be known here: where it goes.
    for (const MarchPtr& march : world().GetCityBattleQueue())
        if (march->queueid() == queueID)
            return jumpToTilePos(march->target());
}

// Scrolling

void WorldMapLayer::scrolled()
{
    // Goes first because it may move the view, and the steps below have to see the corrected
    // point.
    keepInside();
    const Vec2 point = scroll_->shownPoint();
    // Many scroll events fall on the same tile; the label and the arrow are touched only when the
    // middle tile changes.
    if (const Tile tile = middle(); !told_ || *told_ != tile) {
        told_ = tile;
        mainLayer_.setPosLabel(tile.x, tile.y);
        refreshHomeArrow();
    }
    if (!shownAt_ || (point - *shownAt_).length() > nodesFor)
        showNearby();
    const Size view = scroll_->size();
    // The way moved on the map times the zoom is the way on the screen. With a view 720 wide and a
    // zoom of 1.2, new land is asked for after more than 300 on the map, which is 360 or half a
    // view.
    if (!askedAt_ || std::abs(point.x - askedAt_->x) * scroll_->zoom() > view.width / 2 ||
        std::abs(point.y - askedAt_->y) * scroll_->zoom() > view.height / 2)
        askForLand();
}

// The middle of the view stays on the lozenge of the map.
void WorldMapLayer::keepInside()
{
    if (keepsInside_)
        return;
    const Vec2 place = MapGrid::tilesAt(scroll_->shownPoint());
    // Tiles count from 0, so the last one is tiles - 1. The clamp works on tile coordinates, where
    // the lozenge is a plain square.
    const auto most = float(MapGrid::tiles - 1);
    const Vec2 inside{std::clamp(place.x, 0.0f, most), std::clamp(place.y, 0.0f, most)};
    if (inside == place)
        return;
    // Moving the view can call scrolled() and through it this method again; the flag makes that
    // inner call return at once.
    keepsInside_ = true;
    // Turns tile coordinates back into a point on the map. For {0, 0} it gives half the map's
    // width and tiles times the tile height, which is the top corner; a larger x + y lies further
    // down.
    scroll_->showPoint({(MapGrid::tiles / 2.0f - (inside.x - inside.y) / 2) * MapGrid::tileSize.width,
                        (MapGrid::tiles - (inside.x + inside.y) / 2) * MapGrid::tileSize.height});
    keepsInside_ = false;
}

void WorldMapLayer::askForLand()
{
    const Tile tile = middle();
    // Off the map nothing is asked and askedAt_ stays as it was, so the next scroll tries again.
    if (!tile.isOnMap())
        return;
    askedAt_ = scroll_->shownPoint();
    world().SetCenterPoint(tile.point());
}

// At the edge of the view, on the way home.
void WorldMapLayer::refreshHomeArrow()
{
    Button* const arrow = mainLayer_.backButton;
    const auto home = world().GetCurrentCityPoint();
    if (!arrow || !home)
        return;
    const Vec2 way = MapGrid::mapPosFromTilePos(home->x(), home->y()) - scroll_->shownPoint();
    const Size view = scroll_->size();
    const float zoom = scroll_->zoom();
    const Vec2 room{view.width / 2 - 46, view.height / 2 - 300};  // above the news
    // The arrow is for a home out of sight. The height counts 150 less, so that a home near the
    // upper or lower border gets an arrow already.
    const bool isFar = std::abs(way.x) * zoom > view.width / 2 || std::abs(way.y) * zoom > view.height / 2 - 150;
    arrow->setVisible(isFar);
    if (!isFar)
        return;
    // Shortens the way until it fits the room in both directions. In a view of 720 by 1280 the
    // room is 314 by 340; a home 1000 to the right and 200 up gives the smaller share 0.314 and an
    // arrow at about 674, 703. Zoom would stretch both parts alike and isn't needed. The 1.0f
    // keeps a home straight above or beside from dividing by zero.
    const float share = std::min(room.x / std::max(1.0f, std::abs(way.x)), room.y / std::max(1.0f, std::abs(way.y)));
    Vec2 place{view.width / 2 + way.x * share, view.height / 2 + way.y * share};
    // The map's buttons stand in the upper right corner.
    if (place.y > view.height - 470)
        place.x = std::min(place.x, view.width - 110);
    arrow->setPosition(place);
}

// What stands on the map

void WorldMapLayer::mapdataCallBack(const event_worldmap_data& news)
{
    for (const auto& point : news.pointList) {
        const Tile tile{point};
        const BlockPtr block = world().GetPointData(tile);
        // Only a node whose block no longer stands is taken away here; one that merely changed is
        // refreshed by show() through showNearby below.
        if (const auto city = cities_.find(tile); city != cities_.end() && !stands(block)) {
            // What stood here is asked of the node, since the model has nothing on this tile any
            // more.
            if (city->second && city->second->block().GetBlockCate() == MapBlockCate::Block_Monster)
                city->second->playDeathAnimation();
            else if (city->second)
                city->second->remove();
            // Forgotten at once, even while a monster is still dying, so that whatever appears
            // next on the tile gets a node of its own.
            cities_.erase(city);
        }
    }
    if (!news.pointList.empty())
        showNearby();
    if (!news.pointList.empty() || news.push_state)
        showMarches();
}

bool WorldMapLayer::isShaded(const Tile& tile) const
{
    // A city or the throne at 10, 10 keeps the whole square from 9 to 11 free of trees. Anything
    // else there clears its own tile and those at 9, 10 and 10, 9.
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
            if (const BlockPtr block = world().GetPointData(Tile{kingdom_, tile.x + dx, tile.y + dy}); stands(block)) {
                const bool isLarge = block->GetBlockCate() == MapBlockCate::Block_City || block->isThroneSite();
                if (isLarge || (dx >= 0 && dy >= 0 && dx + dy < 2))
                    return true;
            }
    return false;
}

// Tells whether the tile is taken by a node. A city still waiting gives false, yet its tile stays
// free of trees, because isShaded looks at the block alone.
bool WorldMapLayer::show(const Tile& tile)
{
    const BlockPtr block = world().GetPointData(tile);
    if (!stands(block))
        return false;
    // A city waits for its lord.
    if (block->GetBlockCate() == MapBlockCate::Block_City && !block->GetCityData())
        return false;
    // Makes an empty entry if there is none. An entry whose node has gone is treated the same way
    // and filled again.
    auto& city = cities_[tile];
    if (city) {
        city->refreshLayer(block);
        return true;
    }
    auto view = std::make_unique<CitiesLayer>(block, *plates_);
    view->setPosition(placeOf(tile));
    view->refreshPlate();
    view->onTap([this, tile] { interactPosition(tile); });
    // The order grows towards the lower edge, so whatever stands nearer covers what is behind: 5,
    // 6 gets 21 and 5, 5 gets 20.
    city = objects_->addChild(std::move(view), tile.x + tile.y + 10);
    return true;
}

// What only this player sees. It may come, go or move at any time.
void WorldMapLayer::showMarks()
{
    for (const MapMark* const mark : MapMark::all()) {
        const auto place = mark->find();
        NodeRef<>& node = marks_[mark];
        // The map shows one kingdom, so a mark in another one is taken off just like a mark
        // without a place. Its picture is made again when it returns.
        if (!place || place->kingdom() != kingdom_) {
            if (node)
                node->remove();
            continue;
        }
        const Tile tile{*place};
        if (!node) {
            Node& picture = objects_->add<Image>(mark->picture);
            picture.setName(std::string{mark->name});
            picture.setAnchor({0.5f, 0.3f});
            picture.onTap(mark->tap);
            node = picture;
        }
        node->setPosition(placeOf(tile));
        // One more than a city on the same tile gets, so the mark lies over it.
        node->setOrder(tile.x + tile.y + 11);
    }
}

void WorldMapLayer::showNearby()
{
    const Rect view = shownArea(*scroll_);
    shownAt_ = view.middle();
    // More is added below than above, because something tall whose foot is under the view can
    // still reach into it.
    const Rect area{view.x - aroundView, view.y - belowView, view.width + 2 * aroundView, view.height + belowView + aroundView};
    // Also clears entries whose node has gone by other means.
    std::erase_if(cities_, [&](auto& entry) {
        if (entry.second && !area.contains(placeOf(entry.first)))
            entry.second->remove();
        return !entry.second || !area.contains(placeOf(entry.first));
    });
    // Collects the tiles where neither an object nor its surroundings are in the way. It is filled
    // completely before any scenery is touched, since both steps below follow it.
    std::set<Tile> bare;
    MapGrid::forTilesIn(area, [&](int x, int y) {
        const Tile tile{kingdom_, x, y};
        if (tile.isOnMap() && !show(tile) && !isShaded(tile))
            bare.insert(tile);
    });
    // Trees go when they are out of reach and also when something has settled on or beside their
    // tile.
    std::erase_if(scenery_, [&](auto& entry) {
        const bool goes = !bare.contains(entry.first);
        if (goes && entry.second)
            entry.second->remove();
        return goes;
    });
    // The entry is made before the scenery and stays null for bare land. So a tile is asked for
    // scenery once while it is near, not at every call.
    for (const Tile& tile : bare)
        if (const auto [entry, isNew] = scenery_.try_emplace(tile, nullptr); isNew)
            if (NodePtr<> scenery = makeScenery(tile.x, tile.y)) {
                scenery->setPosition(placeOf(tile));
                entry->second = &objects_->addChild(std::move(scenery), tile.x + tile.y + 10);
            }
}

// Marches

void WorldMapLayer::showMarch(const MarchPtr& march)
{
    // Comes before the entry is made, so marches_ never holds an empty line and its readers
    // needn't check for one.
    if (march->timeinfo().remaining() <= 0 || Tile{march->out()} == Tile{march->target()})
        return;
    MarchLine*& line = marches_[march->queueid()];
    // On the same way the line stays and just takes the newer record, for example with less time
    // left. If either end has changed, the line is drawn anew.
    if (line && Tile{line->march().out()} == Tile{march->out()} && Tile{line->march().target()} == Tile{march->target()})
        return line->setMarch(march);
    if (line)
        line->remove();
    line = &lines_->add<MarchLine>(march, placeOf(Tile{march->out()}), placeOf(Tile{march->target()}));
}

void WorldMapLayer::showMarches()
{
    // A march can be listed both where it started and where it will arrive; the key by queue id
    // lets it count once.
    std::map<std::int64_t, MarchPtr> all;
    for (const auto& [tile, block] : world().mapdata())
        for (const auto& list : {block->GetOutArmyList(), block->GetArriveArmyList()})
            for (const MarchPtr& march : list)
                if (march->timeinfo().remaining() > 0)
                    all.try_emplace(march->queueid(), march);
    std::erase_if(marches_, [&](auto& entry) {
        const bool isOver = !all.contains(entry.first);
        if (isOver)
            entry.second->remove();
        return isOver;
    });
    for (const auto& [queue, march] : all)
        showMarch(march);
}

// Whoever attacks can be seen to fight before the news of it come.
void WorldMapLayer::fight()
{
    // Forgets marches that are over, so the set doesn't grow and an id that comes back can fight
    // again.
    std::erase_if(fighting_, [this](std::int64_t march) { return !marches_.contains(march); });
    for (const auto& [queue, line] : marches_) {
        const auto& march = line->march();
        const BlockPtr target = world().GetPointData(march.target());
        // The insert stands last on purpose: it is reached when the other conditions hold, and
        // succeeds once for each march. Put earlier, it would mark the march too soon and the
        // attack would never play.
        if (march.cate() == BattleQueue_Cate::BattleQueue_Battle && march.timeinfo().remaining() <= attackTime && stands(target) &&
            target->GetBlockCate() != MapBlockCate::Block_Resources && fighting_.insert(queue).second)
            line->playAttack();
    }
}

// Taps

void WorldMapLayer::interactPosition(const Tile& tapped)
{
    if (scroll_->isMoving() || !tapped.isOnMap())
        return;
    // Marks lie over the land, so they get the tap before the tile beneath them.
    for (const MapMark* const mark : MapMark::all())
        if (const auto place = mark->find(); place && Tile{*place} == tapped)
            return mark->tap();
    Tile tile = tapped;
    const auto throne = world().getThronePos(Thorne::Throne);
    // The throne covers three by three tiles. With its middle at 50, 50 a tap on 49, 51 counts as
    // 50, 50, and the light grows to three times its size to match.
    const bool isThrone = throne && std::abs(throne->x() - tile.x) <= 1 && std::abs(throne->y() - tile.y) <= 1;
    if (isThrone)
        tile = Tile{kingdom_, throne->x(), throne->y()};
    // The window opens at the end of the light's own actions, so taking away an earlier light also
    // calls off its window.
    if (light_)
        light_->remove();
    Node& light = scroll_->content().add<TileLight>();
    light_ = light;
    light.setPosition(placeOf(tile));
    light.setScale(isThrone ? 3.0f : 1.0f);
    light.setOpacity(0);
    // The light comes and goes within 600 ms, and the window waits until it is over.
    light.run(sequence(fadeTo(300ms, 1), fadeTo(300ms, 0), call([this, tile] {
                           light_->remove();
                           showTileWindow(tile.point());
                       })));
}
