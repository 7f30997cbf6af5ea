#pragma once

#include "engine/Geometry.h"

#include <optional>

// Places in depth: x to the right, y up, z towards the viewer.
namespace engine {

struct Vec3 {
    float x = 0;
    float y = 0;
    float z = 0;

    friend bool operator==(const Vec3&, const Vec3&) = default;
    friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec3 operator*(Vec3 a, float factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
    float length() const { return std::sqrt(x * x + y * y + z * z); }
};

inline float dot(Vec3 a, Vec3 b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec3 cross(Vec3 a, Vec3 b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline Vec3 unit(Vec3 a)
{
    const float length = a.length();
    return length > 0 ? a * (1 / length) : a;
}
Vec3 turned(Vec3 point, Vec3 degrees);  // about x, then y, then z

struct Ray {
    Vec3 from;
    Vec3 direction;  // of length 1

    // Where it meets the plane through `point` with this normal; nothing when it runs beside or away from it.
    std::optional<Vec3> meetPlane(Vec3 point, Vec3 normal) const;
};

// Sees the stage in perspective.
struct Camera3 {
    Vec3 position{0, 300, 800};
    Vec3 target;
    Vec3 up{0, 1, 0};
    float fieldOfView = 60;  // degrees, from bottom to top
    float nearest = 10;
    float farthest = 4000;

    friend bool operator==(const Camera3&, const Camera3&) = default;

    struct Seen {
        Vec2 place;       // from the lower left of the view
        float scale = 1;  // units of the view for one unit over there
        float depth = 0;  // in front of the camera
    };
    Seen see(Vec3 point, Size view) const;  // a depth below `nearest` lies behind the viewer
    Ray rayThrough(Vec2 place, Size view) const;
};

}  // namespace engine
