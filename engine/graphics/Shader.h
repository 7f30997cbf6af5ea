#pragma once

#include "engine/Canvas.h"

#include <array>
#include <map>
#include <string>
#include <string_view>

namespace engine {

// How one sprite is coloured, pixel by pixel: res/shaders/NAME.frag with a function
//
//     vec4 shade(vec2 place)  // 0 to 1, from the picture's upper left corner
//
// which may ask picture(place), and whatever uniforms it declares. Colours are multiplied by alpha. Another picture comes
// in as `uniform sampler2D mask; uniform vec4 mask_area;` and is read with pictureOf(mask, mask_area, place).
class Shader {
public:
    explicit Shader(std::string_view name) : name_(name) {}

    void set(std::string_view uniform, float value) { set(uniform, {value, 0, 0, 0}, 1); }
    void set(std::string_view uniform, Vec2 value) { set(uniform, {value.x, value.y, 0, 0}, 2); }
    void set(std::string_view uniform, Color color)
    {
        set(uniform, {float(color.r) / 255, float(color.g) / 255, float(color.b) / 255, float(color.a) / 255}, 4);
    }
    void set(std::string_view uniform, std::array<float, 4> value, int parts = 4);
    void set(std::string_view uniform, const Frame& picture);

    struct Uniform {
        std::array<float, 4> value{};
        int parts = 1;
        const Frame* picture = nullptr;
    };
    const std::string& name() const { return name_; }
    const std::map<std::string, Uniform, std::less<>>& uniforms() const { return uniforms_; }

private:
    std::string name_;
    std::map<std::string, Uniform, std::less<>> uniforms_;
};

// Draws the next frame even though no node changed: a uniform did, or a picture has arrived.
void requestRedraw();
bool takeRedrawRequest();

}  // namespace engine
