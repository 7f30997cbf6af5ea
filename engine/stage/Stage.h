#pragma once

#include "engine/node/Action.h"
#include "engine/node/Node.h"
#include "engine/stage/Space.h"

namespace engine {

class Stage;

// Something that stands on a stage. Whatever is added to it (a Figure, a name, a bar, particles) faces the viewer like
// cardboard, drawn as large as its distance makes it, and is tapped like any other node.
class Body : public Node {
public:
    void setPlace(Vec3 place);
    Vec3 place() const { return place_; }
    void setTurn(Vec3 degrees);  // only planes and boxes show it
    Vec3 turn() const { return turn_; }
    // Higher layers are drawn over lower ones, whatever the distance; the ground lies in one below 0.
    void setLayer(int layer);
    int layer() const { return layer_; }
    void follow(Body& leader, Vec3 offset);  // a rider, a shadow, a bar above a head

    std::string_view kind() const override { return "body"; }

protected:
    friend class Stage;
    virtual bool isFlat() const { return true; }  // false: draws itself in depth
    Stage* stage() const;

private:
    void changed();

    Vec3 place_;
    Vec3 turn_;
    Vec3 offset_;
    NodeRef<Body> leader_;
    int layer_ = 0;
};

// A textured rectangle round its place. It stands upright and faces +z until it's turned; {-90, 0, 0} lays it down.
class Plane : public Body {
public:
    Plane(std::string_view picture, Size size);

    void setTiles(int across, int up);  // so often the picture repeats
    std::string_view kind() const override { return "plane"; }
    bool contains(Vec2 own) const override;

protected:
    bool isFlat() const override { return false; }
    void draw(Canvas& canvas, const Paint& paint) override;
    // `right` and `up` are its edges; `light` darkens its colours.
    void drawSide(Canvas& canvas, const Paint& paint, Vec3 middle, Vec3 right, Vec3 up, float light) const;

    const Frame* frame_;
    Size extent_;

private:
    int tilesAcross_ = 1;
    int tilesUp_ = 1;
};

// A textured box that stands on its place.
class Box : public Plane {
public:
    Box(std::string_view picture, Vec3 size);
    std::string_view kind() const override { return "box"; }
    bool contains(Vec2 own) const override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;

private:
    struct Side {
        Vec3 middle, right, up;
        float light;
    };
    std::vector<Side> sides() const;  // those that face the viewer

    Vec3 box_;
};

// A view into a space with depth. Bodies are its children; what stands further away is drawn first and covered by what
// stands nearer. Other children lie over it like over any node.
class Stage : public Node {
public:
    Stage();

    void setCamera(const Camera3& camera);
    const Camera3& camera() const { return camera_; }

    Camera3::Seen see(Vec3 point) const { return camera_.see(point, size()); }
    // The nearest body that is drawn at this point.
    Body* pick(Vec2 own) const;

    std::string_view kind() const override { return "stage"; }

protected:
    friend class Body;
    void layOut() override;
    Size measure(Size given) override;

private:
    void arrange(Body& body);

    Camera3 camera_;
};

ActionPtr travelTo(Seconds time, Vec3 place);  // for bodies
ActionPtr turnTo(Seconds time, Vec3 degrees);

}  // namespace engine
