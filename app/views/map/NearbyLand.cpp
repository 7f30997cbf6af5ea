/*
 * A piece of the map that can be scrolled and zoomed, with numbered signs and a light on the
 * chosen place. New places or a new size make lookAtNearest pick the middle and the zoom;
 * scrolling and zooming lead to fill, which loads the objects around the view and sets the signs.
 * Both kinds of work wait in the one scheduled call filling_. The tags of the signs are indices
 * into places_, so the two must change together.
 */
#include "app/views/map/NearbyLand.h"

#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/map/LandView.h"
#include "app/views/map/MapCitiesLayer.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "engine/layout/Layout.h"
#include "engine/node/Pace.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <string>
#include <utility>

using namespace std::chrono_literals;

namespace {

// The own castle may push the view out to 0.28, further places only to 0.34.
constexpr float furthest = 0.28f, furthestForMore = 0.34f, nearest = 1;  // zoom
constexpr float aboveNumbers = 46, belowWords = 34;  // on the screen

// Two places with what belongs to them.
class Surroundings {
public:
    explicit Surroundings(Vec2 place) : low_(place), high_(place) {}

    // Returns a copy, so that a place can be tried and dropped if it needs too much room.
    Surroundings with(Vec2 place) const
    {
        Surroundings larger = *this;
        larger.low_ = {std::min(low_.x, place.x), std::min(low_.y, place.y)};
        larger.high_ = {std::max(high_.x, place.x), std::max(high_.y, place.y)};
        return larger;
    }
    // The tighter side decides. For two places 400 apart in x and a view of 400 by 480, the width
    // gives 400 / 608, about 0.66, and the height 400 / 200 = 2, so it is 0.66. The margins keep
    // the divisors above 0 even for a single place.
    float zoomFor(Size view) const
    {
        return std::min(view.width / (high_.x - low_.x + 2 * beside), (view.height - aboveNumbers - belowWords) / (high_.y - low_.y + above + below));
    }
    Vec2 middle() const { return (low_ + high_) * 0.5f + Vec2{0, (above - below) / 2}; }

private:
    static constexpr float beside = 104, above = 110, below = 90;  // a castle at peace stands below a dome
    Vec2 low_, high_;
};

} // namespace

NearbyLand::NearbyLand(std::function<void(const Tile&)> tapped) : tapped_(std::move(tapped))
{
    setUpright(true);
    scroll_ = &add<ScrollView>();
    scroll_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_->setDirection(ScrollArea::Direction::Both);
    scroll_->setBounces(false);
    scroll_->setShowsBar(false);
    scroll_->setInnerSize(MapGrid::mapSize);
    scroll_->setZoomLimits(furthest, nearest);
    Node& content = scroll_->content();
    ground_ = &content.add<MapGround>(*scroll_);
    ground_->setMap(crossServerMgr().map());
    // Added before the cities, so that the light lies below them.
    light_ = &content.add<Image>("glow_gold");
    light_->setSize({330, 230});
    light_->setBlend(Blend::Add);
    light_->setOpacity(0.75f);
    light_->setVisible(false);
    auto& plates = add<Node>();  // the rows tell names and levels
    plates.setVisible(false);
    objects_ = &content.add<MapCitiesLayer>(playerMgr().GetKingdom(), plates, [this](const Tile& tile) {
        // A finger that stops a moving map does not choose what lies under it.
        if (scroll_->isMoving())
            return;
        choose(tile);
        tapped_(tile);
    });
    numbers_ = &content.add<Node>();
    keep(scroll_->scrolled().connect([this] { fillSoon(); }));
    keep(scroll_->zoomed().connect([this] { fillSoon(); }));
    letRest(*this, [] { return true; });
}

NearbyLand::~NearbyLand() = default;

void NearbyLand::show(const std::vector<BlockPtr>& places)
{
    std::vector<Tile> tiles;
    for (const BlockPtr& place : places)
        tiles.emplace_back(place->GetPoint());
    objects_->alsoShow(places);
    // Forgetting the filled area makes the next fill load the objects again, even if the view has
    // not moved.
    filled_.reset();
    fillSoon();
    // The same places again leave the player's choice and his view alone.
    if (tiles == places_)
        return;
    places_ = std::move(tiles);
    numbers_->removeChildren();
    // The nearer one lies above.
    for (std::size_t number = std::min(places_.size(), mostNumbers); number-- > 0;) {
        auto& sign = numbers_->add<Node>();
        sign.addChild(loadLayout("place_number"));
        sign.get<Label>("lab_number").setText(std::to_string(number + 1));
        sign.setTag(static_cast<int>(number));
    }
    light_->setVisible(!places_.empty());
    if (!places_.empty())
        choose(places_.front());
    lookAtNearest();
}

void NearbyLand::choose(const Tile& place)
{
    light_->setPosition(MapGrid::placeOf(place));
}

void NearbyLand::goTo(const Tile& place)
{
    choose(place);
    scroll_->showPoint(MapGrid::placeOf(place), wayToPlace);
}

// The nearest place, the own castle, and as many others as fit, all as near as they allow.
void NearbyLand::lookAtNearest()
{
    const Size view = size();
    const auto home = worldMapMgr().GetCurrentCityPoint();
    std::vector<Vec2> wanted;
    for (const Tile& place : places_)
        wanted.push_back(MapGrid::placeOf(place));
    wanted.resize(std::min(wanted.size(), mostNumbers));
    if (wanted.empty() && home)
        wanted.push_back(MapGrid::placeOf(Tile{*home}));
    // Without a height there is no zoom to reckon; layOut calls again once the size is known.
    if (wanted.empty() || view.height <= 0)
        return;
    Surroundings seen{wanted.front()};
    // A place that would need too small a zoom is passed over, but a later one may still fit.
    const auto include = [&](Vec2 place, float leastZoom) {
        if (const Surroundings larger = seen.with(place); larger.zoomFor(view) >= leastZoom)
            seen = larger;
    };
    // The castle comes before the other places, so that they cannot use up its room.
    if (home)
        include(MapGrid::placeOf(Tile{*home}), furthest);
    for (const Vec2 place : wanted)
        include(place, furthestForMore);
    const float zoom = std::clamp(seen.zoomFor(view), furthest, nearest);
    // The numbers need 12 more above than the words need below, so the middle moves up by 6 on the
    // screen, which is 12 on the map at zoom 0.5.
    scroll_->showPoint(seen.middle() + Vec2{0, (aboveNumbers - belowWords) / 2 / zoom}, {}, zoom);
}

void NearbyLand::layOut()
{
    Node::layOut();
    // May replace a waiting fill, as this call fills too.
    if (std::exchange(shownFor_, size()) != size())
        filling_ = scheduler().after({}, [this] {
            lookAtNearest();
            fill();
        });
}

// Never while something is being laid out.
void NearbyLand::fillSoon()
{
    // One waiting call serves any number of scroll steps.
    if (!filling_)
        filling_ = scheduler().after({}, [this] { fill(); });
}

void NearbyLand::fill()
{
    // Must be ended here, or fillSoon would take it for still waiting and never plan another.
    filling_.end();
    const Rect view = shownArea(*scroll_);
    // Small steps keep the loaded objects; only a new view size, as after zooming, or a middle too
    // far from the last one loads again.
    if (!filled_ || filled_->width != view.width || filled_->height != view.height ||
        (filled_->middle() - view.middle()).length() > LandView::nodesFor) {
        filled_ = view;
        objects_->show(view);
        ground_->setGardens(objects_->gardensIn(view));
    }
    placeNumbers(view);
}

// Numbers keep their size at every zoom, and are only seen whole.
void NearbyLand::placeNumbers(const Rect& view)
{
    constexpr float aboveFoot = 56, half = 23;
    for (const auto& sign : numbers_->children()) {
        const Vec2 foot = MapGrid::placeOf(places_[static_cast<std::size_t>(sign->tag())]) + Vec2{0, aboveFoot};
        // Sizes on the screen become sizes on the map: at zoom 0.5 the half width of 23 takes 46.
        // The sign stands on its foot, so it reaches two halves up.
        const float side = half / scroll_->zoom();
        sign->setPosition(foot);
        sign->setScale(1 / scroll_->zoom());
        sign->setVisible(foot.x - side >= view.x && foot.x + side <= view.right() && foot.y >= view.y + belowWords / scroll_->zoom() &&
                         foot.y + 2 * side <= view.top());
    }
}
