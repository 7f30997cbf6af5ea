#pragma once

#include "engine/using.h"
#include "engine/widget/Image.h"

#include <string_view>

// Shaders by name, each with all its values, from res/effect/shaders.json. Values that move do so by themselves: as actions
// of the node, at its pace.
void activeShader(Node& node, std::string_view name);  // an unknown name is logged, and the node stays plain
void deactiveShader(Node& node);

// A picture with its shader, for layouts and effects: {"kind": "shaded", "picture": "fx_ring", "shader": "KnifeLight_kali"}
class ShadedImage final : public Image {
public:
    using Image::Image;
    std::string_view kind() const override { return "shaded"; }
    void apply(const Attributes& attributes) override;
};
