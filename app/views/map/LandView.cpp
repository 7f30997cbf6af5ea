/*
 * Makes a scroll view into the land that fingers drag, pinch and tap. A touch that ends without
 * wandering goes to the tapped callback in the content's own coordinates. Scrolling runs through
 * keepInside, which brings the middle of the view back into the area; zooming sets a timer that
 * leads to endZoom.
 */
#include "app/views/map/LandView.h"

#include "app/views/map/MapGrid.h"
#include "app/views/map/MapGround.h"
#include "engine/Preferences.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr std::string_view zoomKey = "MAP_USER_SCALE";
constexpr double firstZoom = 1.2;
constexpr float leastZoom = 0.9f, mostZoom = 1.6f;
constexpr float leastRestingZoom = 1, mostRestingZoom = 1.5f;

class TileLight final : public Node {
    void draw(Canvas& canvas, const Paint& paint) override
    {
        const float x = MapGrid::tileSize.width / 2, y = MapGrid::tileSize.height / 2;
        const engine::Color gold = engine::Color::hex(0xF7E3AE, 110);
        const auto corner = [&](float across, float up) { return engine::Vertex{{across, up}, {}, gold}; };
        // Two triangles share the line from left to right and make one tile, 128 to each side and
        // 64 up and down, around the node's own middle.
        const std::array corners{corner(-x, 0), corner(0, y), corner(x, 0), corner(-x, 0), corner(x, 0), corner(0, -y)};
        canvas.triangles(nullptr, corners, paint);
    }
};

}

LandView::LandView(const Rect& area, std::function<void(Vec2)> tapped) : area_(area)
{
    setName("scroll_map");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setDirection(Direction::Both);
    setBounces(false);
    setShowsBar(false);
    setUpright(true);
    // Tile 0,0 has its middle exactly at mapSize.height, so the land needs room above it.
    setInnerSize({MapGrid::mapSize.width, MapGrid::mapSize.height + 3 * MapGrid::tileSize.height});
    setZoomLimits(leastZoom, mostZoom);
    setZoom(float(engine::preferences().number(zoomKey, firstZoom)));
    ground_ = &content().add<MapGround>(*this);
    content().setSwallows(false);
    content().onTouch({.began = [](const Touch&) { return true; },
                       .moved = {},
                       .ended =
                           [this, tapped = std::move(tapped)](const Touch& touch) {
                               if (!touch.wandered())
                                   tapped(content().convertToNode(touch.point));
                           },
                       .cancelled = {}});
    keep(scrolled().connect([this] { keepInside(); }));
    keep(zoomed().connect([this] { zoomEnds_ = engine::scheduler().after(300ms, [this] { endZoom(); }); }));
}

void LandView::onExit()
{
    ScrollView::onExit();
    // Left in the middle of a pinch at 1.6, the map stores 1.5 and opens with that.
    engine::preferences().set(zoomKey, double(std::clamp(zoom(), leastRestingZoom, mostRestingZoom)));
}

// Fingers may pull a little further than the map stays.
void LandView::endZoom()
{
    const float resting = std::clamp(zoom(), leastRestingZoom, mostRestingZoom);
    if (resting != zoom())
        showPoint(shownPoint(), 0.2s, resting);
}

void LandView::keepInside()
{
    if (keepsInside_)
        return;
    // The area is a rectangle in tiles but a lozenge on the map, so it is clamped in tiles: with
    // an area from 0 to 10, tile 12,4 becomes 10,4.
    const Vec2 place = MapGrid::tilesAt(shownPoint());
    const Vec2 inside{std::clamp(place.x, area_.x, area_.right()), std::clamp(place.y, area_.y, area_.top())};
    if (inside == place)
        return;
    // showPoint may scroll and so call keepInside again; the flag ends that at once.
    keepsInside_ = true;
    showPoint(MapGrid::placeOf(inside));
    keepsInside_ = false;
}

void LandView::light(Vec2 place, float tiles, std::function<void()> then)
{
    if (light_)
        light_->remove();
    Node& lozenge = content().add<TileLight>();
    light_ = lozenge;
    lozenge.setPosition(place);
    lozenge.setScale(tiles);
    lozenge.setOpacity(0);
    // The answer comes 600 ms after the tap, when the light has faded.
    lozenge.run(sequence(fadeTo(300ms, 1), fadeTo(300ms, 0), call([this, then = std::move(then)] {
                             light_->remove();
                             then();
                         })));
}
