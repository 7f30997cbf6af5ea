/*
 * Arranges bodies in a perspective view, draws planes and boxes as meshes of triangles and finds
 * the body under a point. A changed body asks its stage for a new layout, in which `arrange` turns
 * place, distance and layer into a node's position, scale and order. Planes and boxes get only the
 * order from it and project their own corners through the stage's camera, both to draw and to test
 * a hit. The actions at the end move a body through its setters, so every step of theirs takes the
 * same path.
 */
#include "engine/stage/Stage.h"

#include <algorithm>
#include <array>
#include <vector>

namespace engine {
namespace {

// Distance shifts the order by at most 450,000 either way, so neighbouring layers can't mix. In a
// 32-bit int, layers have to stay within 2147 of 0.
constexpr int layerStep = 1'000'000;
constexpr float finestCell = 40;  // units; a picture is bent to the perspective cell by cell
constexpr int mostCells = 16;

bool isInside(const std::array<Vec2, 4>& corners, Vec2 point)
{
    // Inside means on the same side of all four edges. Either side will do, because the corners
    // run the other way round when a plane is seen from behind.
    int left = 0;
    int right = 0;
    for (std::size_t i = 0; i < 4; ++i) {
        const Vec2 edge = corners[(i + 1) % 4] - corners[i];
        const Vec2 way = point - corners[i];
        (edge.x * way.y - edge.y * way.x >= 0 ? left : right)++;
    }
    return left == 0 || right == 0;
}

}  // namespace

Stage* Body::stage() const
{
    // Null unless the direct parent is a stage; a body inside another body has none.
    return dynamic_cast<Stage*>(parent());
}

void Body::changed()
{
    if (Stage* on = stage())
        on->invalidateLayout();
    redraw();
}

void Body::setPlace(Vec3 place)
{
    if (place == place_)
        return;
    place_ = place;
    changed();
}

void Body::setTurn(Vec3 degrees)
{
    if (degrees == turn_)
        return;
    turn_ = degrees;
    changed();
}

void Body::setLayer(int layer)
{
    layer_ = layer;
    changed();
}

void Body::follow(Body& leader, Vec3 offset)
{
    leader_ = NodeRef<Body>(leader);
    offset_ = offset;
    changed();
}

Plane::Plane(std::string_view picture, Size size) : frame_(&pictures().frame(picture)), extent_(size) {}

void Plane::setTiles(int across, int up)
{
    tilesAcross_ = std::max(1, across);
    tilesUp_ = std::max(1, up);
    redraw();
}

void Plane::draw(Canvas& canvas, const Paint& paint)
{
    drawSide(canvas, paint, place(), turned({extent_.width, 0, 0}, turn()), turned({0, extent_.height, 0}, turn()), 1);
}

void Plane::drawSide(Canvas& canvas, const Paint& paint, Vec3 middle, Vec3 right, Vec3 up, float light) const
{
    const Stage* on = stage();
    if (!on)
        return;
    const auto cellsFor = [](float length, int tiles) {
        // 100 units make 2 cells, and 3 tiles raise that to 3. 1000 units are held at 16 cells,
        // and 3 tiles raise that to 18, so the limit can be passed a little.
        const int cells = std::clamp(int(length / finestCell), 1, mostCells);
        return (cells + tiles - 1) / tiles * tiles;  // no cell lies on two tiles
    };
    const int across = cellsFor(right.length(), tilesAcross_);
    const int high = cellsFor(up.length(), tilesUp_);
    const auto shade = std::uint8_t(255 * light);

    // Row by row from the bottom, `across + 1` to a row. Neighbouring cells share these corners,
    // and the index sums below rely on this order.
    std::vector<Camera3::Seen> corners;
    for (int row = 0; row <= high; ++row) {
        for (int column = 0; column <= across; ++column)
            corners.push_back(on->see(middle + right * (float(column) / float(across) - 0.5f) + up * (float(row) / float(high) - 0.5f)));
    }
    std::vector<Vertex> triangles;
    for (int row = 0; row < high; ++row) {
        for (int column = 0; column < across; ++column) {
            const auto corner = [&](int x, int y) {
                const Camera3::Seen& seen = corners[std::size_t((row + y) * (across + 1) + column + x)];
                // With 6 cells on 3 tiles, cell 3 runs from 0.5 to 1 and cell 4 starts again at 0.
                // A shared corner therefore needs a different value for each of its cells, which
                // is why vertices aren't shared.
                const auto within = [](int cell, int cells, int tiles, int edge) {
                    const int each = cells / tiles;
                    return float(cell % each + edge) / float(each);
                };
                return Vertex{seen.place, {within(column, across, tilesAcross_, x), within(row, high, tilesUp_, y)}, {shade, shade, shade, 255}};
            };
            const auto depth = [&](int x, int y) { return corners[std::size_t((row + y) * (across + 1) + column + x)].depth; };
            const float nearest = std::min({depth(0, 0), depth(1, 0), depth(0, 1), depth(1, 1)});
            const float farthest = std::max({depth(0, 0), depth(1, 0), depth(0, 1), depth(1, 1)});
            // A cell is left out whole as soon as one corner is out of range. Behind the camera
            // `see` works with a floored depth, and such a corner would tear the cell across the
            // view.
            if (nearest < on->camera().nearest || farthest > on->camera().farthest)
                continue;
            for (const Vertex& vertex : {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 0), corner(1, 1), corner(0, 1)})
                triangles.push_back(vertex);
        }
    }
    canvas.triangles(frame_, triangles, paint);
}

static std::array<Vec2, 4> cornersOnScreen(const Stage& stage, Vec3 middle, Vec3 right, Vec3 up)
{
    const auto at = [&](float x, float y) { return stage.see(middle + right * x + up * y).place; };
    return {at(-0.5f, -0.5f), at(0.5f, -0.5f), at(0.5f, 0.5f), at(-0.5f, 0.5f)};
}

bool Plane::contains(Vec2 own) const
{
    // `own` is compared directly with places on the stage. That holds while the plane has no
    // position or scale as a node, and `arrange` gives it none.
    const Stage* on = stage();
    return on && on->see(place()).depth > on->camera().nearest &&
           isInside(cornersOnScreen(*on, place(), turned({extent_.width, 0, 0}, turn()), turned({0, extent_.height, 0}, turn())), own);
}

Box::Box(std::string_view picture, Vec3 size) : Plane(picture, {size.x, size.y}), box_(size) {}

std::vector<Box::Side> Box::sides() const
{
    const Stage* on = stage();
    if (!on)
        return {};
    const Vec3 x = turned({box_.x, 0, 0}, turn());
    const Vec3 y = turned({0, box_.y, 0}, turn());
    const Vec3 z = turned({0, 0, box_.z}, turn());
    // The place is the middle of the underside, so the box's middle lies half its height along its
    // own turned y.
    const Vec3 middle = place() + y * 0.5f;
    std::vector<Side> seen;
    const auto add = [&](Vec3 out, Vec3 right, Vec3 up, float light) {
        const Vec3 center = middle + out * 0.5f;
        // Only sides with the camera on their outer side are kept. On a box these don't cover one
        // another, so they need no sorting.
        if (dot(out, on->camera().position - center) > 0)
            seen.push_back({center, right, up, light});
    };
    // Light comes from the upper right.
    add(z, x, y, 0.85f);
    add(z * -1, x * -1, y, 0.7f);
    add(x, z * -1, y, 0.95f);
    add(x * -1, z, y, 0.6f);
    add(y, x, z * -1, 1);
    return seen;
}

void Box::draw(Canvas& canvas, const Paint& paint)
{
    for (const Side& side : sides())
        drawSide(canvas, paint, side.middle, side.right, side.up, side.light);
}

bool Box::contains(Vec2 own) const
{
    // Without a stage `sides` is empty, so `stage()` isn't null where it's used here.
    return std::ranges::any_of(sides(), [&](const Side& side) { return isInside(cornersOnScreen(*stage(), side.middle, side.right, side.up), own); });
}

Stage::Stage()
{
    setUpright(true);
}

void Stage::setCamera(const Camera3& camera)
{
    if (camera == camera_)
        return;
    camera_ = camera;
    invalidateLayout();
    redraw();
}

Size Stage::measure(Size given)
{
    return given;
}

void Stage::layOut()
{
    Node::layOut();
    // Runs in the order of the children: a body that follows a follower gets this layout's place
    // only if its leader comes before it.
    for (const auto& child : children()) {
        if (auto* body = dynamic_cast<Body*>(child.get()))
            arrange(*body);
    }
}

void Stage::arrange(Body& body)
{
    // Written directly, since `setPlace` would ask for another layout during this one. It replaces
    // any place the follower was given; once there is no leader, the last one stays.
    if (const Body* leader = body.leader_.get())
        body.place_ = leader->place_ + body.offset_;
    const Camera3::Seen seen = camera_.see(body.place_, size());
    if (body.isFlat()) {
        const bool inView = seen.depth > camera_.nearest && seen.depth < camera_.farthest;
        body.setPosition(seen.place);
        // Scale 0 hides a body out of range, and `pick` passes over it for the same reason.
        body.setScale(inView ? seen.scale : 0);
    }
    // Nearer means higher. At depth 800, layer 0 gives -4000 and layer -1 gives -1,004,000.
    body.setOrder(body.layer_ * layerStep - int(std::clamp(seen.depth, -9e4f, 9e4f) * 5));
}

Body* Stage::pick(Vec2 own) const
{
    const Vec2 world = convertToWorld(own);
    // The lambda is handed to itself as `again`, so that it can go down through the children. A
    // hit on a descendant counts for the body.
    const auto isHit = [&](const Node& node, const auto& again) -> bool {
        if (!node.isVisible() || node.scale() == Vec2{})
            return false;
        if (node.contains(node.convertToNode(world)))
            return true;
        return std::ranges::any_of(node.children(), [&](const auto& child) { return again(*child, again); });
    };
    Body* nearest = nullptr;
    for (const auto& child : children()) {
        auto* body = dynamic_cast<Body*>(child.get());
        // At equal order the later child wins. Comparing orders first spares the hit test for
        // bodies that couldn't win.
        if (body && (!nearest || body->order() >= nearest->order()) && isHit(*body, isHit))
            nearest = body;
    }
    return nearest;
}

static ActionPtr lead(Seconds time, Vec3 target, Vec3 (Body::*now)() const, void (Body::*set)(Vec3))
{
    // Where the way begins is known only when it does.
    class Lead final : public Action {
    public:
        Lead(Seconds time, Vec3 to, Vec3 (Body::*now)() const, void (Body::*set)(Vec3)) : time_(time), to_(to), now_(now), set_(set) {}
        void start(Node& node) override
        {
            past_ = {};
            from_ = (dynamic_cast<Body&>(node).*now_)();
        }
        std::optional<Seconds> step(Node& node, Seconds time) override
        {
            past_ += time;
            // Comparing first also keeps a time of 0 from being divided by; the body then arrives
            // in its first step.
            const float share = past_ >= time_ ? 1 : float(past_ / time_);
            (dynamic_cast<Body&>(node).*set_)(from_ + (to_ - from_) * (easing_ ? easing_(share) : share));
            // Time left over is handed back once the target is reached; nothing means the action
            // still runs.
            return past_ >= time_ ? std::optional(past_ - time_) : std::nullopt;
        }
        Seconds duration() const override { return time_; }
        void setEasing(Easing easing) override { easing_ = easing; }

    private:
        Seconds time_, past_{};
        Vec3 from_, to_;
        Vec3 (Body::*now_)() const;
        void (Body::*set_)(Vec3);
        Easing easing_ = nullptr;
    };
    return std::make_unique<Lead>(time, target, now, set);
}

ActionPtr travelTo(Seconds time, Vec3 place)
{
    return lead(time, place, &Body::place, &Body::setPlace);
}

ActionPtr turnTo(Seconds time, Vec3 degrees)
{
    // Each angle goes straight to its number: from 350 to 10 it turns back by 340 degrees, not on
    // by 20.
    return lead(time, degrees, &Body::turn, &Body::setTurn);
}

}  // namespace engine
