#pragma once

#include <cmath>
#include <cstdint>

// Points, sizes and colours of the node tree. Lengths are design units (the screen is 640 wide), y grows upwards.
namespace engine {

struct Vec2 {
    float x = 0;
    float y = 0;

    friend bool operator==(const Vec2&, const Vec2&) = default;
    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, float factor) { return {a.x * factor, a.y * factor}; }
    float length() const { return std::sqrt(x * x + y * y); }
};

struct Size {
    float width = 0;
    float height = 0;

    friend bool operator==(const Size&, const Size&) = default;
};

struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    friend bool operator==(const Rect&, const Rect&) = default;
    float right() const { return x + width; }
    float top() const { return y + height; }
    Vec2 middle() const { return {x + width / 2, y + height / 2}; }
    bool contains(Vec2 point) const { return point.x >= x && point.x < right() && point.y >= y && point.y < top(); }
    bool meets(const Rect& other) const { return x < other.right() && other.x < right() && y < other.top() && other.y < top(); }
};

struct Insets {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    friend bool operator==(const Insets&, const Insets&) = default;
};

struct Color {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    std::uint8_t a = 255;

    friend bool operator==(const Color&, const Color&) = default;
    static constexpr Color hex(std::uint32_t rgb, std::uint8_t alpha = 255)
    {
        return {std::uint8_t(rgb >> 16), std::uint8_t(rgb >> 8), std::uint8_t(rgb), alpha};
    }
};

inline Color operator*(Color a, Color b)
{
    const auto part = [](int x, int y) { return std::uint8_t((x * y + 127) / 255); };
    return {part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a)};
}

// Maps a node's own points to its parent's: x' = a x + c y + tx, y' = b x + d y + ty.
struct Transform {
    float a = 1;
    float b = 0;
    float c = 0;
    float d = 1;
    float tx = 0;
    float ty = 0;

    friend bool operator==(const Transform&, const Transform&) = default;
    Vec2 operator()(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
    Rect bounds(const Rect& rect) const;  // the upright rectangle round the mapped one
    Transform inverse() const;            // of a flattened transform (scale 0): maps everything to the origin

    // outer * inner applies the inner one first.
    friend Transform operator*(const Transform& m, const Transform& n)
    {
        return {m.a * n.a + m.c * n.b, m.b * n.a + m.d * n.b,          m.a * n.c + m.c * n.d,
                m.b * n.c + m.d * n.d, m.a * n.tx + m.c * n.ty + m.tx, m.b * n.tx + m.d * n.ty + m.ty};
    }
};

}  // namespace engine
